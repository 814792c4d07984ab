#pragma once

#include "platform/JsonValue.h"
#include "platform/Task.h"
#include "server/ICustomAuthService.h"

namespace Code {

class AuthUserPrefs;
class IAppServerService;
class IRequestService;
struct RequestData;

// What all logins by an account elsewhere share: a first login asks the server once, a silent one repeats it by the
// user id that the first has left on the device.
class AccountLogin
{
public:
    // The service whose events are raised; its name stands in the log.
    AccountLogin(ICustomAuthService& service, const char* name) : _service(service), _name(name) {}
    void Construct(IAppServerService& server, IRequestService& requests, AuthUserPrefs& userPrefs);

    void ExpressAuth(ICustomAuthService::Callback callback, std::stop_token stop);

protected:
    // Nobody is told of failures, nothing is repeated.
    Task<std::optional<AuthDto>> AskOnce(QString path, Json::Value body, std::stop_token stop);
    // Asks again until the server has answered.
    Task<std::optional<AuthDto>> Ask(QString path, Json::Value body, std::stop_token stop);

    ICustomAuthService& _service;
    const char* const _name;
    IAppServerService* _appServerService = nullptr;
    AuthUserPrefs* _authUserPrefs = nullptr;

private:
    Task<> ReAuth(ICustomAuthService::Callback callback, std::stop_token stop);
    RequestData Request(const QString& path, const Json::Value& body, std::stop_token stop) const;

    IRequestService* _requestService = nullptr;
};

} // namespace Code
