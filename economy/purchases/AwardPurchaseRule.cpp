/*
 * Turns two purchase signals into one mark in the player's preferences, from Initialize() until
 * Dispose() ends the subscriptions.
 */
#include "economy/purchases/AwardPurchaseRule.h"

#include "economy/purchases/PurchaseSignals.h"
#include "platform/SignalBus.h"
#include "save/PlayerPreferences.h"

namespace Code {

void AwardPurchaseRule::Construct(SignalBus& signalBus, PlayerPreferences& preferences)
{
    _signalBus = &signalBus;
    _preferences = &preferences;
}

void AwardPurchaseRule::Initialize()
{
    const auto remember = [this] { _preferences->SetInt(NEWBIE_STATUS, 1); };
    // Other products pass by here. The online signal below carries no id, so it needs no such
    // check.
    _purchases += _signalBus->Subscribe<PurchaseSuccessSignal>([=](const PurchaseSuccessSignal& purchase) {
        if (purchase.InnerId == NEWBIE_PACK)
            remember();
    });
    _purchases += _signalBus->Subscribe<NewbiePurchaseSuccessFromOnlineSignal>([=](const auto&) { remember(); });
}

} // namespace Code
