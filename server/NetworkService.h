#pragma once

#include "core/ServerAddresses.h"
#include "platform/AppLife.h"
#include "platform/Container.h"
#include "platform/FrameLoop.h"
#include "server/INetworkService.h"

#include <QHostAddress>

namespace Code {

class NetworkService : public INetworkService, public IInitializable, public IDisposable
{
public:
    // Those under which the network knows the device; none without a network.
    static QStringList OwnAddresses();
    // False for networks that only containers and virtual machines of this device are in, and for addresses that the
    // device has given itself because nobody else did.
    static bool LeadsOutside(const QString& network, const QHostAddress& address);
    explicit NetworkService(std::function<QStringList()> ownAddresses = OwnAddresses)
        : _ownAddresses(std::move(ownAddresses))
    {
    }
    void Construct(const ServerAddresses& addresses, AppLife& life);
    void Initialize() override;
    void Dispose() override { _watch.EndAll(); }
    bool IsOnlineMode() const override { return _isOnlineMode; }

private:
    void Look();

    const std::function<QStringList()> _ownAddresses;
    AppLife* _life = nullptr;
    bool _isServerLocal = false;
    bool _isOnlineMode = true;
    QStringList _addresses;
    Seconds _nextLook{};
    Subscriptions _watch;
};

} // namespace Code
