#pragma once

#include "platform/Event.h"
#include "server/AuthDto.h"

#include <stop_token>

namespace Code {

// One way to log in. The callback is given the login, or nothing when the server gave none: after a first login that
// got an answer, after a silent login exactly once, whatever happened. A login is called off when another one begins or
// the player leaves: then it stores nothing, raises nothing and calls nobody any more.
class ICustomAuthService
{
public:
    using Callback = std::function<void(const std::optional<AuthDto>& login)>;

    virtual ~ICustomAuthService() = default;

    // A first login, begun by a button. After OnFirstAuthStart one of the three ends always follows.
    virtual void Auth(Callback callback, std::stop_token stop) = 0;
    // A silent login with what the device has stored.
    virtual void ExpressAuth(Callback callback, std::stop_token stop) = 0;
    // A first login that the end of the game has cut off, while its page was open elsewhere: asks what came of it.
    // False when there is none; then nobody is called.
    virtual bool Resume(Callback, std::stop_token) { return false; }
    // The server has said that it has no more whom the device has stored, and hasn't said otherwise since.
    virtual bool IsLost() const { return false; }
    // The localisation key that names this way to log in.
    virtual QString StatusKey() const = 0;

    Event<> OnFirstAuthStart;
    Event<> OnFirstAuthSuccess;
    Event<> OnFirstAuthFailed;
    Event<> OnFirstAuthInterrupted;
    Event<> OnExpressAuthStart;
    Event<> OnExpressAuthSuccess;
    Event<> OnExpressAuthFailed;
};

class IGuestAuthService : public ICustomAuthService
{
};
class IVKAuthService : public ICustomAuthService
{
};
class IAppleAuthService : public ICustomAuthService
{
};
class IGoogleAuthService : public ICustomAuthService
{
};
class ITGAuthService : public ICustomAuthService
{
};

} // namespace Code
