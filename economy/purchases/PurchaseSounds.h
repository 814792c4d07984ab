#pragma once

#include "platform/Container.h"
#include "platform/Event.h"
#include "platform/Task.h"

namespace Code {

struct IAPDataSettings;
class AudioSource;
class Mixer;
class SignalBus;

// A coin rings when a purchase arrives, a bell for a subscription.
class PurchaseSounds : public IInitializable
{
public:
    void Construct(SignalBus& signalBus, const IAPDataSettings& products, Mixer& mixer);
    void Initialize() override;
    void RingCoin() { Forget(Play("coin.mp3")); }

private:
    Task<> Play(QString name);

    SignalBus* _signalBus = nullptr;
    const IAPDataSettings* _products = nullptr;
    std::shared_ptr<AudioSource> _source;
    Subscription _purchases;
};

} // namespace Code
