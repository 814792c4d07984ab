#pragma once

#include "core/AppSettingsConfig.h"

namespace Code {

// The base addresses of the game's server, on whichever mirror answers at present. Ask anew for each request.
class IAppServerService
{
public:
    virtual ~IAppServerService() = default;
    virtual QString GetBackendDomain() const = 0;
    virtual QString GetBackendBaseURL() const = 0;
    // The game's API; append "user/get".
    virtual QString GetBackendURL() const = 0;
    // Content; append "/" + NameOf(AdminPanelRout()) + "/Chapters/…".
    virtual QString GetAdminPanelUrl() const = 0;
    virtual QString GetShopUrl() const = 0;
    virtual Code::AdminPanelRout AdminPanelRout() const = 0;
    virtual void SetAdminPanelDeploy(AdminPanelDeploy deploy) = 0;
};

} // namespace Code
