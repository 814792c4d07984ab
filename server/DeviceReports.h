#pragma once

#include "platform/Task.h"

#include <QString>

namespace Code {

class IAppServerService;
class IAuthService;
class IRequestService;
class Preferences;

// Tells the server of the player's device and of the game's version on it, when the menu loads. Failures are only
// logged.
class DeviceReports
{
public:
    void Construct(IAuthService& authService, IAppServerService& appServerService, IRequestService& requestService,
        Preferences& preferences);

    Task<> CheckAppVersion();
    Task<> CheckAppMetricaDeviceId();
    // What the server told with the player's data; empty when it knows none.
    void SetDeviceOnServer(const QString& appMetricaDeviceId) { _onServer = appMetricaDeviceId; }

private:
    IAuthService* _authService = nullptr;
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    Preferences* _preferences = nullptr;
    QString _onServer;
};

} // namespace Code
