#pragma once

#include "economy/subscriptions/SubscriptionRecords.h"
#include "platform/Observable.h"
#include "platform/Task.h"
#include "server/RequestData.h"

namespace Code {

// What the server last told of the player's subscription.
struct SubscriptionInfo
{
    std::optional<SubscribeResponseData> LastActiveSubscription; // kept when it has ended
    StorePpurchase PurchaseSource = StorePpurchase::None;
    bool IsCanceled = false;               // it ends with the paid time: in a phone's store,
    bool IsCanceledForOnlineStore = false; // in the web shop
    std::optional<bool> Prolong;
    bool WasNewDataSent = false; // the server has the store's receipt
    std::optional<bool> IsAvailableFreeOutfit;
    int DonutsPerDay = 0;
    int SubscriptionBonusFor30Day = 0;
    int SubscriptionBonusFor180Day = 0;
    int SubscriptionBonusFor365Day = 0;
    int DonutsForAbsenceDays = 0; // as the first answer of this run said
    int AbsenceDays = 0;

    // Whichever store it is from.
    bool IsRenewalOff() const
    {
        return PurchaseSource == StorePpurchase::OnlineStore ? IsCanceledForOnlineStore
                                                             : PurchaseSource != StorePpurchase::None && IsCanceled;
    }
};

// The player's subscription. The server owns it; without an answer all stays as it was last told, and at a logout it is
// forgotten.
class ISubscriptionsService
{
public:
    virtual ~ISubscriptionsService() = default;

    virtual const Observable<bool>& SubscriptionStatus() const = 0;
    bool IsSubscriptionActive() const { return SubscriptionStatus().Value(); }
    // Counted down each second; 0 without a subscription, -1 while nobody knows.
    virtual const Observable<double>& RemainSeconds() const = 0;
    // Whether the server has told of it in this run. Until then the status is what the device remembers.
    virtual const Observable<bool>& IsTold() const = 0;
    virtual const SubscriptionInfo& Info() const = 0;
    // Whether it may be offered to this player.
    virtual const Observable<bool>& SubscriptionAvailable() const = 0;
    // Whether this build's store has a plan that the player can buy now. Otherwise nothing should lead there.
    virtual bool IsOnSale() const = 0;

    // Reads it anew, then the account. Two seconds later unless `isWarm`; with `isWaitActiveResponse` each second until
    // the server tells of a subscription. Before it has answered only the token ends this, with Cancelled.
    virtual Task<> LoadDataAndCheckStoreAsync(
        bool isWaitActiveResponse = false, bool isWarm = false, std::stop_token stop = {}) = 0;
    // The same for whoever doesn't wait: one after the other.
    virtual void LoadDataAndCheckStore(bool isWaitActiveResponse = false) = 0;

    // Ends or resumes the payments for a subscription from the web shop. Completed when the server has confirmed it,
    // Unsent when nothing has changed. After any other result only the next reading tells what came of it.
    virtual Task<RequestProcessStatus> CancelYookassaSubscription() = 0;
    virtual Task<RequestProcessStatus> UncancelYookassaSubscription() = 0;
    // The subscriber's free outfit has been taken.
    virtual void SetFreeOutfitValue() = 0;

    // After each answer, before the status changes; true for the first one.
    Event<bool> LoadDataCompleted;
    // Once for each new subscription.
    Event<> SubscriptionPurchased;
};

} // namespace Code
