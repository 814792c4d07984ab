/*
 * Declares the source of server addresses. What the settings choose is copied in Construct; the
 * server itself is asked of IConnect on demand, so Construct has to come first.
 */
#pragma once

#include "core/ServerAddresses.h"
#include "server/IAppServerService.h"
#include "server/IConnect.h"

namespace Code {

class AppServerService : public IAppServerService
{
public:
    void Construct(const AppSettingsConfig& settings, const ServerAddresses& addresses, IConnect& connect);

    QString GetBackendDomain() const override;
    QString GetBackendBaseURL() const override { return GetBackendDomain(); }
    QString GetBackendURL() const override { return GetBackendDomain() + (_isUseTestServer ? "test/" : "apiv4/"); }
    QString GetAdminPanelUrl() const override;
    QString GetShopUrl() const override;
    Code::AdminPanelRout AdminPanelRout() const override { return Code::AdminPanelRout::Data; }
    // Counts from the next GetAdminPanelUrl on; addresses already handed out stay as they are.
    void SetAdminPanelDeploy(AdminPanelDeploy deploy) override { _deploy = deploy; }

private:
    // Paths are appended without a separator, so it has to end with a slash.
    QString _mainServer;
    IConnect* _connect = nullptr;
    bool _isUseTestServer = false;
    bool _isUseTestStore = false;
    AdminPanelDeploy _deploy{};
};

} // namespace Code
