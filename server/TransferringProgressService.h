#pragma once

#include "server/ITransferringProgress.h"

namespace Code {

class AuthUserPrefs;
class IAppServerService;
class IRequestService;
class Preferences;

class TransferringProgressService : public ITransferringProgress
{
public:
    void Construct(
        IAppServerService& server, IRequestService& requests, AuthUserPrefs& userPrefs, Preferences& preferences);

    Task<std::optional<UIdData>> CheckUidModifiability(QString uid) override;
    Task<bool> ChangeUid(QString uid) override;
    void RewriteDeviceId(const QString& id) override;
    void DeleteDeviceAndUserId() override;

private:
    Task<std::optional<bool>> Mark(QString uid);
    Task<bool> IsMoved(QString uid);
    bool IsBegun(const QString& uid) const;
    void EndTransfer();
    QString Address(const QString& path, const QString& uid) const;

    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    AuthUserPrefs* _authUserPrefs = nullptr;
    Preferences* _preferences = nullptr;
};

} // namespace Code
