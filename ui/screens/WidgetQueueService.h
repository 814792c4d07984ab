#pragma once

#include "core/AppSignals.h"
#include "core/PriorityQueue.h"
#include "platform/Container.h"
#include "platform/SignalBus.h"
#include "platform/Task.h"
#include "platform/TypeKey.h"
#include "ui/screens/UIWidget.h"

#include <set>

namespace Code {

struct WidgetQueuePriority
{
    static constexpr int PromotionPriority = 15;
    static constexpr int BonusPopupPriority = 10;
    static constexpr int PopupPriority = 5;
    static constexpr int FortuneWheelPriority = 0;
};

// Greets the player in the main menu: one widget at a time, the most important first, each when the one before it has
// closed. A factory is called when its widget's turn comes; it gives `TWidget&`, or a Task of a `TWidget*` or none.
class WidgetQueueService : public IInitializable, public IDisposable
{
public:
    void Construct(SignalBus& signalBus, Container& container);
    void Initialize() override;
    void Dispose() override;
    // What greets at the moment.
    const Ref<UIWidget>& Shown() const { return _shown; }
    // The player is led away from the main menu, perhaps just when something came up: nobody greets elsewhere.
    void Leave();
    // Nothing more until the main menu opens again.
    void Reset() { _started = false; }

    // Whether none of its widgets is open.
    bool IsFree() const { return !_isProcessing; }

    // A type that already waits is refused.
    template <class TWidget>
    void Enqueue(auto factory, int priority)
    {
        if (!_enqueuedWidgets.insert(&TypeKey<TWidget>).second)
            return;
        constexpr bool isSynchronous = std::is_convertible_v<decltype(factory()), UIWidget&>;
        if constexpr (isSynchronous) {
            _queue.Enqueue({&TypeKey<TWidget>, [factory] { return Finished(Ref<UIWidget>(&factory())); }}, priority);
        } else {
            _queue.Enqueue({&TypeKey<TWidget>, [factory] { return Made(factory()); }}, priority);
            Run();
        }
    }
    template <class TWidget>
    void EnqueueAndRun(auto factory, int priority)
    {
        Enqueue<TWidget>(std::move(factory), priority);
        Run();
    }
    template <class TWidget>
    bool HasEnqueued() const
    {
        return _enqueuedWidgets.contains(&TypeKey<TWidget>);
    }

private:
    struct Entry
    {
        const void* Type;
        std::function<Task<Ref<UIWidget>>()> Create;
    };
    template <class TWidget>
    static Task<Ref<UIWidget>> Made(Task<TWidget> creation)
    {
        co_return Ref<UIWidget>(co_await creation);
    }
    void Run();
    Task<> TryRun();
    Task<> ShowNext();

    PriorityQueue<Entry> _queue;
    std::set<const void*> _enqueuedWidgets;
    SignalBus* _signalBus = nullptr;
    std::stop_token _life;
    Subscription _openings;
    Ref<UIWidget> _shown;
    bool _isProcessing = false;
    bool _started = false;
};

} // namespace Code
