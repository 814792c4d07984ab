/*
 * Does the part of an account login that the services share: it builds the requests, asks the
 * server and repeats a login by the saved user id. ExpressAuth raises the start event and leaves
 * the rest to ReAuth, which saves the id, raises the event for the outcome and calls back last.
 * Construct must have run before, as the pointers are null until then.
 */
#include "server/login/AccountLogin.h"

#include "platform/Log.h"
#include "server/AuthUserPrefs.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

namespace Code {

void AccountLogin::Construct(IAppServerService& server, IRequestService& requests, AuthUserPrefs& userPrefs)
{
    _appServerService = &server;
    _requestService = &requests;
    _authUserPrefs = &userPrefs;
}

void AccountLogin::ExpressAuth(ICustomAuthService::Callback callback, std::stop_token stop)
{
    _service.OnExpressAuthStart();
    Forget(ReAuth(std::move(callback), std::move(stop)));
}

Task<> AccountLogin::ReAuth(ICustomAuthService::Callback callback, std::stop_token stop)
{
    Log::Info(QString("[%1] ReAuth").arg(_name));
    const auto known = _authUserPrefs->GetUserIdFromPrefs();
    // Without a saved id the server is asked all the same, with an empty Json::Value in place of
    // an empty text.
    const auto body = Json::Value::Object({{"userID", known.isEmpty() ? Json::Value() : known}});
    const auto login = LoginIn(co_await Ask("auth/login/userID", body, stop));
    // After a stop nothing is saved, and neither an event nor the callback follows.
    if (stop.stop_requested())
        co_return;
    if (login)
        _authUserPrefs->SaveUserIdInPrefs(login->userId);
    login ? _service.OnExpressAuthSuccess() : _service.OnExpressAuthFailed();
    // Also called after a failure, then with an empty login.
    callback(login);
}

Task<std::optional<AuthDto>> AccountLogin::Ask(QString path, Json::Value body, std::stop_token stop)
{
    co_return (co_await _requestService->Ask<AuthDto>(Request(path, body, stop))).Record;
}

Task<std::optional<AuthDto>> AccountLogin::AskOnce(QString path, Json::Value body, std::stop_token stop)
{
    auto request = Request(path, body, stop);
    request.IsResendAfterError = false;
    request.MaxAttempts = 1;
    request.IsNeedShowError = false;
    request.IsNeedPingServer = false;
    co_return (co_await _requestService->Ask<AuthDto>(std::move(request))).Record;
}

RequestData AccountLogin::Request(const QString& path, const Json::Value& body, std::stop_token stop) const
{
    auto request = RequestData::Post(_appServerService->GetBackendURL() + path, Json::Write(body));
    request.IsOutOfTurn = true;
    request.Source = std::move(stop);
    return request;
}

} // namespace Code
