#pragma once

#include "platform/Task.h"

namespace Code {

class IAccountService;
class IAuthService;
class INetworkWarningManager;

// A new token when the server no longer takes the present one. All requests wait for the same login; a refused one is
// tried again, with longer and longer pauses, until the player has another token or none. When it stays refused, they
// may go to the login screen.
class LoginRenewal
{
public:
    void Construct(IAuthService& auth, IAccountService& account, INetworkWarningManager& warnings);
    // False when nobody is logged in any more.
    Task<bool> Renew(std::stop_token life);

private:
    Task<bool> LogIn(std::stop_token life);

    IAuthService* _auth = nullptr;
    IAccountService* _account = nullptr;
    INetworkWarningManager* _warnings = nullptr;
    std::optional<Task<bool>> _running;
};

} // namespace Code
