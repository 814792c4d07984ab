/*
 * Keeps the player's ids and token for others to observe, and reads the account from the server.
 * UpdateJwtToken only stores the token; the next UpdateAccount acts on it, and without a token it
 * empties the ids. There is one current reading: a newer one stops the older, and whoever waited
 * for that goes on to wait for the newer. Balances are passed to the currency service, and
 * questions about changing the id to ITransferringProgress.
 */
#include "server/AccountService.h"

#include "economy/ICurrencyService.h"
#include "platform/Log.h"
#include "server/AccountDto.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

namespace Code {

namespace {
constexpr Seconds LongestAge = 3s;
constexpr Seconds FirstPauseWithoutAccount = 10s, LongestPauseWithoutAccount = 5min;
}

void AccountService::Construct(IRequestService& requests, IAppServerService& server, ICurrencyService& currency,
    ITransferringProgress& transferring)
{
    _requestService = &requests;
    _appServerService = &server;
    _currencyService = &currency;
    _transferringProgress = &transferring;
}

void AccountService::UpdateJwtToken(const QString& jwt)
{
    _isHasJwtProperty = !jwt.isEmpty();
    _jwtTokenProperty = jwt;
}

void AccountService::Welcome(const QString& userId)
{
    // Fills in an id only while there is none, so one that the server has given isn't overwritten.
    if (GetUId().isEmpty())
        _userIdProperty = userId;
}

Task<> AccountService::UpdateAccount()
{
    // The new source and reading must be in place before the old one is stopped: a waiter that
    // wakes up compares its token with that of _refresh and then takes _reading.
    auto before = std::exchange(_refresh, std::stop_source());
    _reading = ReadAccount(_refresh.get_token());
    before.request_stop(); // whoever waited for that one goes on at once, and waits for the new one
    return UntilRead();
}

Task<> AccountService::UntilRead()
{
    std::stop_token latest;
    do {
        latest = _refresh.get_token();
        const auto reading = *_reading; // a newer one may take its place
        co_await reading;
    } while (latest != _refresh.get_token());
}

Task<> AccountService::UpdateOldAccount()
{
    if (_reading && !_reading->IsDone())
        return UntilRead();
    // The age counts from the asking. For an account asked for at 10 s, a call at 12 s is done at
    // once, and one at 13 s reads again.
    return _readAt && FrameLoop::Current().RealTime() - *_readAt < LongestAge ? Finished() : UpdateAccount();
}

Task<> AccountService::ReadAccount(std::stop_token stop)
{
    // Forgotten first, so that a reading that fails or is stopped doesn't pass for a recent one.
    _readAt.reset();
    if (!_isHasJwtProperty) {
        _failures = 0;
        co_return SetIds({}, {});
    }
    auto request = RequestData::Get(_appServerService->GetBackendURL() + "account/get");
    request.Source = stop;
    const auto answer = co_await _requestService->Ask<AccountDto>(std::move(request));
    // A stopped reading must not write its ids or balances over those of its successor.
    if (stop.stop_requested() || answer.Status == RequestProcessStatus::Cancelled)
        co_return Log::Info("The account update process was interrupted.");
    if (!answer.Record) {
        Log::Error("Failed to retrieve user account information.");
        if (answer.ResponseCode == 0) // the answers said nothing
            Forget(ReadLater(stop));
        co_return;
    }
    _failures = 0;
    _readAt = answer.AskedAt;
    SetIds(answer.Record->id, answer.Record->userID);
    _currencyService->UpdateCurrencyFromUserDto(*answer.Record);
}

// The balances may have changed, and nothing else would bring them. Nobody waits for that, so it happens ever more
// seldom, until the player leaves or somebody else asks.
Task<> AccountService::ReadLater(std::stop_token stop)
{
    // Pauses of 10, 20, 40, 80 and 160 s, then 300 s, as 320 exceeds the longest. The limit of 10
    // keeps the shift from overflowing however many failures there are.
    const auto pause = FirstPauseWithoutAccount * (1 << std::min(_failures++, 10));
    co_await DelayRealtime(std::min(pause, LongestPauseWithoutAccount), stop);
    co_await UpdateAccount();
}

void AccountService::SetIds(const QString& accountId, const QString& userId)
{
    _accountIdProperty = accountId;
    _userIdProperty = userId;
}

Task<std::optional<UIdData>> AccountService::CheckUidModifiability(QString uid)
{
    return _transferringProgress->CheckUidModifiability(uid);
}
Task<bool> AccountService::ChangeUid(QString uid)
{
    return _transferringProgress->ChangeUid(uid);
}
void AccountService::RewriteDeviceId(const QString& id)
{
    _transferringProgress->RewriteDeviceId(id);
}

} // namespace Code
