#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Container.h"
#include "platform/Event.h"
#include "platform/Task.h"

namespace Code {

class IAppServerService;
class IPushMessaging;
class IRequestService;

// Tells the server where this device's notifications go. Does nothing in builds without them.
class PushNotification : public IInitializable, public IDisposable
{
public:
    void Construct(const AppSettingsConfig& settings, IPushMessaging& messaging, IAppServerService& server,
        IRequestService& requests);
    void Initialize() override;
    void Dispose() override { _subscriptions.EndAll(); }

    // Once with each load of the menu. Never fails.
    Task<> SendTokenAsync();
    const QString& RegistrationToken() const { return _token; }

private:
    Task<QString> FetchToken();
    void SendToken();

    const AppSettingsConfig* _appSettingsConfig = nullptr;
    IPushMessaging* _messaging = nullptr;
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    QString _token;
    Subscriptions _subscriptions;
};

} // namespace Code
