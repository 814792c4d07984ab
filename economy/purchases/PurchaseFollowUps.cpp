/*
 * Starts all follow-ups when a purchase succeeds, and has PurchaseProgress cover the screens
 * meanwhile.
 */
#include "economy/purchases/PurchaseFollowUps.h"

#include "economy/purchases/PurchaseProgress.h"
#include "economy/purchases/PurchaseSignals.h"
#include "platform/SignalBus.h"

namespace Code {

void PurchaseFollowUps::Construct(std::vector<PurchaseFollowUp*> all, PurchaseProgress& progress, SignalBus& signalBus)
{
    _all = std::move(all);
    _progress = &progress;
    _signalBus = &signalBus;
}

void PurchaseFollowUps::Initialize()
{
    _purchases = _signalBus->Subscribe<PurchaseSuccessSignal>([this](const PurchaseSuccessSignal& purchase) {
        const auto refresh = Refresh(purchase.InnerId);
        _progress->CoverDuring(refresh);
        Forget(refresh);
    });
}

// The id is taken by value, as the signal it comes from may be gone before the last task ends.
Task<> PurchaseFollowUps::Refresh(QString innerId) const
{
    std::vector<Task<>> running;
    // All are started before the first is awaited, so they overlap and the whole takes as long as
    // the slowest.
    for (const auto* one : _all)
        running.push_back(OrLogged(one->Refresh(innerId)));
    for (const auto& one : running)
        co_await Settled(one);
}

} // namespace Code
