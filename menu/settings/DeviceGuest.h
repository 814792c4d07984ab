#pragma once

#include "platform/Task.h"

#include <QString>

namespace Code {

class AuthUserPrefs;
class IAccountService;
class IAuthService;
class IOutfitContainerService;
class ISaverService;

// The guest to whom this device is the only key. Whoever brings another profile here leaves them behind, and is told
// their number beforehand, unless they have nothing to lose.
class DeviceGuest
{
public:
    void Construct(AuthUserPrefs& device, const IAuthService& authService, const IAccountService& account,
        ISaverService& saves, IOutfitContainerService* outfits);

    // Empty when nobody would lose anything. Whoever logs in elsewhere comes by the settings, where it is asked for, so
    // it is known of a guest who isn't logged in now, too.
    QString Number();
    Task<> NoteBuyer();
    // Others were left behind, and can be brought back by their numbers.
    bool AreOthersLeft() const;

private:
    void Note();

    AuthUserPrefs* _device = nullptr;
    const IAuthService* _authService = nullptr;
    const IAccountService* _account = nullptr;
    ISaverService* _saves = nullptr;
    IOutfitContainerService* _outfits = nullptr;
};

} // namespace Code
