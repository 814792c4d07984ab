#pragma once

#include "platform/Container.h"
#include "platform/Event.h"

namespace Code {

class PlayerPreferences;
class SignalBus;

// Remembers that the player has bought the newcomer's pack, here or in the web shop.
class AwardPurchaseRule : public IInitializable, public IDisposable
{
public:
    static constexpr const char* NEWBIE_PACK = "pack_1";
    static constexpr const char* NEWBIE_STATUS = "nb_status"; // 1: bought

    void Construct(SignalBus& signalBus, PlayerPreferences& preferences);
    void Initialize() override;
    void Dispose() override { _purchases.EndAll(); }

private:
    SignalBus* _signalBus = nullptr;
    PlayerPreferences* _preferences = nullptr;
    Subscriptions _purchases;
};

} // namespace Code
