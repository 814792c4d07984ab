#include "server/NetworkService.h"

#include "platform/HttpRequest.h"

#include <QNetworkInterface>
#include <QUrl>

namespace Code {

namespace {

constexpr Seconds Interval = 1s;

} // namespace

QStringList NetworkService::OwnAddresses()
{
    QStringList addresses;
    for (const auto& one : QNetworkInterface::allInterfaces())
        if (const auto flags = one.flags(); flags.testFlag(QNetworkInterface::IsUp) &&
                                            flags.testFlag(QNetworkInterface::IsRunning) &&
                                            !flags.testFlag(QNetworkInterface::IsLoopBack))
            for (const auto& entry : one.addressEntries())
                addresses << entry.ip().toString();
    return addresses;
}

void NetworkService::Construct(const ServerAddresses& addresses, AppLife& life)
{
    _life = &life;
    _isServerLocal = QHostAddress(QUrl(addresses.Main).host()).isLoopback();
    _addresses = _ownAddresses();
    _isOnlineMode = _isServerLocal || !_addresses.isEmpty();
}

void NetworkService::Initialize()
{
    _watch += _life->PauseChanged.Subscribe([](bool isPaused) {
        if (!isPaused) // the system may have cut everything meanwhile
            RenewConnections();
    });
    if (!_isServerLocal)
        _watch += FrameLoop::Current().Updating.Subscribe([this] { Look(); });
}

void NetworkService::Look()
{
    const auto now = FrameLoop::Current().RealTime();
    if (now < _nextLook)
        return;
    _nextLook = now + Interval;
    const auto addresses = _ownAddresses();
    if (std::exchange(_addresses, addresses) == addresses)
        return;
    RenewConnections();
    const bool isOnline = !addresses.isEmpty();
    if (std::exchange(_isOnlineMode, isOnline) != isOnline)
        OnlineModeChanged();
}

} // namespace Code
