/*
 * Moves an account over to this device. It asks the server whether the account can move, marks it
 * there, keeps a note on the device while the outcome is open, and takes over the account's device
 * id once the move is confirmed. Construct must run first, since the methods go through the
 * pointers it sets.
 */
#pragma once

#include "server/AuthUserPrefs.h"
#include "server/ITransferArrival.h"
#include "server/ITransferringProgress.h"

namespace Code {

class IAppServerService;
class IRequestService;
class ISettingsSaverService;

class TransferringProgressService : public ITransferringProgress, public ITransferArrival
{
public:
    void Construct(IAppServerService& server, IRequestService& requests, AuthUserPrefs& userPrefs,
        ISettingsSaverService& settings);

    Task<std::optional<UIdData>> CheckUidModifiability(QString uid) override;
    Task<bool> ChangeUid(QString uid) override;
    void RewriteDeviceId(const QString& id) override;
    Task<bool> TakeOverIfArrived() override;
    void DeleteDeviceAndUserId() override;

private:
    Task<bool> Change(QString uid);
    Task<std::optional<bool>> Mark(QString uid);
    Task<bool> IsMoved(QString uid);
    bool IsBegun(const QString& uid) const;
    bool IsHere(const QString& deviceId) const;
    QString Address(const QString& path, const QString& uid) const;

    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    AuthUserPrefs* _authUserPrefs = nullptr;
    ISettingsSaverService* _settingsSaverService = nullptr;
    AuthUserPrefs::Transfer _found; // the account that was asked about last
    // Replaced only once it is done, so a second call in the meantime waits for the outcome of the
    // first.
    std::optional<Task<bool>> _change;
};

} // namespace Code
