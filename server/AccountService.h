/*
 * Offers the account's ids and token as observables, together with the ways to refresh them. The
 * members below the observables steer the refreshing: the stop source tells which reading is the
 * latest, and the time and the failures decide when the next one is due.
 */
#pragma once

#include "platform/Container.h"
#include "server/IAccountService.h"

namespace Code {

class IAppServerService;
class ICurrencyService;
class IRequestService;

class AccountService : public IAccountService, public IDisposable
{
public:
    void Construct(IRequestService& requests, IAppServerService& server, ICurrencyService& currency,
        ITransferringProgress& transferring);
    // Stops the reading under way and a retry that is waiting. The source isn't replaced, so those
    // waiting in UntilRead see the same token and leave their loop.
    void Dispose() override { _refresh.request_stop(); }

    Task<> UpdateAccount() override;
    Task<> UpdateOldAccount() override;
    void Welcome(const QString& userId) override;
    void UpdateJwtToken(const QString& jwt) override;
    Task<std::optional<UIdData>> CheckUidModifiability(QString uid) override;
    Task<bool> ChangeUid(QString uid) override;
    void RewriteDeviceId(const QString& id) override;

    const Observable<QString>& accountIdProperty() const override { return _accountIdProperty; }
    const Observable<QString>& userIdProperty() const override { return _userIdProperty; }
    const Observable<bool>& isHasJwtProperty() const override { return _isHasJwtProperty; }
    const Observable<QString>& jwtTokenProperty() const override { return _jwtTokenProperty; }

private:
    Task<> UntilRead();
    Task<> ReadAccount(std::stop_token stop);
    Task<> ReadLater(std::stop_token stop);
    void SetIds(const QString& accountId, const QString& userId);

    // Not owned, and null until Construct.
    IRequestService* _requestService = nullptr;
    IAppServerService* _appServerService = nullptr;
    ICurrencyService* _currencyService = nullptr;
    ITransferringProgress* _transferringProgress = nullptr;

    Observable<QString> _jwtTokenProperty;
    Observable<bool> _isHasJwtProperty;
    Observable<QString> _accountIdProperty;
    Observable<QString> _userIdProperty;
    std::stop_source _refresh; // of the latest refresh
    // Empty until the first UpdateAccount. Waiters await a copy, since this may be replaced
    // meanwhile.
    std::optional<Task<>> _reading;
    // When the account was asked for; empty during a reading and after a failed one.
    std::optional<Seconds> _readAt;
    // Also set back to zero when there is no token.
    int _failures = 0; // since the last good answer
};

} // namespace Code
