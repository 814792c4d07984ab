#include "devserver/Backend.h"
#include "devserver/Routes.h"

namespace Code::Devserver {

namespace {

Json::Value GetPremium(ServerCall& call)
{
    const auto& own = call.player.subscription;
    const bool isActive = call.server.HasPremium(call.player);
    const bool isFromStore = isActive && own.source != 1;
    auto premiums = Json::Value::Array();
    if (isActive)
        premiums.Add(Json::Value::Object({
            {"inner_id", 1},
            {"product_id", own.product},
            {"is_free_trial", false},
            {"is_cancelled", !own.prolongs},
            {"purchase_date", DateOf(own.since)},
            {"expire_date", DateOf(own.until)},
        }));
    return Json::Value::Object({
        {"premiums", premiums},
        {"remaining", isActive ? (own.until - call.server.Now()) / 1000. : 0.},
        {"donuts", 0},
        {"days", 0},
        {"prolong", isActive && !isFromStore ? Json::Value(own.prolongs) : nullptr},
        {"canceled", isFromStore ? Json::Value(!own.prolongs) : nullptr},
        {"period", nullptr},
        {"donuts_per_day", 10},
        {"bonus_30", 50},
        {"bonus_180", 400},
        {"bonus_365", 1000},
        {"available", true},
        {"source", isActive ? own.source : 0},
        {"iap", isFromStore}, // with a receipt
        {"free_image", isActive ? Json::Value(own.hasFreeOutfit) : nullptr},
    });
}

Json::Value SetProlonging(ServerCall& call, bool prolongs)
{
    call.player.subscription.prolongs = prolongs;
    return nullptr;
}

constexpr Route PremiumList[] = {
    {"GET", "user/get_premium", GetPremium},
    {"POST", "user/cancel_youcassa_premium", [](ServerCall& call) { return SetProlonging(call, false); }},
    {"POST", "user/uncancel_youcassa_premium", [](ServerCall& call) { return SetProlonging(call, true); }},
};

} // namespace

constinit const std::span<const Route> PremiumRoutes = PremiumList;

} // namespace Code::Devserver
