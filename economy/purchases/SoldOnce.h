#pragma once

#include "platform/Container.h"
#include "platform/FrameLoop.h"

#include <QString>

#include <functional>

namespace Code {

constexpr Seconds PatienceOfBuyer = 5s; // with the server's answer

// What a player can have only once, such as a subscription or an offer. Another device may have bought it since it was
// shown here, so the server is asked before the store's own sheet opens. The function is given the product's id, and
// returns true when that can't be had any more. Without an answer, or for a product that isn't its own, it returns
// false.
//
//     BindSoldOnce<SubscriptionsService>(application, &SubscriptionsService::IsBoughtMeanwhile);
struct SoldOnce
{
    std::function<Task<bool>(const QString&)> IsOver{};
};

template <class Service>
void BindSoldOnce(Container& application, Task<bool> (Service::*isOver)(QString))
{
    application.Bind<SoldOnce>().From([=](Container& level) {
        auto* service = &level.Get<Service>();
        return std::make_shared<SoldOnce>(
            SoldOnce{[=](const QString& innerId) { return (service->*isOver)(innerId); }});
    });
}

inline Task<bool> IsOver(std::vector<SoldOnce*> all, QString innerId)
{
    for (const auto* one : all)
        if (co_await one->IsOver(innerId))
            co_return true;
    co_return false;
}

} // namespace Code
