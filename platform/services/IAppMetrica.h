#pragma once

#include "platform/services/AdRevenue.h"

#include <QString>

#include <functional>

namespace Code {

// The product-analytics service, as far as the game uses it. Everything is fire and forget.
class IAppMetrica
{
public:
    struct Config
    {
        QString ApiKey;
        int SessionTimeout = 60; // seconds
        bool LocationTracking = false;
        bool Logs = true;
        bool FirstActivationAsUpdate = false;
        bool DataSendingEnabled = true;
    };
    struct StartupParams
    {
        QString DeviceIdHash;
        QString ErrorReason; // empty when all went well
    };

    virtual ~IAppMetrica() = default;
    virtual void Activate(const Config& config) = 0;
    virtual bool IsActivated() const = 0;
    virtual void ReportEvent(const QString& name, const QByteArray& parameters = {}) = 0;
    virtual void ReportError(const QString& identifier, const QString& message) = 0;
    virtual void ReportAdRevenue(const AdRevenue& revenue) = 0;
    virtual void RequestStartupParams(std::function<void(const StartupParams&)> callback) = 0;
};

} // namespace Code
