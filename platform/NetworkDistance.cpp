/*
 * Tells how near a host is by matching its addresses against two lists of subnets. A host written
 * as an address is judged directly; a name is first looked up, which blocks.
 */
#include "platform/NetworkDistance.h"

#include <QHostInfo>

#include <algorithm>
#include <array>
#include <ranges>

namespace Code {

namespace {

constexpr std::array OwnMachine = {"127.0.0.0/8", "0.0.0.0/8", "::1/128", "::/128"};
constexpr std::array OwnNetworks = {"10.0.0.0/8", "172.16.0.0/12", "192.168.0.0/16", "169.254.0.0/16", "100.64.0.0/10",
    "fc00::/7", "fe80::/10", "fec0::/10"};

NetworkDistance DistanceOf(QHostAddress address)
{
    bool isFour = false; // also one that is written as an IPv6 address
    // Converted first, because an IPv4 address in IPv6 form wouldn't match the IPv4 subnets.
    if (const auto four = address.toIPv4Address(&isFour); isFour)
        address = QHostAddress(four);
    const auto isIn = [&](const char* network) { return address.isInSubnet(QHostAddress::parseSubnet(network)); };
    if (std::ranges::any_of(OwnMachine, isIn))
        return NetworkDistance::ThisMachine;
    return std::ranges::any_of(OwnNetworks, isIn) ? NetworkDistance::OwnNetwork : NetworkDistance::Anywhere;
}

} // namespace

bool IsThisMachine(const QString& host)
{
    return host == "localhost" || QHostAddress(host).isLoopback();
}

std::optional<HostDistance> FindDistance(const QString& host)
{
    const QHostAddress known(host);
    const auto addresses = known.isNull() ? QHostInfo::fromName(host).addresses() : QList{known};
    if (addresses.isEmpty())
        return std::nullopt;
    // The enum runs from near to far, so its order decides: a private and a public address give
    // OwnNetwork and Anywhere. The range mustn't be empty here.
    const auto [nearest, farthest] = std::ranges::minmax(addresses | std::views::transform(DistanceOf));
    return HostDistance{nearest, farthest};
}

} // namespace Code
