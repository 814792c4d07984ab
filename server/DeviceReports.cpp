/*
 * Sends the server the game's version and the AppMetrica device id, leaving out what it is known
 * to have. The version last accepted lies in the preferences and outlasts the run; the device id
 * is compared with the one from the player's data, which must therefore be set first. Both are
 * noted only after a completed request, so a failed report goes out again at the next call.
 */
#include "server/DeviceReports.h"

#include "platform/Log.h"
#include "platform/Preferences.h"
#include "server/IAppServerService.h"
#include "server/IAuthService.h"
#include "server/IRequestService.h"

#include <QCoreApplication>

namespace Code {

namespace {

constexpr auto SEND_APP_VERSION_URL = "user/set_version";
constexpr auto SEND_DEVICE_ID_URL = "user/set_app_metrica";
constexpr auto APP_VERSION_PREFS_KEY = "current_client_version";

struct AppVersionData
{
    QString version;
};
BOOST_DESCRIBE_STRUCT(AppVersionData, (), (version))

struct AppMetricaDeviceIdData
{
    QString id;
};
BOOST_DESCRIBE_STRUCT(AppMetricaDeviceIdData, (), (id))

bool IsTaken(const char* report, const RequestResponse& response)
{
    // A cancelled request is no error worth logging, but it doesn't count as taken either.
    if (!response.IsCompleted() && response.Status != RequestProcessStatus::Cancelled)
        Log::Error(QString("%1 don't complete! Response: %2.").arg(report, response.Response));
    return response.IsCompleted();
}

} // namespace

void DeviceReports::Construct(IAuthService& authService, IAppServerService& appServerService,
    IRequestService& requestService, Preferences& preferences)
{
    _authService = &authService;
    _appServerService = &appServerService;
    _requestService = &requestService;
    _preferences = &preferences;
}

Task<> DeviceReports::CheckAppVersion()
{
    const auto version = QCoreApplication::applicationVersion();
    // With "1.4.0" noted, the same version sends nothing and "1.5.0" does. An empty version is
    // sent each time, whatever is noted.
    if (!version.isEmpty() && _preferences->GetString(APP_VERSION_PREFS_KEY) == version)
        co_return;
    auto report = RequestData::Post(_appServerService->GetBackendURL() + SEND_APP_VERSION_URL, AppVersionData{version});
    report.IsResendAfterError = false;
    report.IsUnhurried = true;
    if (!IsTaken("CheckAppVersion", co_await _requestService->SendWebRequest(report)))
        co_return;
    _preferences->SetString(APP_VERSION_PREFS_KEY, version);
    _preferences->Save();
    Log::Info("App version sent to server. Version: " + version + ".");
}

Task<> DeviceReports::CheckAppMetricaDeviceId()
{
    Log::Info(_onServer.isEmpty() ? "AppMetrica device id is null or empty!"
                                  : "AppMetrica device id from server: " + _onServer + ".");
    const auto deviceId = _authService->AppMetricaDeviceId();
    // Without an id from the SDK there is nothing to report, and the server keeps what it has.
    if (deviceId.isEmpty())
        co_return;
    if (deviceId == _onServer) {
        Log::Info("AppMetrica device id from the SDK matches the server one.");
        co_return;
    }
    auto report =
        RequestData::Post(_appServerService->GetBackendURL() + SEND_DEVICE_ID_URL, AppMetricaDeviceIdData{deviceId});
    report.IsResendAfterError = false;
    report.IsUnhurried = true;
    if (!IsTaken("SendAppMetricaDeviceId", co_await _requestService->SendWebRequest(report)))
        co_return;
    // Spares a second report in this run. It isn't saved on the device: the next run compares with
    // what the server tells.
    _onServer = deviceId;
    Log::Info("AppMetrica device id sent to server.");
}

} // namespace Code
