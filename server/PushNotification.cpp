/*
 * Gets the device's token for push messages and posts it to the server with the name of the
 * system. A token that arrives through the subscription from Initialize is kept in _token, and
 * SendTokenAsync then uses it instead of asking for one. With EnablePushMessages off, both do
 * nothing.
 */
#include "server/PushNotification.h"

#include "platform/Log.h"
#include "platform/services/IPushMessaging.h"
#include "server/CustomDebugger.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

namespace Code {

namespace {

struct SetFirebaseRequestDto
{
    QString token;
    QString os;
};
// Lists the fields by name for the JSON body; a new one has to be added here too.
BOOST_DESCRIBE_STRUCT(SetFirebaseRequestDto, (), (token, os))

// By which the server knows each system.
#if defined(Q_OS_ANDROID)
constexpr auto Platform = "Android";
#elif defined(Q_OS_IOS)
constexpr auto Platform = "IPhonePlayer";
#else
constexpr auto Platform = "Linux";
#endif

} // namespace

void PushNotification::Construct(
    const AppSettingsConfig& settings, IPushMessaging& messaging, IAppServerService& server, IRequestService& requests)
{
    _appSettingsConfig = &settings;
    _messaging = &messaging;
    _appServerService = &server;
    _requestService = &requests;
}

void PushNotification::Initialize()
{
    if (!_appSettingsConfig->EnablePushMessages)
        return;
    _subscriptions += _messaging->TokenReceived.Subscribe([this](const QString& token) {
        _token = token;
        CustomDebugger::Log(*this, "Received Registration Token"); // the token itself is a secret
    });
    _subscriptions += _messaging->MessageReceived.Subscribe(
        [this](const QString& sender) { CustomDebugger::Log(*this, "Received a new message from: " + sender); });
    // Comes after the subscriptions, so that a token which arrives at once isn't missed.
    _messaging->Start();
}

Task<> PushNotification::SendTokenAsync()
{
    if (!_appSettingsConfig->EnablePushMessages)
        co_return;
    if (_token.isEmpty())
        _token = co_await FetchToken();
    if (_token.isEmpty())
        co_return CustomDebugger::LogError(*this, "Failed to obtain firebase token!");
    SendToken();
    CustomDebugger::Log(*this, "Sending firebase token");
}

Task<QString> PushNotification::FetchToken()
{
    try {
        co_return co_await _messaging->GetToken();
    } catch (const Cancelled&) {
        // Being called off isn't a failure: it goes on to the caller unlogged, while other errors
        // end as an empty token.
        throw;
    } catch (const std::exception& error) {
        CustomDebugger::LogError(*this, error.what());
        co_return QString();
    }
}

void PushNotification::SendToken()
{
    auto request = RequestData::Post(
        _appServerService->GetBackendURL() + "user/set_firebase", SetFirebaseRequestDto{_token, Platform});
    // One attempt, after more urgent requests; the next SendTokenAsync sends the token again
    // anyway.
    request.IsResendAfterError = false;
    request.IsUnhurried = true;
    Forget(_requestService->SendRequest(request));
}

} // namespace Code
