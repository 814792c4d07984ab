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
    auto request = RequestData::Post(_appServerService->GetBackendURL() + "auth/login/userID",
        Json::Write(Json::Value::Object({{"userID", known.isEmpty() ? Json::Value() : known}})));
    request.IsOutOfTurn = true;
    request.Source = stop;
    const auto login = LoginIn((co_await _requestService->Ask<AuthDto>(request)).Record);
    if (stop.stop_requested())
        co_return;
    if (login)
        _authUserPrefs->SaveUserIdInPrefs(login->userId);
    login ? _service.OnExpressAuthSuccess() : _service.OnExpressAuthFailed();
    callback(login);
}

Task<std::optional<AuthDto>> AccountLogin::AskOnce(QString path, Json::Value body, std::stop_token stop)
{
    auto request = RequestData::Post(_appServerService->GetBackendURL() + path, Json::Write(body));
    request.IsOutOfTurn = true;
    request.IsResendAfterError = false;
    request.MaxAttempts = 1;
    request.IsNeedShowError = false;
    request.IsNeedPingServer = false;
    request.Source = std::move(stop);
    auto answer = co_await _requestService->Ask<AuthDto>(std::move(request));
    co_return std::move(answer.Record);
}

} // namespace Code
