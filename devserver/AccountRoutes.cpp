#include "devserver/Backend.h"
#include "devserver/Routes.h"

namespace Code::Devserver {

namespace {

Json::Value LoginError(const char* error)
{
    return Json::Value::Object({{"token", nullptr}, {"userId", nullptr}, {"error", error}, {"alreadyExist", false}});
}

Json::Value LogInDevice(ServerCall& call, const QString& device)
{
    if (device.isEmpty())
        throw Refusal(400, "the device id is empty");
    auto* const known = call.server.players.ByDevice(device);
    return call.server.LogIn(known ? *known : call.server.Register(device), known);
}

Json::Value LogInByDevice(ServerCall& call)
{
    return LogInDevice(call, call.Text("deviceID"));
}

Json::Value LogInByGoogle(ServerCall& call)
{
    call.Text("deviceId");
    call.Text("proxy");
    return LogInDevice(call, "google " + call.Text("code"));
}

Json::Value IsDeviceKnown(ServerCall& call)
{
    return call.server.players.ByDevice(call.Text("deviceID")) != nullptr;
}

Json::Value LogInById(ServerCall& call)
{
    auto* const player = call.server.players.ById(call.TextOrNull("userID").value_or(""));
    return player ? call.server.LogIn(*player, true) : LoginError("USER_NOT_FOUND");
}

// Asked again and again while the player is on the login page.
Json::Value LogInByPage(ServerCall& call)
{
    call.Text("DeviceID");
    const auto chosen = call.server.pageLogins.find(call.Text("state"));
    if (chosen == call.server.pageLogins.end())
        return LoginError("NOT_YET");
    return LogInDevice(call, chosen->second);
}

Json::Value SetDevice(ServerCall& call)
{
    const auto device = call.Text("deviceID");
    if (auto* const other = call.server.players.ByDevice(device); other && other != &call.player)
        throw Refusal(409, "this device belongs to user " + other->userId);
    call.player.deviceId = device;
    return nullptr;
}

Json::Value GetAccount(ServerCall& call)
{
    return BalanceOf(call.player, "userID");
}

Json::Value IsMoved(ServerCall& call)
{
    const auto* const player = call.server.players.ById(call.InPath("uid"));
    if (!player)
        return Json::Value::Object({{"moved", nullptr}, {"deviceId", ""}});
    return Json::Value::Object({{"moved", player->moved}, {"deviceId", player->deviceId}});
}

Json::Value SetMoved(ServerCall& call)
{
    auto* const player = call.server.players.ById(call.InPath("uid"));
    if (!player || player->moved)
        return false;
    player->moved = true;
    call.server.players.Save(*player);
    return true;
}

Json::Value SetLanguage(ServerCall& call)
{
    call.player.language = call.Text("language");
    return nullptr;
}

Json::Value SetFirebase(ServerCall& call)
{
    call.Text("token");
    call.Text("os");
    return nullptr;
}

Json::Value SetAppMetrica(ServerCall& call)
{
    call.player.appMetrica = call.TextOrNull("id").value_or("");
    return nullptr;
}

Json::Value SetVersion(ServerCall& call)
{
    call.player.version = call.Text("version");
    return nullptr;
}

// An empty account stays, without its device, so that the game can ask again when the answer was lost.
Json::Value DeleteProfile(ServerCall& call)
{
    const auto old = std::exchange(call.player, Player());
    call.player.userId = old.userId;
    call.player.logins = old.logins;
    call.player.expired = old.expired;
    return nullptr;
}

constexpr Route AccountList[] = {
    {"POST", "auth/login", LogInByDevice, Needs::Nothing},
    {"POST", "auth/check_deviceid", IsDeviceKnown, Needs::Nothing},
    {"POST", "auth/login/userID", LogInById, Needs::Nothing},
    {"POST", "auth/login/google", LogInByGoogle, Needs::Nothing},
    {"POST", "auth/login/vk", LogInByPage, Needs::Nothing},
    {"POST", "auth/login/tg", LogInByPage, Needs::Nothing},
    {"POST", "auth/login/apple", LogInByPage, Needs::Nothing},
    {"GET", "account/get", GetAccount},
    {"POST", "user/set_deviceid", SetDevice},
    {"GET", "user/check_moved/{uid}", IsMoved},
    {"GET", "user/set_moved/{uid}", SetMoved},
    {"POST", "user/set_language", SetLanguage},
    {"POST", "user/set_firebase", SetFirebase},
    {"POST", "user/set_app_metrica", SetAppMetrica},
    {"POST", "user/set_version", SetVersion},
    {"GET", "user/delete", DeleteProfile},
};

} // namespace

constinit const std::span<const Route> AccountRoutes = AccountList;

} // namespace Code::Devserver
