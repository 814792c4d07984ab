#include "core/ServerAddresses.h"

#include <QHostAddress>
#include <QUrl>

#include <algorithm>

namespace Code {

bool ServerAddresses::IsThisMachine() const
{
    return std::ranges::all_of(Backend(), [](const QString& address) {
        const auto host = QUrl(address).host();
        return host == "localhost" || QHostAddress(host).isLoopback();
    });
}

} // namespace Code
