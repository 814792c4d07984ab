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

    // A login for which the player was waiting has failed, or was given up. The text that tells so has been shown
    // before (SetAuthPopupText).
    Event<> AuthFailedEvent;
    Event<> AuthInterruptedEvent;
    virtual QString AppMetricaDeviceId() const = 0;

    // A silent login with the current method; calls made meanwhile share it. False when it failed, at once when nobody
    // is logged in. Afterwards the account service holds a fresh token.
    virtual Task<bool> ReLogin() = 0;

    // The outcome is isLoggedIn or one of the two events.
    virtual void LoginByApple() = 0;
    virtual void LoginByGoogle() = 0;
    virtual void LoginByVk() = 0;
    virtual void LoginByTg() = 0;
    virtual void LoginByGuest() = 0;

    virtual void AppMetricaRequestStartupParams() = 0;

    virtual void Logout() = 0;
    // Only for now: the device remembers the player, and the next start logs them in again.
    virtual void LogoutUntilNextStart() = 0;
    // Another device's profile was brought here. It is a guest's, found by the device id: that is where BackToLogin
    // leads.
    virtual void LogoutToGuest() = 0;
    // Forgets the profile on the device, after the server has deleted it.
    virtual void DeleteProfile() = 0;
    // Logs in again who was here before the log-out. The outcome is as for a first login.
    virtual Task<> BackToLogin() = 0;
    // Whether there is somebody to go back to, and how they were logged in.
    virtual bool IsGuest() const = 0;
    virtual AuthStatus BeforeLogOutAuthStatus() const = 0;
    // Whether the server has said that it has them no more. It may only be ill, so they can still be asked for.
    virtual bool IsLost() const = 0;
    // Where the progress of a login is told, in the player's language.
    virtual void SetAuthPopupText(std::function<void(const QString&)> show) = 0;
    virtual QString GetLoginStatus() const = 0; // a localisation key
    virtual const Observable<bool>& isLoggedIn() const = 0;
    virtual AuthStatus GetAuthStatus() const = 0;
};

} // namespace Code
