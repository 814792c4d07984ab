#pragma once

#include "platform/Container.h"
#include "platform/FrameLoop.h"
#include "server/INetworkService.h"
#include "core/ServerAddresses.h"

namespace Code {

class NetworkService : public INetworkService, public IInitializable, public IDisposable
{
public:
    static bool IsAnyInterfaceUp();
    explicit NetworkService(std::function<bool()> isReachable = IsAnyInterfaceUp) : _isReachable(std::move(isReachable))
    {
    }
    void Construct(const ServerAddresses& addresses);
    void Initialize() override;
    void Dispose() override { _watch.End(); }
    bool IsOnlineMode() const override { return _isOnlineMode; }

private:
    void Look();

    const std::function<bool()> _isReachable;
    bool _isServerLocal = false;
    bool _isOnlineMode = true;
    Seconds _nextLook{};
    Subscription _watch;
};

} // namespace Code
