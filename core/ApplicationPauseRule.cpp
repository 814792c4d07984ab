/*
 * Turns the events of AppLife into signals on the bus: quitting into QuiteSignal, pause and focus
 * changes into signals that carry the new state.
 */
#include "core/ApplicationPauseRule.h"

#include "core/AppSignals.h"
#include "platform/SignalBus.h"

namespace Code {

void ApplicationPauseRule::Construct(SignalBus& signalBus, AppLife& life)
{
    _signalBus = &signalBus;
    _life = &life;
}

void ApplicationPauseRule::Initialize()
{
    _quitting = _life->Quitting.Subscribe([this] {
        // Ended before firing, so a repeat during the signal finds no subscription.
        _quitting.End();
        _signalBus->Fire(QuiteSignal());
    });
    _subscriptions += _life->PauseChanged.Subscribe([this](bool isPaused) { _signalBus->Fire(PauseSignal{isPaused}); });
    _subscriptions += _life->FocusChanged.Subscribe([this](bool hasFocus) { _signalBus->Fire(FocusSignal{hasFocus}); });
}

} // namespace Code
