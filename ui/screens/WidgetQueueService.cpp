#include "ui/screens/WidgetQueueService.h"

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scenes.h"

namespace Code {

void WidgetQueueService::Construct(SignalBus& signalBus, Container& container, IScenes* scenes)
{
    _signalBus = &signalBus;
    _scenes = scenes;
    _life = container.Life();
}

void WidgetQueueService::Initialize()
{
    _openings = _signalBus->Subscribe<OpenMainMenuSignal>([this](const auto&) {
        _started = true;
        Run();
    });
}

void WidgetQueueService::Dispose()
{
    _openings.End();
    _started = false;
}

void WidgetQueueService::Run()
{
    Forget(TryRun(), "WidgetQueueService");
}

Task<> WidgetQueueService::TryRun()
{
    while (_started && !_isProcessing && _queue.Count() > 0) {
        _isProcessing = true;
        bool hasVanished = false;
        try {
            hasVanished = co_await IsCancelled(ShowNext());
        } catch (const std::exception& error) {
            Log::Error(QString("[WidgetQueueService] a widget could not be made: ") + error.what());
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
    Ref<UIWidget> widget;
    {
        const auto waitsNoMore = qScopeGuard([&] { _enqueuedWidgets.erase(entry.Type); });
        widget = co_await entry.Create();
    }
    if (!widget)
        co_return;
    if (_scenes)
        Forget(CloseWithScene(widget), "WidgetQueueService");
    TaskSource<> closed;
    const auto closing = closed.GetTask();
    const auto subscription = widget->OnCloseEvent.Subscribe([closed = std::move(closed)] { closed.Finish(); });
    co_await closing;
}

// It may come up while the player is already on the way into a story.
Task<> WidgetQueueService::CloseWithScene(Ref<UIWidget> widget) const
{
    const auto scene = _scenes->CurrentPath();
    co_await WaitUntil([=, this] { return !widget || _scenes->CurrentPath() != scene; }, _life);
    if (widget)
        widget->Close();
}

} // namespace Code
