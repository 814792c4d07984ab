#pragma once

#include "platform/Observable.h"

namespace Code {

class ISubscriptionsService
{
public:
    virtual ~ISubscriptionsService() = default;
    // As the server last said.
    virtual const Observable<bool>& SubscriptionStatus() const = 0;
    bool IsSubscriptionActive() const { return SubscriptionStatus().Value(); }
    // Once for each new subscription.
    Event<> SubscriptionPurchased;
};

} // namespace Code
