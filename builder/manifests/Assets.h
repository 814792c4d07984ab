#pragma once

#include <QString>

#include <map>

namespace Code {

using Assets = std::map<QString, QByteArray>; // by address

// What the bundle that is made of `source`, a file or a folder, has under the given address.
Assets ReadAssets(const QString& source, const QString& address);
// Another machine may have packed the same assets into other bytes.
bool Holds(const QByteArray& bundle, const Assets& assets);

} // namespace Code
