#pragma once

class QTcpSocket;

namespace Code {

// Every user of this machine can reach what listens on it.

// False on systems that don't tell whose program asks.
bool CanTellUsers();
// Whether a visitor from this machine is a program of the user who runs this one.
bool IsOfSameUser(const QTcpSocket& visitor);

} // namespace Code
