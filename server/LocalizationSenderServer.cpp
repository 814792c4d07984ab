/*
 * Tells the server the player's language as soon as there is a login token and a chosen server
 * address. Until then it looks again every five seconds. A newer call stops the wait of the one
 * before, so that an outdated language doesn't follow a later choice out of the same wait.
 */
#include "server/LocalizationSenderServer.h"

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IConnect.h"
#include "server/IRequestService.h"

namespace Code {

void LocalizationSenderServer::Construct(
    IAccountService& account, IAppServerService& server, IRequestService& requests, IConnect& connect)
{
    _accountService = &account;
    _appServerService = &server;
    _requestService = &requests;
    _connect = &connect;
}

Task<> LocalizationSenderServer::SendLocalizationToServer(QString value, std::function<void()> complete)
{
    // The new source is in place before the old one is stopped. Its token covers only the wait,
    // not a request that has already been handed over.
    std::exchange(_waiting, std::stop_source()).request_stop();
    co_await WaitForPlayer(_waiting.get_token());

    const auto body = Json::Value::Object({{"language", value}});
    auto request = RequestData::Post(_appServerService->GetBackendURL() + "user/set_language", body);
    request.IsResendAfterError = false;
    request.IsUnhurried = true;
    const auto response = co_await _requestService->SendWebRequest(request);
    // After a failure complete isn't called, so a caller can take the call as proof that the
    // request went through.
    if (!response.IsCompleted())
        co_return;
    Log::Info("The current localization has been sent to the server: " + value);
    if (complete)
        complete();
}

Task<> LocalizationSenderServer::WaitForPlayer(std::stop_token stop)
{
    while (!_accountService->isHasJwtProperty() || !_connect->IsBackendAllowed())
        co_await Delay(5s, stop);
}

} // namespace Code
