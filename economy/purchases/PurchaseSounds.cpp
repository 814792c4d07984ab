/*
 * Plays a sound for each purchase success signal: the handler looks the product up by its inner
 * id, picks a clip and starts a task that loads it into the one audio source and plays it.
 */
#include "economy/purchases/PurchaseSounds.h"

#include "economy/purchases/IAPDataSettings.h"
#include "economy/purchases/PurchaseSignals.h"
#include "platform/Files.h"
#include "platform/Mixer.h"
#include "platform/SignalBus.h"
#include "platform/Sound.h"

namespace Code {

void PurchaseSounds::Construct(SignalBus& signalBus, const IAPDataSettings& products, Mixer& mixer)
{
    _signalBus = &signalBus;
    _products = &products;
    _source = std::make_shared<AudioSource>(mixer);
}

void PurchaseSounds::Initialize()
{
    _purchases = _signalBus->Subscribe<PurchaseSuccessSignal>([this](const PurchaseSuccessSignal& purchase) {
        const auto* product = _products->GetById(purchase.InnerId);
        // An id the catalogue doesn't know gives null here, and so the coin.
        const bool isSubscription = product && product->ProductType == ProductType::Subscription;
        Forget(Play(isSubscription ? "bell.mp3" : "coin.mp3"));
    });
}

Task<> PurchaseSounds::Play(QString name)
{
    _source->SetClip(co_await OpenSoundAsync(ReadFile(":/Game/" + name), name));
    _source->Play();
}

} // namespace Code
