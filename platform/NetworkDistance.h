#pragma once

#include <QString>

namespace Code {

// What is near trusts whoever asks from here: a router its household, a developer's server its machine.
enum class NetworkDistance
{
    ThisMachine,
    OwnNetwork,
    Anywhere,
};

// Of the nearest address that a host has. It may ask the network for them, so it is for a worker. The connection that
// is made right afterwards goes to the same ones.
NetworkDistance FindDistance(const QString& host);

} // namespace Code
