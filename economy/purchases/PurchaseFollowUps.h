#pragma once

#include "economy/purchases/PurchaseFollowUp.h"
#include "platform/Event.h"

namespace Code {

class PurchaseProgress;
class SignalBus;

// After each purchase whatever depends on it is read again, also when the player has left the store.
class PurchaseFollowUps : public IInitializable
{
public:
    void Construct(std::vector<PurchaseFollowUp*> all, PurchaseProgress& progress, SignalBus& signalBus);
    void Initialize() override;

    // Ends when all have, well or not.
    Task<> Refresh(QString innerId) const;

private:
    std::vector<PurchaseFollowUp*> _all;
    PurchaseProgress* _progress = nullptr;
    SignalBus* _signalBus = nullptr;
    Subscription _purchases;
};

} // namespace Code
