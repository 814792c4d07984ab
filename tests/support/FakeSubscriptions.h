/*
 * Plays the subscription service from members that a test sets: the getters hand out these
 * observables themselves, so a change is seen by whoever holds them. Loading asks no store; it
 * runs onRead, where a test can change the state, and then tells LoadDataCompleted.
 */
#pragma once

#include "economy/ISubscriptionsService.h"

namespace Code {

// Tells what the test has set, and asks nobody.
struct FakeSubscriptions : ISubscriptionsService
{
    Observable<bool> isActive, isAvailable{true}, isTold{true};
    Observable<double> seconds{-1};
    SubscriptionInfo info;
    int readings = 0;
    std::function<void()> onRead = [] {};
    std::function<RequestProcessStatus()> onCancel = [] { return RequestProcessStatus::Completed; };

    const Observable<bool>& SubscriptionStatus() const override { return isActive; }
    const Observable<double>& RemainSeconds() const override { return seconds; }
    const Observable<bool>& IsTold() const override { return isTold; }
    const SubscriptionInfo& Info() const override { return info; }
    const Observable<bool>& SubscriptionAvailable() const override { return isAvailable; }
    bool IsOnSale() const override { return isAvailable && !isActive; }
    Task<> LoadDataAndCheckStoreAsync(bool, bool, std::stop_token) override
    {
        LoadDataAndCheckStore(false);
        return Finished();
    }
    void LoadDataAndCheckStore(bool) override
    {
        onRead();
        // True for the first reading and false after it: readings is 0, then 1, when compared.
        LoadDataCompleted(readings++ == 0);
    }
    Task<RequestProcessStatus> CancelYookassaSubscription() override { return Finished(onCancel()); }
    // Goes through onCancel too, so one function decides both outcomes.
    Task<RequestProcessStatus> UncancelYookassaSubscription() override { return CancelYookassaSubscription(); }
    void SetFreeOutfitValue() override { info.IsAvailableFreeOutfit = false; }
};

} // namespace Code
