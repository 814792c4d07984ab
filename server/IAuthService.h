#pragma once

#include "platform/Event.h"
#include "platform/Observable.h"
#include "platform/Task.h"

#include <QString>

namespace Code {

enum class AuthStatus
{
    None = 0,
    Guest = 1,
    VK = 2,
    Apple = 3,
    Google = 4,
    TG = 5
};

// Logs the player in and out. A first login comes from a button, a silent one reuses what the device has stored.
class IAuthService
{
public:
    virtual ~IAuthService() = default;

    Event<> AuthFailedEvent;
    Event<> AuthInterruptedEvent;
    virtual QString AppMetricaDeviceId() const = 0;

    // A silent login with the current method; calls made meanwhile share it. False when it failed, at once when nobody
    // is logged in. Afterwards the account service holds a fresh token.
    virtual Task<bool> ReLogin() = 0;

    // These end at once; the outcome is isLoggedIn or one of the two events.
    virtual Task<> LoginByApple() = 0;
    virtual Task<> LoginByGoogle() = 0;
    virtual Task<> LoginByVk() = 0;
    virtual Task<> LoginByTg() = 0;
    virtual Task<> LoginByGuest() = 0;

    virtual void AppMetricaRequestStartupParams() = 0;
    virtual Task<> ExpressLoginByApple() = 0;
    virtual Task<> ExpressLoginByVk() = 0;
    virtual Task<> ExpressLoginByGuest() = 0;

    virtual Task<> Logout() = 0;
    virtual Task<> DeleteProfile() = 0;
    // Back to the player of before the log-out. A failure also raises AuthFailedEvent.
    virtual Task<> BackToLogin() = 0;
    // Whether the guest button leads back to the profile of before the log-out.
    virtual bool IsGuest() const = 0;
    // Where the progress of a login is told, in the player's language.
    virtual void SetAuthPopupText(std::function<void(const QString&)> show) = 0;
    virtual QString GetLogOutButtonText() const = 0;
    virtual QString GetLoginStatus() const = 0; // a localisation key
    virtual const Observable<bool>& isLoggedIn() const = 0;
    virtual AuthStatus GetAuthStatus() const = 0;
};

} // namespace Code
