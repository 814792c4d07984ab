/*
 * Declares the guest login, whose two public entry points differ in their events and in how they
 * search for the player. Both end in the same server calls, and both share the flag that tells
 * whether the server has lost the guest.
 */
#pragma once

#include "platform/Task.h"
#include "server/ICustomAuthService.h"

namespace Code {

class AuthUserPrefs;
class IAccountService;
class IAppServerService;
class IRequestService;
struct RequestData;

// A guest is known by the device id alone: the server finds or makes the player who belongs to it.
class GuestAuthService : public IGuestAuthService
{
public:
    void Construct(
        IAccountService& account, IAppServerService& server, IRequestService& requests, AuthUserPrefs& userPrefs);

    void Auth(Callback callback, std::stop_token stop) override;
    void ExpressAuth(Callback callback, std::stop_token stop) override;
    bool IsLost() const override { return _isLost; }
    QString StatusKey() const override { return "Account.NotLink"; }

private:
    // The coroutines take their strings and callback by value, because they go on after the
    // caller's own have gone.
    Task<> FirstAuthDeviceId(Callback callback, std::stop_token stop);
    Task<> AuthDeviceId(Callback callback, std::stop_token stop);
    Task<> AuthUserId(QString deviceId, Callback callback, std::stop_token stop);
    void Welcome(const AuthDto& guest);
    void FinishExpress(const std::optional<AuthDto>& login, const Callback& callback);
    Task<> SendDeviceIdOnServer(QString deviceId);

    Task<std::optional<AuthDto>> LogIn(QString path, QString key, QString id);
    template <class Answer>
    Task<std::optional<Answer>> Post(QString path, QString key, QString id);
    RequestData Request(const QString& path, const QString& key, const QString& id) const;

    IAccountService* _accountService = nullptr;
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    AuthUserPrefs* _authUserPrefs = nullptr;
    // True while the device id is on its way to the server; a login caused by that request must
    // not send it again.
    bool _isSendingDeviceId = false;
    // Set when the user id is missing or its login is answered with an error, cleared once the
    // device id is known or a login succeeds. Silence from the server leaves it as it was.
    bool _isLost = false;
};

} // namespace Code
