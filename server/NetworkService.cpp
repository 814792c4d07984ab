/*
 * Tells whether the device has a network by listing its own addresses, without asking a server.
 * Construct takes the first list, Initialize then subscribes Look to each frame, and Look compares
 * the list once a second with the last one. A new list renews the connections; only a change
 * between none and some raises OnlineModeChanged. With the server on this machine the mode stays
 * online and nobody looks.
 */
#include "server/NetworkService.h"

#include "platform/HttpRequest.h"
#include "platform/NetworkDistance.h"

#include <QNetworkInterface>
#include <QRegularExpression>
#include <QUrl>

namespace Code {

namespace {

constexpr Seconds Interval = 1s;

} // namespace

bool NetworkService::LeadsOutside(const QString& network, const QHostAddress& address)
{
    // Anchored at the start only, so docker0 counts as inside; a bridge needs twelve hex digits
    // after br-, so br-lan leads outside.
    static const QRegularExpression inside(
        "^(docker|podman|cni|lxcbr|lxdbr|virbr|vboxnet|vmnet|br-[0-9a-f]{12}|vEthernet \\((Default Switch|WSL))");
    return !address.isLinkLocal() && !inside.match(network).hasMatch();
}

QStringList NetworkService::OwnAddresses()
{
    QStringList addresses;
    for (const auto& one : QNetworkInterface::allInterfaces())
        if (const auto flags = one.flags(); flags.testFlag(QNetworkInterface::IsUp) &&
                                            flags.testFlag(QNetworkInterface::IsRunning) &&
                                            !flags.testFlag(QNetworkInterface::IsLoopBack))
            for (const auto& entry : one.addressEntries())
                if (LeadsOutside(one.humanReadableName(), entry.ip()))
                    addresses << entry.ip().toString();
    return addresses;
}

void NetworkService::Construct(const ServerAddresses& addresses, AppLife& life)
{
    _life = &life;
    _isServerLocal = IsThisMachine(QUrl(addresses.Main).host());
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
    // The exchange keeps the new list and compares the old one: moving from one network to another
    // renews the connections though the mode stays online.
    if (std::exchange(_addresses, addresses) == addresses)
        return;
    RenewConnections();
    const bool isOnline = !addresses.isEmpty();
    if (std::exchange(_isOnlineMode, isOnline) != isOnline)
        OnlineModeChanged();
}

} // namespace Code
