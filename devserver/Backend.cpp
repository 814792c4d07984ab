#include "devserver/Backend.h"

#include "devserver/Goods.h"
#include "devserver/Pages.h"
#include "devserver/Routes.h"
#include "platform/Log.h"

namespace Code::Devserver {

namespace {

// The path with its first folder taken off, if that is one of the given.
std::optional<QString> Below(std::initializer_list<const char*> folders, const QString& path)
{
    for (const QString folder : folders)
        if (path.startsWith(folder + '/'))
            return path.mid(folder.size() + 1);
    return std::nullopt;
}

// What stands in the route's braces, if the path fits.
std::optional<std::map<QString, QString>> Fit(const char* route, const QString& path)
{
    const auto pattern = QString(route).split('/'), parts = path.split('/');
    std::map<QString, QString> named;
    if (parts.size() != pattern.size())
        return std::nullopt;
    for (int i = 0; i < parts.size(); ++i)
        if (pattern[i].startsWith('{'))
            named[pattern[i].mid(1, pattern[i].size() - 2)] = parts[i];
        else if (pattern[i] != parts[i])
            return std::nullopt;
    return named;
}

} // namespace

Answer Backend::Handle(const HttpCall& call)
{
    if (const auto page = AnswerPage(*this, call))
        return *page;
    if (const auto path = Below({"apiv4", "test"}, call.path))
        return HandleBackend(call, *path);
    if (const auto path = Below({"admin", "admin_test"}, call.path))
        return HandleContent(call, *path);
    if (const auto path = Below({"ftp"}, call.path))
        return content.Delivery(*path);
    throw Refusal(404, "unknown path");
}

Answer Backend::HandleBackend(const HttpCall& call, const QString& path)
{
    bool isKnown = false;
    for (const auto& route : AllRoutes()) {
        const auto named = Fit(route.path, path);
        isKnown |= named.has_value();
        if (!named || call.method != route.method)
            continue;
        Player nobody;
        auto& player = route.needs == Needs::Token ? PlayerOf(call.authorization) : nobody;
        ServerCall one(*this, player, ReadJson(call.body, "the body"), *named, call.query);
        const auto answer = route.answer(one);
        if (route.needs == Needs::Token)
            players.Save(player);
        return {Json::Write(answer)};
    }
    throw Refusal(isKnown ? 405 : 404, isKnown ? "another method is expected" : "unknown path");
}

Json::Value Backend::OutfitsOnSale() const
{
    auto entries = content.Read("ShopWardrobeEntities");
    for (auto& entry : entries.EditItems()) {
        const int id = entry["id"].Int();
        const std::pair sold(
            entry["pack_type"].Int() == 2 ? 9 : 6, entry["pack_type"].Int() == 2 ? entry["pack"].Int() : id);
        if (const auto changed = prices.find(sold); changed != prices.end())
            entry.Set("price", changed->second);
        if (offSale.contains(id))
            for (const auto* flag : {"is_visible_in_shop", "is_visible_to_all", "is_visible_to_subscribers"})
                entry.Set(flag, false);
    }
    return entries;
}

Answer Backend::HandleContent(const HttpCall& call, const QString& path) const
{
    if (path == "data/state")
        return {Json::Write(Json::Value::Object({
            {"golden_rush", rushUntil > Now()},
            {"golden_rush_premium", premiumRushUntil > Now()},
            {"golden_rush_timer", std::max<Moment>(0, rushUntil - Now()) / 1000.},
            {"golden_rush_timer_premium", std::max<Moment>(0, premiumRushUntil - Now()) / 1000.},
            {"disable_promocodes", !hasPromoCodes},
        }))};
    auto record = Below({"Data", "DataTest", "DataTestLocalization"}, path);
    if (!record)
        return content.Media(path);
    if (record->endsWith('/'))
        record->chop(1);
    if (call.query.hasQueryItem("chapterId"))
        *record += '/' + call.query.queryItemValue("chapterId");
    const bool isSaleChanged = !prices.empty() || !offSale.empty(); // else whoever writes it has it as it is
    if (*record == "ShopWardrobeEntities" && isSaleChanged)
        return {Json::Write(OutfitsOnSale())};
    auto answer = content.Record(*record, call.query.queryItemValue("locale"));
    if (!namesLanguages)
        answer.headers.erase("Content-Language");
    return answer;
}

Player& Backend::PlayerOf(const QByteArray& authorization)
{
    if (authorization.isEmpty())
        throw Refusal(403, "the header \"Authorization: Bearer ...\" is missing");
    const auto parts = QString(authorization).split('-');
    auto* const player = parts.size() == 3 && parts[0] == "Bearer token" ? players.ById(parts[1]) : nullptr;
    if (!player || parts[2].toInt() > player->logins)
        throw Refusal(403, "nobody has this token");
    if (parts[2].toInt() <= player->expired)
        throw Refusal(403, "the token has expired");
    RefillCoffee(*player);
    GiveWhatWasPaid(*player);
    return *player;
}

Json::Value Backend::LogIn(Player& player, bool isKnown)
{
    ++player.logins;
    players.Save(player);
    _current = &player;
    return Json::Value::Object({
        {"token", QString("token-%1-%2").arg(player.userId).arg(player.logins)},
        {"userId", player.userId},
        {"error", nullptr},
        {"alreadyExist", isKnown},
    });
}

Player& Backend::Register(const QString& device)
{
    auto& player = players.Add(device);
    player.newbieUntil = makesOffers ? Now() + Day : 0;
    for (const auto& [letter, daysAgo] : {std::pair(4, 0), {3, 1}, {2, 10}, {1, 21}})
        player.mail.push_back({letter, daysAgo > 1 ? 2 : 1, DateOf(Now() - daysAgo * Day)});
    return player;
}

void Backend::TakeCoffee(Player& player) const
{
    player.balance.coffee = std::max(0, player.balance.coffee - 1);
    RefillCoffee(player);
}

void Backend::RefillCoffee(Player& player) const
{
    constexpr int full = 5, pause = 60'000;
    auto& coffee = player.balance.coffee;
    player.coffeeAt = std::min(player.coffeeAt, Now() + pause); // the clock was once moved ahead
    while (coffee < full && player.coffeeAt && player.coffeeAt <= Now()) {
        ++coffee;
        player.coffeeAt += pause;
    }
    if (coffee >= full)
        player.coffeeAt = 0;
    else if (!player.coffeeAt)
        player.coffeeAt = Now() + pause;
}

void Backend::GiveWhatWasPaid(Player& player) const
{
    std::erase_if(player.late,
        [&](const LateProduct& one) { return one.at <= Now() && (GiveProduct(*this, player, one.product), true); });
}

void Backend::WillChange(const Player& player)
{
    if (lag > 0s)
        _earlier[player.userId].push_back({player, Now() + Moment(lag / 1ms)});
}

const Player& Backend::Told(const Player& player)
{
    auto& earlier = _earlier[player.userId];
    while (!earlier.empty() && earlier.front().until <= Now())
        earlier.pop_front();
    return earlier.empty() ? player : earlier.front().player;
}

Moment Backend::Now() const
{
    return FrameLoop::Current().Now().toMSecsSinceEpoch() - Moment(behind / 1ms);
}

} // namespace Code::Devserver
