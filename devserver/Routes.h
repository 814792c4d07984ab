#pragma once

#include "devserver/ServerCall.h"

#include <span>

namespace Code::Devserver {

// The calls of the game, by subject, each in a file of its own.
extern const std::span<const Route> AccountRoutes;
extern const std::span<const Route> SaveRoutes;
extern const std::span<const Route> MoneyRoutes;
extern const std::span<const Route> TimerRoutes;
extern const std::span<const Route> PremiumRoutes;
extern const std::span<const Route> WheelRoutes;
extern const std::span<const Route> MailRoutes;
extern const std::span<const Route> ShopRoutes;

// A record or a list as it is.
template <class T>
Json::Value ToJson(const T& value)
{
    return Json::Read<Json::Value>(Json::Write(value)).value_or(nullptr);
}

// What the player has, as several calls answer it; they differ in how they spell "user id".
Json::Value BalanceOf(const Player& player, const char* idKey = "userId");

inline std::vector<Route> AllRoutes()
{
    std::vector<Route> all;
    for (const auto& some :
        {AccountRoutes, SaveRoutes, MoneyRoutes, TimerRoutes, PremiumRoutes, WheelRoutes, MailRoutes, ShopRoutes})
        all.insert(all.end(), some.begin(), some.end());
    return all;
}

} // namespace Code::Devserver
