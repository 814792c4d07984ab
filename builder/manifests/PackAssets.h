#pragma once

#include "builder/common/SharedFolder.h"
#include "platform/Json.h"

#include <chrono>
#include <map>

namespace Code {

// How long a publication waits for another copy of the tool: only one publishes at a time.
constexpr auto PublishPatience = std::chrono::minutes(10);

using Assets = std::map<QString, QByteArray>; // by address

// What the bundle that is made of `source`, a file or a folder, has under the given address.
Assets ReadAssets(const QString& source, const QString& address);
// Another machine may have packed the same assets into other bytes.
bool Holds(const QByteArray& bundle, const Assets& assets);
// Throws when the bundle is published already, with other assets.
void Pack(const Assets& assets, const SharedFolder& folder, const QString& target);

// A published list; empty when there is none.
template <class T>
T ReadList(const SharedFolder& folder, const QString& path)
{
    const auto json = folder.Read(path);
    return json.isNull() ? T() : Json::Read<T>(json).value_or(T());
}

} // namespace Code
