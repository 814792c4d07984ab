/*
 * Starts the TikTok SDK and passes named events on to it. Initialize hands over the app ids and a
 * callback, OnInitialized keeps the result in IsInitialized, and Submit looks at that flag before
 * each event.
 */
#include "economy/ads/TikTokBusinessService.h"

#include "core/AppSettingsConfig.h"
#include "platform/Log.h"
#include "platform/services/ITikTokBusiness.h"

#include <QUuid>

namespace Code {

namespace {

// Of the game's accounts there; a build for a store brings its own.
const ITikTokBusiness::Config Apps = {
    .IosAppId = "0000000000",
    .IosTikTokAppId = "0000000000000000000",
    .AndroidAppId = "studio.lamplight.stories",
    .AndroidTikTokAppId = "0000000000000000000",
};

} // namespace

void TikTokBusinessService::Construct(ITikTokBusiness& sdk, const AppSettingsConfig& appSettingsConfig)
{
    _sdk = &sdk;
    _appSettingsConfig = &appSettingsConfig;
}

void TikTokBusinessService::Initialize()
{
    const auto store = _appSettingsConfig->ReleaseStoreName;
    // Without the call below no callback comes, so IsInitialized stays false and Submit drops the
    // events.
    if (store == StoreName::RuStore || store == StoreName::Amazon)
        return;
    _sdk->InitializeSdk(Apps,
        [this](bool success, int errorCode, const QString& message) { OnInitialized(success, errorCode, message); });
}

void TikTokBusinessService::OnInitialized(bool success, int errorCode, const QString& message)
{
    IsInitialized = success;
    // The message chooses the log line, not `success`: a failure without a message is logged as
    // information, with "False".
    if (message.isEmpty())
        Log::Info(QString("SDK initialized: %1.").arg(success ? "True" : "False"));
    else
        Log::Error(
            QString("Tiktok sdk initialization error. Error code: %1, message: %2.").arg(errorCode).arg(message));
}

void TikTokBusinessService::Submit(const QString& name, const QString& value)
{
    // Each event gets a new id, so two with the same name and value still differ.
    if (IsInitialized)
        _sdk->TrackContentsEvent(name, QUuid::createUuid().toString(QUuid::WithoutBraces), value);
}

} // namespace Code
