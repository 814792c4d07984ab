/*
 * Declares the sender of the player's language, which holds a single stop source for the wait
 * before sending. Both a newer call and Dispose use it to end that wait.
 */
#pragma once

#include "core/ILocalizationSenderServer.h"
#include "platform/Container.h"

namespace Code {

class IAccountService;
class IAppServerService;
class IConnect;
class IRequestService;

class LocalizationSenderServer : public ILocalizationSenderServer, public IDisposable
{
public:
    void Construct(IAccountService& account, IAppServerService& server, IRequestService& requests, IConnect& connect);
    void Dispose() override { _waiting.request_stop(); }
    Task<> SendLocalizationToServer(QString value, std::function<void()> complete) override;

private:
    Task<> WaitForPlayer(std::stop_token stop);

    IAccountService* _accountService = nullptr;
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    IConnect* _connect = nullptr;
    // Belongs to the latest call; each new call to SendLocalizationToServer replaces it, since a
    // stopped source can't be used again.
    std::stop_source _waiting;
};

} // namespace Code
