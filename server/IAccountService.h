#pragma once

#include "platform/Observable.h"
#include "server/ITransferringProgress.h"

namespace Code {

// The account of the logged-in player. The bearer token lives here, in memory only.
class IAccountService
{
public:
    virtual ~IAccountService() = default;

    // Ids and balances from the server; without a token the ids are emptied. To be called after everything that changes
    // balances there. All calls end together, when the latest has brought what the server has now.
    virtual Task<> UpdateAccount() = 0;
    // For whoever needs the balances, but has changed nothing: waits for a reading that is under way, and does nothing
    // within three seconds after the last one.
    virtual Task<> UpdateOldAccount() { return UpdateAccount(); }
    // Who has come in, as their login says: what is asked for in their name needn't wait for the account.
    virtual void Welcome(const QString&) {}
    // Empty at log-out: requests of the player who left must not go out with the next one's token.
    virtual void UpdateJwtToken(const QString& jwt) = 0;
    virtual Task<std::optional<UIdData>> CheckUidModifiability(QString uid) = 0;
    virtual Task<bool> ChangeUid(QString uid) = 0;
    virtual void RewriteDeviceId(const QString& id) = 0;

    virtual const Observable<QString>& accountIdProperty() const = 0;
    virtual const Observable<QString>& userIdProperty() const = 0;
    // Changes before the token does.
    virtual const Observable<bool>& isHasJwtProperty() const = 0;
    virtual const Observable<QString>& jwtTokenProperty() const = 0;
    QString GetUId() const { return userIdProperty().Value(); }
};

} // namespace Code
