/*
 * Repeats the silent login until it succeeds, the token changes or the player has none. Callers of
 * Renew share one running task, and a new one starts only after that has ended.
 */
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
    const auto now = [] { return FrameLoop::Current().RealTime(); };
    // The player may have left meanwhile, or come in by themselves.
    const auto isOver = [this, refused = _account->jwtTokenProperty().Value()] {
        // The token held at the start is the refused one, so any other value means that somebody
        // has logged in since.
        return !_account->isHasJwtProperty() || _account->jwtTokenProperty().Value() != refused;
    };
    Seconds pause = 1s;
    while (!co_await _auth->ReLogin() && !isOver()) {
        // The pauses are 1, 2, 4, 8 and then 10 seconds, as 16 is cut to the limit. The notice
        // thus first appears after the fifth failed login.
        if (pause == LongestPause)
            _warnings->ToggleLoginRefused(true);
        co_await WaitUntil([&, end = now() + pause] { return isOver() || now() >= end; }, life);
        if (isOver())
            break;
        pause = std::min(2 * pause, LongestPause);
    }
    // Reached however the loop ends, so the notice doesn't outlast the renewal.
    _warnings->ToggleLoginRefused(false);
    co_return _account->isHasJwtProperty();
}

} // namespace Code
