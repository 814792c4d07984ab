#pragma once

#include "platform/Container.h"
#include "platform/Event.h"
#include "platform/Task.h"

#include <QString>

namespace Code {

class AuthUserPrefs;
class IAccountService;
class IAuthService;
class IOutfitContainerService;
class ISaverService;
class SignalBus;

// The guest to whom this device is the only key. Whoever brings another profile here leaves them behind, and is told
// their number beforehand, unless they have nothing to lose. By then somebody else may have logged in, so it is noted
// as soon as the guest has begun a story or bought something.
class DeviceGuest : public IInitializable
{
public:
    void Construct(AuthUserPrefs& device, const IAuthService& authService, const IAccountService& account,
        ISaverService& saves, IOutfitContainerService* outfits, SignalBus& signalBus);
    void Initialize() override;

    QString Number(); // empty when nobody would lose anything
    Task<> NoteBuyer();
    // Others were left behind, and can be brought back by their numbers.
    bool AreOthersLeft() const;

private:
    void Look();
    void Note();

    AuthUserPrefs* _device = nullptr;
    const IAuthService* _authService = nullptr;
    const IAccountService* _account = nullptr;
    ISaverService* _saves = nullptr;
    IOutfitContainerService* _outfits = nullptr;
    SignalBus* _signalBus = nullptr;
    Subscriptions _subscriptions;
};

} // namespace Code
