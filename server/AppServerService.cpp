/*
 * Puts together the addresses of the backend, the admin panel and the shop from the settings and
 * from what the connection currently allows.
 */
#include "server/AppServerService.h"

namespace Code {

void AppServerService::Construct(const AppSettingsConfig& settings, const ServerAddresses& addresses, IConnect& connect)
{
    _mainServer = addresses.Main;
    _connect = &connect;
    _isUseTestServer = settings.ServerDeploy == ServerDeploy::Test;
    _isUseTestStore = settings.UseTestStore;
    _deploy = settings.AdminPanelDeploy;
}

QString AppServerService::GetBackendDomain() const
{
    // Asked anew at each call, so an address built earlier may differ from the next one.
    return _connect->IsBackendAllowed() ? _connect->BackendAllowedServer() : _mainServer;
}

QString AppServerService::GetAdminPanelUrl() const
{
    return GetBackendDomain() + (_deploy == AdminPanelDeploy::Test ? "admin_test" : "admin");
}

QString AppServerService::GetShopUrl() const
{
    // The test store stays on the main server, whichever server the connection allows.
    return _isUseTestStore ? _mainServer + "shop_test/" : GetBackendDomain() + "shop/";
}

} // namespace Code
