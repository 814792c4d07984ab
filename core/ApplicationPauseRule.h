#pragma once

#include "platform/AppLife.h"
#include "platform/Container.h"

namespace Code {

class SignalBus;

// Something that the game always does by itself.
struct IRule : IInitializable, IDisposable
{
};

// Tells the whole game that it was paused, resumed, focused, left or ended.
class ApplicationPauseRule : public IRule
{
public:
    void Construct(SignalBus& signalBus, AppLife& life);
    void Initialize() override;
    void Dispose() override
    {
        _quitting.End();
        _subscriptions.EndAll();
    }

private:
    SignalBus* _signalBus = nullptr;
    AppLife* _life = nullptr;
    Subscription _quitting; // the game ends once, however often that is said
    Subscriptions _subscriptions;
};

} // namespace Code
