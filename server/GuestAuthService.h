#pragma once

#include "platform/Task.h"
#include "server/ICustomAuthService.h"

namespace Code {

class AuthUserPrefs;
class IAccountService;
class IAppServerService;
class IRequestService;

// A guest is known by the device id alone: the server finds or makes the player who belongs to it.
class GuestAuthService : public IGuestAuthService
{
public:
    void Construct(
        IAccountService& account, IAppServerService& server, IRequestService& requests, AuthUserPrefs& userPrefs);

    void Auth(Callback callback, std::stop_token stop) override;
    void ExpressAuth(Callback callback, std::stop_token stop) override;
    QString StatusKey() const override { return "Account.NotLink"; }

private:
    Task<> FirstAuthDeviceId(Callback callback, std::stop_token stop);
    Task<> AuthDeviceId(Callback callback, std::stop_token stop);
    Task<> AuthUserId(QString deviceId, Callback callback, std::stop_token stop);
    void FinishExpress(bool isLoggedIn, const QString& answer, const Callback& callback);

    Task<QString> GetUserByDeviceId(QString deviceId);
    Task<std::optional<bool>> CheckUserByDeviceId(QString deviceId);
    Task<QString> GetUserByUserId(QString userId);
    Task<> SendDeviceIdOnServer(QString deviceId);
    Task<QString> Post(QString path, QString key, QString id);

    IAccountService* _accountService = nullptr;
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    AuthUserPrefs* _authUserPrefs = nullptr;
    bool _isSendingDeviceId = false;
};

} // namespace Code
