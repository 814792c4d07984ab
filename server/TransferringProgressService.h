#pragma once

#include "server/ITransferringProgress.h"

namespace Code {

class AuthUserPrefs;
class IAppServerService;
class IRequestService;

class TransferringProgressService : public ITransferringProgress
{
public:
    void Construct(IAppServerService& server, IRequestService& requests, AuthUserPrefs& userPrefs);

    Task<std::optional<UIdData>> CheckUidModifiability(QString uid) override;
    Task<bool> ChangeUid(QString uid) override;
    void RewriteDeviceId(const QString& id) override;
    void DeleteDeviceAndUserId() override;

private:
    QString Address(const QString& path, const QString& uid) const;

    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    AuthUserPrefs* _authUserPrefs = nullptr;
};

} // namespace Code
