#pragma once

#include "core/AppSignals.h"
#include "core/PriorityQueue.h"
#include "platform/Container.h"
#include "platform/Routine.h"
#include "platform/SignalBus.h"
#include "platform/Task.h"
#include "platform/TypeKey.h"
#include "ui/screens/UIWidget.h"

#include <set>

namespace Code {

struct WidgetQueuePriority
{
    static constexpr int ExplanationPriority = 100; // why the player is in the menu
    static constexpr int PromotionPriority = 15;
    static constexpr int BonusPopupPriority = 10;
    static constexpr int PopupPriority = 5;
    static constexpr int FortuneWheelPriority = 0;
};

// Greets the player in the main menu: one widget at a time, the most important first, each when the one before it has
// closed. A factory is called when its widget's turn comes; it gives the widget, or a Task of a pointer to it or none.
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
    void Reset()
    {
        _starting.Stop();
        _started = false;
        Ended();
    }
    Event<> Ended;
    // Nothing more comes up as long as somebody keeps it. What covers the menu has a NoGreetings in its template.
    std::shared_ptr<const void> Hold();

    // Whether none of its widgets is open.
    bool IsFree() const { return !_isProcessing; }

    // `Greeter` is the widget's own type or, for a popup of the builder, the service that shows it: nobody waits twice.
    template <class Greeter>
    void Enqueue(auto factory, int priority)
    {
        if (!_enqueuedWidgets.insert(&TypeKey<Greeter>).second)
            return;
        constexpr bool isSynchronous = std::is_convertible_v<decltype(factory()), UIWidget&>;
        if constexpr (isSynchronous) {
            _queue.Enqueue({&TypeKey<Greeter>, [factory] { return Finished(Ref<UIWidget>(&factory())); }}, priority);
        } else {
            _queue.Enqueue({&TypeKey<Greeter>, [factory] { return Made(factory()); }}, priority);
            Run();
        }
    }
    template <class Greeter>
    void EnqueueAndRun(auto factory, int priority)
    {
        Enqueue<Greeter>(std::move(factory), priority);
        Run();
    }
    template <class Greeter>
    bool HasEnqueued() const
    {
        return _enqueuedWidgets.contains(&TypeKey<Greeter>);
    }

private:
    struct Entry
    {
        const void* Type;
        std::function<Task<Ref<UIWidget>>()> Create;
    };
    template <class Pointer>
    static Task<Ref<UIWidget>> Made(Task<Pointer> creation)
    {
        const auto widget = co_await creation;
        co_return widget ? dynamic_cast<UIWidget*>(&*widget) : nullptr;
    }
    Task<> Start();
    Task<> RunSoon();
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
    Routine _starting;
    std::weak_ptr<const void> _held;
};

} // namespace Code
