#pragma once

#include <QString>

#include <functional>

namespace Code {

// The SDK that learns from which advertisement a player came, as far as the game uses it.
class ITikTokBusiness
{
public:
    struct Config
    {
        QString IosAppId;
        QString IosTikTokAppId;
        QString AndroidAppId;
        QString AndroidTikTokAppId;
    };
    using Completion = std::function<void(bool success, int errorCode, const QString& message)>;

    virtual ~ITikTokBusiness() = default;
    virtual void InitializeSdk(const Config& config, Completion completion) = 0;
    // An event with one property, "value".
    virtual void TrackContentsEvent(const QString& name, const QString& eventId, const QString& value) = 0;
};

} // namespace Code
