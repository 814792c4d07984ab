#include "server/LoginRenewal.h"

#include "platform/FrameLoop.h"
#include "server/IAccountService.h"
#include "server/IAuthService.h"
#include "server/INetworkWarningManager.h"

namespace Code {

namespace {

constexpr Seconds LongestPause = 10s;

} // namespace

void LoginRenewal::Construct(IAuthService& auth, IAccountService& account, INetworkWarningManager& warnings)
{
    _auth = &auth;
    _account = &account;
    _warnings = &warnings;
}

Task<bool> LoginRenewal::Renew(std::stop_token life)
{
    if (!_running || _running->IsDone())
        _running = LogIn(std::move(life));
    return *_running;
}

Task<bool> LoginRenewal::LogIn(std::stop_token life)
{
    for (Seconds pause = 1s;; pause = std::min(2 * pause, LongestPause)) {
        const bool isLoggedIn = co_await _auth->ReLogin();
        if (isLoggedIn || !_account->isHasJwtProperty()) {
            _warnings->ToggleLoginRefused(false);
            co_return isLoggedIn;
        }
        if (pause == LongestPause)
            _warnings->ToggleLoginRefused(true);
        co_await Delay(pause, life);
    }
}

} // namespace Code
