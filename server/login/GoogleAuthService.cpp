/*
 * Logs in with a Google account. Auth raises the start event and starts FirstAuth, which signs the
 * player in, gets a code for the server and sends it there together with the device id. The user
 * id from the answer is saved, so that a silent login can use it later. The callback is called
 * only after a success; the other outcomes are told by events alone.
 */
#include "server/login/GoogleAuthService.h"

#include "platform/Log.h"
#include "platform/services/IGoogleSignIn.h"
#include "server/AuthUserPrefs.h"
#include "server/IConnect.h"

namespace Code {

void GoogleAuthService::Construct(IAppServerService& server, IRequestService& requests, AuthUserPrefs& userPrefs,
    IConnect& connect, IGoogleSignIn& signIn)
{
    AccountLogin::Construct(server, requests, userPrefs);
    _connect = &connect;
    _signIn = &signIn;
}

void GoogleAuthService::Auth(Callback callback, std::stop_token stop)
{
    OnFirstAuthStart();
    Forget(FirstAuth(std::move(callback), std::move(stop)));
}

Task<> GoogleAuthService::FirstAuth(Callback callback, std::stop_token stop)
{
    const auto status = co_await _signIn->ManuallyAuthenticate();
    if (stop.stop_requested())
        co_return;
    Log::Info("SignInStatus: " + QString(boost::describe::enum_to_string(status, "")));
    if (status == SignInStatus::Canceled)
        co_return OnFirstAuthInterrupted();
    if (status == SignInStatus::InternalError)
        co_return OnFirstAuthFailed();

    Log::Info("Get server code");
    // A stop during this step is noticed only after AskOnce, which is handed the token.
    const auto code = co_await _signIn->RequestServerSideAccess();
    const auto body = Json::Value::Object(
        {{"deviceId", _authUserPrefs->GetDeviceId()}, {"code", code}, {"proxy", _connect->GetProxyParam()}});
    const auto login = LoginIn(co_await AskOnce("auth/login/google", body, stop));
    if (stop.stop_requested())
        co_return;
    if (!login) {
        Log::Error("API req error");
        co_return OnFirstAuthFailed();
    }
    _authUserPrefs->SaveUserIdInPrefs(login->userId);
    OnFirstAuthSuccess();
    callback(login);
}

} // namespace Code
