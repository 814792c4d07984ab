#include "server/GuestAuthService.h"

#include "platform/Log.h"
#include "server/AuthDto.h"
#include "server/AuthUserPrefs.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

namespace Code {

void GuestAuthService::Construct(
    IAccountService& account, IAppServerService& server, IRequestService& requests, AuthUserPrefs& userPrefs)
{
    _accountService = &account;
    _appServerService = &server;
    _requestService = &requests;
    _authUserPrefs = &userPrefs;
}

void GuestAuthService::Auth(Callback callback, std::stop_token stop)
{
    OnFirstAuthStart();
    Forget(FirstAuthDeviceId(std::move(callback), std::move(stop)));
}

void GuestAuthService::ExpressAuth(Callback callback, std::stop_token stop)
{
    OnExpressAuthStart();
    Forget(AuthDeviceId(std::move(callback), std::move(stop)));
}

Task<> GuestAuthService::FirstAuthDeviceId(Callback callback, std::stop_token stop)
{
    const auto answer = co_await GetUserByDeviceId(_authUserPrefs->GetDeviceId());
    if (stop.stop_requested())
        co_return;
    const auto login = ReadLogin(answer);
    if (login)
        _authUserPrefs->SaveUserIdInPrefs(login->userId);
    login ? OnFirstAuthSuccess() : OnFirstAuthFailed();
    callback(answer);
}

Task<> GuestAuthService::AuthDeviceId(Callback callback, std::stop_token stop)
{
    const auto deviceId = _authUserPrefs->GetDeviceId();
    const auto isKnown = co_await CheckUserByDeviceId(deviceId);
    if (stop.stop_requested())
        co_return;
    if (!isKnown)
        co_return FinishExpress(false, {}, callback);
    if (!*isKnown)
        co_return co_await AuthUserId(deviceId, callback, stop);

    const auto answer = co_await GetUserByDeviceId(deviceId);
    if (stop.stop_requested())
        co_return;
    const auto login = ReadLogin(answer);
    if (login)
        _authUserPrefs->SaveUserIdInPrefs(login->userId);
    FinishExpress(login.has_value(), answer, callback);
}

// The server has lost the device id: it is logged in by the stored user id, then told the device id again.
Task<> GuestAuthService::AuthUserId(QString deviceId, Callback callback, std::stop_token stop)
{
    const auto userId = _authUserPrefs->GetUserIdFromPrefs();
    if (userId.isEmpty()) {
        Log::Error("Missing uid on re-authorization!");
        co_return FinishExpress(false, {}, callback);
    }
    const auto answer = co_await GetUserByUserId(userId);
    if (stop.stop_requested())
        co_return;
    const auto login = ReadLogin(answer);
    FinishExpress(login.has_value(), answer, callback);
    if (login && login->token == _accountService->jwtTokenProperty().Value()) // or the player has left meanwhile
        co_await SendDeviceIdOnServer(deviceId);
}

void GuestAuthService::FinishExpress(bool isLoggedIn, const QString& answer, const Callback& callback)
{
    isLoggedIn ? OnExpressAuthSuccess() : OnExpressAuthFailed();
    callback(answer);
}

Task<QString> GuestAuthService::GetUserByDeviceId(QString deviceId)
{
    return Post("auth/login", "deviceID", deviceId);
}
Task<QString> GuestAuthService::GetUserByUserId(QString userId)
{
    return Post("auth/login/userID", "userID", userId);
}

Task<std::optional<bool>> GuestAuthService::CheckUserByDeviceId(QString deviceId)
{
    const auto answer = co_await Post("auth/check_deviceid", "deviceID", deviceId);
    try {
        co_return Json::Read<bool>(answer);
    } catch (const JsonError& error) {
        Log::Error(QString("auth/check_deviceid: ") + error.what());
        co_return std::nullopt;
    }
}

Task<> GuestAuthService::SendDeviceIdOnServer(QString deviceId)
{
    if (std::exchange(_isSendingDeviceId, true)) // its refusal has led to this very login
        co_return;
    co_await Post("user/set_deviceid", "deviceID", deviceId);
    _isSendingDeviceId = false;
    Log::Info("New device id send to server.");
}

Task<QString> GuestAuthService::Post(QString path, QString key, QString id)
{
    auto request = RequestData::Post(_appServerService->GetBackendURL() + path, Json::Value::Object({{key, id}}));
    request.IsOutOfTurn = true;
    return _requestService->SendRequest(request);
}

} // namespace Code
