/*
 * Gives the time in UTC+3, by the device's clock or by a time server that is asked over TCP.
 * ReadLine waits for the first 24 bytes, GetNetworkTimeAsync cuts the UTC time out of them and
 * shifts it. A timeout or an unreadable line falls back to GetTimeNow.
 */
#include "server/NetworkTimeService.h"

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/StopAfter.h"

#include <QTcpSocket>

namespace Code {

namespace {

constexpr int TARGET_TIME_ZONE_HOUR = 3;
constexpr int TARGET_TIME_ZONE_MINUTE = 0;

QDateTime InTargetZone(const QDateTime& time)
{
    return time.toOffsetFromUtc(TARGET_TIME_ZONE_HOUR * 3600 + TARGET_TIME_ZONE_MINUTE * 60);
}

// The server's one line: "\n60491 24-06-30 21:15:03 50 0 0 ...". It closes the connection after it.
Task<QByteArray> ReadLine(QString host, quint16 port, std::stop_token stop)
{
    QTcpSocket socket;
    TaskSource<> ended;
    QObject::connect(&socket, &QTcpSocket::disconnected, &socket, [ended] { ended.Finish(); });
    QObject::connect(&socket, &QTcpSocket::errorOccurred, &socket, [ended] { ended.Finish(); });
    QObject::connect(&socket, &QTcpSocket::readyRead, &socket, [&socket, ended] {
        if (socket.bytesAvailable() >= 24)
            ended.Finish();
    });
    socket.connectToHost(host, port);
    co_await Within(ended.GetTask(), stop);
    // Drops the signal handlers, not the connection: none of them may run while the socket is read
    // and destroyed.
    socket.disconnect();
    co_return socket.read(24);
}

} // namespace

QDateTime NetworkTimeService::GetTimeNow() const
{
    return InTargetZone(FrameLoop::Current().Now());
}

Task<QDateTime> NetworkTimeService::GetNetworkTimeAsync()
{
    QByteArray line;
    try {
        line = co_await ReadLine(_host, _port, StopAfter(5s));
    } catch (const Cancelled&) {
    }
    // In the sample line the 17 characters from index 7 end at byte 24, just after the seconds.
    // Its 21:15:03 UTC becomes 00:15:03 of the next day in the target zone. An empty line gives
    // 20Z, which isn't valid.
    const auto time = QDateTime::fromString("20" + line.mid(7, 17) + 'Z', Qt::ISODate);
    if (!time.isValid()) {
        Log::Error("Failed to contact the server.");
        co_return GetTimeNow();
    }
    co_return InTargetZone(time);
}

} // namespace Code
