#pragma once

#include <QString>

#include <optional>

namespace Code {

// How near a server is. What is near often trusts whoever asks from here (a router its household, a developer's server
// its machine), so nobody outside may have the game ask there.
enum class NetworkDistance
{
    ThisMachine,
    OwnNetwork,
    Anywhere,
};

// The nearest and the farthest of a host's addresses: many have one in the own network and one for everybody.
struct HostDistance
{
    NetworkDistance nearest = NetworkDistance::Anywhere, farthest = NetworkDistance::Anywhere;
};

// By its name alone, without asking anybody.
bool IsThisMachine(const QString& host);

// Nothing for a host that isn't found. It may ask the network, so it is for a worker. The connection that is made right
// afterwards goes to the same addresses.
std::optional<HostDistance> FindDistance(const QString& host);

} // namespace Code
