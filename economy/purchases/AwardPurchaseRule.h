#pragma once

#include "economy/purchases/PurchaseSignals.h"
#include "platform/Preferences.h"
#include "platform/SignalBus.h"

namespace Code {

// Remembers on this device that the newcomer's pack was bought: it is offered once.
class AwardPurchaseRule : public IInitializable
{
public:
    static constexpr const char* NEWBIE_STATUS = "nb_status";
    static constexpr const char* NEWBIE_PACK = "pack_1";

    void Construct(SignalBus& signalBus, Preferences& preferences)
    {
        _signalBus = &signalBus;
        _preferences = &preferences;
    }
    void Initialize() override
    {
        _subscriptions += _signalBus->Subscribe<PurchaseSuccessSignal>([this](const PurchaseSuccessSignal& purchase) {
            if (purchase.InnerId == NEWBIE_PACK)
                Remember();
        });
        _subscriptions += _signalBus->Subscribe<NewbiePurchaseSuccessFromOnlineSignal>(
            [this](const NewbiePurchaseSuccessFromOnlineSignal&) { Remember(); });
    }

private:
    void Remember()
    {
        _preferences->SetInt(NEWBIE_STATUS, 1);
        _preferences->Save();
    }

    SignalBus* _signalBus = nullptr;
    Preferences* _preferences = nullptr;
    Subscriptions _subscriptions;
};

} // namespace Code
