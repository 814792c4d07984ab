#pragma once

#include "platform/Container.h"
#include "platform/Task.h"

#include <QString>

#include <functional>

namespace Code {

// What has to be read from the server again once something was bought: the subscription, the offers. The id is empty
// when the player comes back from the web shop: anything may have been bought there, or nothing.
struct PurchaseFollowUp
{
    std::function<Task<>(const QString&)> Refresh{};
};

// All that a feature has to do for it, where it binds its classes. The function takes the id by value or not at all:
//
//     BindPurchaseFollowUp<SubscriptionsService>(application, &SubscriptionsService::RefreshAfterPurchase);
//
// Screens that sell stay covered until it has ended, but not for long; it runs on.
template <class Service, class Function>
void BindPurchaseFollowUp(Container& application, Function refresh)
{
    application.Bind<PurchaseFollowUp>().From([=](Container& level) {
        auto* service = &level.Get<Service>();
        return std::make_shared<PurchaseFollowUp>(PurchaseFollowUp{[=](const QString& innerId) -> Task<> {
            if constexpr (std::is_invocable_v<Function, Service&, QString>)
                return std::invoke(refresh, *service, innerId);
            else
                return std::invoke(refresh, *service);
        }});
    });
}

} // namespace Code
