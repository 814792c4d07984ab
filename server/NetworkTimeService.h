#pragma once

#include "core/Settings.h"
#include "platform/Task.h"

#include <QDateTime>

namespace Code {

// The time of the game's reference zone, UTC+3.
class INetworkTimeService
{
public:
    virtual ~INetworkTimeService() = default;
    // By the device's clock.
    virtual QDateTime GetTimeNow() const = 0;
    virtual QTime GetNowTimeSpan() const = 0;
    // By a public time server, or else as GetTimeNow.
    virtual Task<QDateTime> GetNetworkTimeAsync() = 0;
};

class NetworkTimeService : public INetworkTimeService
{
public:
    explicit NetworkTimeService(QString host = Settings::NetworkTimeHost(), quint16 port = 13)
        : _host(std::move(host)), _port(port)
    {
    }

    QDateTime GetTimeNow() const override;
    QTime GetNowTimeSpan() const override { return GetTimeNow().time(); }
    Task<QDateTime> GetNetworkTimeAsync() override;

private:
    const QString _host;
    const quint16 _port;
};

} // namespace Code
