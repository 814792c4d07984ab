#include "ui/screens/WidgetQueueService.h"

#include "platform/FrameLoop.h"
#include "platform/Log.h"

namespace Code {

void WidgetQueueService::Construct(SignalBus& signalBus, Container& container)
{
    _signalBus = &signalBus;
    _life = container.Life();
}

void WidgetQueueService::Initialize()
{
    _openings = _signalBus->Subscribe<OpenMainMenuSignal>([this](const auto&) { Forget(Start()); });
}

// At the end of the frame: others come up with what greets at the same signal.
Task<> WidgetQueueService::Start()
{
    const TaskSource<> ended;
    const auto frame = FrameLoop::Current().LateUpdating.Subscribe([ended] { ended.Finish(); });
    co_await Within(ended.GetTask(), _starting.Restart());
    _started = true;
    Run();
}

void WidgetQueueService::Dispose()
{
    _openings.End();
    Reset();
}

void WidgetQueueService::Leave()
{
    Reset();
    if (_shown)
        _shown->Close();
}

std::shared_ptr<const void> WidgetQueueService::Hold()
{
    if (const auto held = _held.lock())
        return held;
    const std::shared_ptr<const void> held(this, [this, life = _life](const void*) {
        if (!life.stop_requested())
            Forget(RunSoon());
    });
    _held = held;
    return held;
}

// Whatever held it is just on its way out.
Task<> WidgetQueueService::RunSoon()
{
    co_await NextFrame(_life);
    Run();
}

void WidgetQueueService::Run()
{
    Forget(TryRun());
}

Task<> WidgetQueueService::TryRun()
{
    while (_started && !_isProcessing && _held.expired() && _queue.Count() > 0) {
        _isProcessing = true;
        bool hasVanished = false;
        try {
            hasVanished = co_await IsCancelled(ShowNext());
        } catch (const std::exception& error) {
            Log::Error(QString("a widget could not be made: ") + error.what());
        }
        if (hasVanished) // without being closed, perhaps together with much else
            co_await NextFrame(_life);
        _isProcessing = false;
    }
}

// Ends when the widget has closed. One that vanishes takes its handlers along, which cancels the wait.
Task<> WidgetQueueService::ShowNext()
{
    const auto entry = _queue.Dequeue();
    {
        const auto waitsNoMore = qScopeGuard([&] { _enqueuedWidgets.erase(entry.Type); });
        _shown = co_await entry.Create();
    }
    if (!_shown)
        co_return;
    TaskSource<> closed;
    const auto closing = closed.GetTask();
    const auto subscription = _shown->OnCloseEvent.Subscribe([closed = std::move(closed)] { closed.Finish(); });
    co_await closing;
}

} // namespace Code
