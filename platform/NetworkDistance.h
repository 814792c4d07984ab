#pragma once

#include <QString>

#include <optional>

namespace Code {

// What is near trusts whoever asks from here: a router its household, a developer's server its machine.
enum class NetworkDistance
{
    ThisMachine,
    OwnNetwork,
    Anywhere,
};

// Of all addresses that a host has: many have one in the own network and one for everybody.
struct HostDistance
{
    NetworkDistance nearest = NetworkDistance::Anywhere, farthest = NetworkDistance::Anywhere;
};

// Nothing for a host that isn't found. It may ask the network, so it is for a worker. The connection that is made right
// afterwards goes to the same addresses.
std::optional<HostDistance> FindDistance(const QString& host);

} // namespace Code
