#include "devserver/Backend.h"
#include "devserver/Routes.h"

namespace Code::Devserver {

namespace {

constexpr int AdsADay = 5, DonutsAnAd = 2;

int AdsLeft(ServerCall& call)
{
    auto& player = call.player;
    if (std::exchange(player.adsDay, call.server.Today()) != call.server.Today())
        player.adsSeen = 0;
    return AdsADay - player.adsSeen;
}

Json::Value CheckTimer(ServerCall& call)
{
    const auto& server = call.server;
    const auto answer = [](bool isAvailable, Moment left) {
        return Json::Value::Object(
            {{"available", isAvailable}, {"nextAction", left > 0 ? Json::Value(left) : nullptr}});
    };
    const auto daily = [&](bool isAvailable) {
        return answer(isAvailable, isAvailable ? 0 : server.Tomorrow() - server.Now());
    };
    switch (const int type = call.IntInQuery("timerType")) {
    case 1: {
        const int left = AdsLeft(call);
        auto ads = daily(left > 0);
        return ads.Set("timerData", left).Set("maxAds", AdsADay).Set("amountDonut", DonutsAnAd);
    }
    case 2: return daily(call.player.wheel.day != server.Today() || call.player.wheel.spins == 0);
    case 3: return daily(call.player.calendar.lastVisit != server.Today());
    case 4: return answer(!call.player.coffeeAt, call.player.coffeeAt ? call.player.coffeeAt - server.Now() : 0);
    case 5: // this one is available when it is over
        return answer(call.player.newbieUntil <= server.Now(), call.player.newbieUntil - server.Now());
    default: throw Refusal(400, QString("there is no timer %1").arg(type));
    }
}

// One too many brings nothing. It isn't refused: the game would ask again for ever.
Json::Value RewardAd(ServerCall& call)
{
    if (AdsLeft(call) > 0) {
        ++call.player.adsSeen;
        call.player.balance.donuts += DonutsAnAd;
    }
    return nullptr;
}

Json::Value EndNewbieTimer(ServerCall& call)
{
    call.player.newbieUntil = 0;
    return "ok";
}

// A week of gifts, of which subscribers get each twice.
constexpr Balance Gifts[] = {{1, 0, 0}, {0, 1, 1}, {0, 2, 0}, {0, 2, 0}, {1, 3, 2}, {2, 0, 0}, {1, 5, 5}};

Json::Value VisitOn(ServerCall& call, int today)
{
    auto& calendar = call.player.calendar;
    const bool isMissed = calendar.lastVisit && today > calendar.lastVisit + 1;
    const bool hasPremium = call.server.HasPremium(call.player);
    if (today != calendar.lastVisit) {
        calendar.day = isMissed || calendar.day == std::size(Gifts) ? 1 : calendar.day + 1;
        calendar.lastVisit = today;
        calendar.isPremiumTaken = false;
        call.player.balance += Gifts[calendar.day - 1];
    }
    if (hasPremium && !std::exchange(calendar.isPremiumTaken, true))
        call.player.balance += Gifts[calendar.day - 1];

    auto days = Json::Value::Array();
    const auto amount = [](int number) { return number ? Json::Value(number) : nullptr; };
    for (int day = 1; const auto& [coffee, donuts, stars] : Gifts) {
        days.Add(Json::Value::Object({
            {"day", day},
            {"donuts", amount(donuts)},
            {"coffee", amount(coffee)},
            {"star", amount(stars)},
            {"donuts_premium", amount(donuts)},
            {"coffee_premium", amount(coffee)},
            {"star_premium", amount(stars)},
            {"premium_taken", day == calendar.day && calendar.isPremiumTaken},
        }));
        ++day;
    }
    return Json::Value::Object({{"day", calendar.day}, {"tier", 1}, {"day_missed", isMissed}, {"days", days}});
}

Json::Value Visit(ServerCall& call)
{
    return VisitOn(call, call.server.Today());
}
// Debug builds of the game can come some days later.
Json::Value VisitLater(ServerCall& call)
{
    return VisitOn(call, call.server.Today() + call.IntInPath("offset"));
}

constexpr Route TimerList[] = {
    {"GET", "user/timer/check", CheckTimer},
    {"GET", "user/timer/ads", RewardAd},
    {"GET", "user/timer/set_not_new", EndNewbieTimer},
    {"GET", "user/everyday_reward", Visit},
    {"GET", "user/everyday_reward/{offset}", VisitLater},
};

} // namespace

constinit const std::span<const Route> TimerRoutes = TimerList;

} // namespace Code::Devserver
