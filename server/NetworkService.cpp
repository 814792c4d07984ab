#include "server/NetworkService.h"

#include <QNetworkInterface>
#include <QUrl>

namespace Code {

namespace {

constexpr Seconds Interval = 1s;

} // namespace

bool NetworkService::IsAnyInterfaceUp()
{
    return std::ranges::any_of(QNetworkInterface::allInterfaces(), [](const QNetworkInterface& one) {
        const auto flags = one.flags();
        return flags.testFlag(QNetworkInterface::IsUp) && flags.testFlag(QNetworkInterface::IsRunning) &&
               !flags.testFlag(QNetworkInterface::IsLoopBack) && !one.addressEntries().isEmpty();
    });
}

void NetworkService::Construct(const ServerAddresses& addresses)
{
    _isServerLocal = QHostAddress(QUrl(addresses.Main).host()).isLoopback();
    _isOnlineMode = _isServerLocal || _isReachable();
}

void NetworkService::Initialize()
{
    if (!_isServerLocal)
        _watch = FrameLoop::Current().Updating.Subscribe([this] { Look(); });
}

void NetworkService::Look()
{
    const auto now = FrameLoop::Current().RealTime();
    if (now < _nextLook)
        return;
    _nextLook = now + Interval;
    const bool isOnline = _isReachable();
    if (std::exchange(_isOnlineMode, isOnline) != isOnline)
        OnlineModeChanged();
}

} // namespace Code
