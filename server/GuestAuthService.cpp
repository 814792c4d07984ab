/*
 * Logs a guest in by the device id, at the press of a button or silently. Either way starts a
 * detached coroutine, which asks the server through Post, raises the success or failure event and
 * then runs the callback. The silent way first asks whether the server knows the device id, and
 * turns to the stored user id when it doesn't. The stop token is checked after each answer to a
 * login step, so that a login called off meanwhile stores nothing and calls nobody. Construct has
 * to come before the first login.
 */
#include "server/GuestAuthService.h"

#include "platform/Log.h"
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
    const auto login = co_await LogIn("auth/login", "deviceID", _authUserPrefs->GetDeviceId());
    if (stop.stop_requested())
        co_return;
    // The user id is stored before the event and the callback run, so both find it in place.
    if (login)
        Welcome(*login);
    login ? OnFirstAuthSuccess() : OnFirstAuthFailed();
    callback(login);
}

Task<> GuestAuthService::AuthDeviceId(Callback callback, std::stop_token stop)
{
    const auto deviceId = _authUserPrefs->GetDeviceId();
    const auto isKnown = co_await Post<bool>("auth/check_deviceid", "deviceID", deviceId);
    if (stop.stop_requested())
        co_return;
    // There are three outcomes: nothing means no usable answer and ends the login with _isLost
    // unchanged, false leads to the user id, true to the login by device id.
    if (!isKnown)
        co_return FinishExpress({}, callback);
    if (!*isKnown)
        co_return co_await AuthUserId(deviceId, callback, stop);
    _isLost = false;

    const auto login = co_await LogIn("auth/login", "deviceID", deviceId);
    if (stop.stop_requested())
        co_return;
    if (login)
        Welcome(*login);
    FinishExpress(login, callback);
}

// The server has lost the device id: it is logged in by the stored user id, then told the device id again.
Task<> GuestAuthService::AuthUserId(QString deviceId, Callback callback, std::stop_token stop)
{
    const auto userId = _authUserPrefs->GetUserIdFromPrefs();
    if (userId.isEmpty()) {
        Log::Error("Missing uid on re-authorization!");
        _isLost = true;
        co_return FinishExpress({}, callback);
    }
    const auto answer = co_await Post<AuthDto>("auth/login/userID", "userID", userId);
    if (stop.stop_requested())
        co_return;
    if (answer) // else the server may only be ill
        _isLost = answer->error.has_value();
    const auto login = LoginIn(answer);
    FinishExpress(login, callback);
    // FinishExpress has already run the callback here. The device id goes out only if the account
    // service now holds the token of this very login, so that it isn't sent in another player's
    // name.
    if (login && login->token == _accountService->jwtTokenProperty().Value()) // or the player has left meanwhile
        co_await SendDeviceIdOnServer(deviceId);
}

void GuestAuthService::Welcome(const AuthDto& guest)
{
    _isLost = false;
    _authUserPrefs->SaveGuestInPrefs(guest.userId);
}

void GuestAuthService::FinishExpress(const std::optional<AuthDto>& login, const Callback& callback)
{
    login ? OnExpressAuthSuccess() : OnExpressAuthFailed();
    callback(login);
}

Task<> GuestAuthService::SendDeviceIdOnServer(QString deviceId)
{
    // exchange returns the old value: the first call gets false and sends, while a login that
    // happens during that sending gets true and returns. Without this, refusal and login could go
    // round in a circle.
    if (std::exchange(_isSendingDeviceId, true)) // this very login was caused by its refusal
        co_return;
    co_await _requestService->SendWebRequest(Request("user/set_deviceid", "deviceID", deviceId));
    _isSendingDeviceId = false;
    Log::Info("New device id send to server.");
}

Task<std::optional<AuthDto>> GuestAuthService::LogIn(QString path, QString key, QString id)
{
    co_return LoginIn(co_await Post<AuthDto>(path, key, id));
}

template <class Answer>
Task<std::optional<Answer>> GuestAuthService::Post(QString path, QString key, QString id)
{
    auto answer = co_await _requestService->Ask<Answer>(Request(path, key, id));
    co_return std::move(answer.Record);
}

RequestData GuestAuthService::Request(const QString& path, const QString& key, const QString& id) const
{
    auto request = RequestData::Post(_appServerService->GetBackendURL() + path, Json::Value::Object({{key, id}}));
    // Ordinary requests run three at a time and may themselves be waiting for a new login, so a
    // login shouldn't have to queue behind them.
    request.IsOutOfTurn = true;
    return request;
}

} // namespace Code
