#include "core/ServerAddresses.h"

#include "platform/NetworkDistance.h"

#include <QUrl>

#include <algorithm>

namespace Code {

std::vector<QString> ServerAddresses::Backend() const
{
    std::vector<QString> addresses{Main, Proxy, Mirror1, Mirror2};
    std::erase(addresses, QString());
    return addresses;
}

bool ServerAddresses::IsThisMachine() const
{
    return std::ranges::all_of(
        Backend(), [](const QString& address) { return Code::IsThisMachine(QUrl(address).host()); });
}

} // namespace Code
