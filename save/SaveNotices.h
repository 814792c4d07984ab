#pragma once

#include "platform/Task.h"

#include <QString>

namespace Code {

class AuthUserPrefs;
class IAuthService;
class IPopupBuilderService;
class Interruptions;

// Tells the player what becomes of saves that can't be kept as usual: once, as it may happen again and again.
class SaveNotices
{
public:
    void Construct(const IAuthService& auth, const AuthUserPrefs& userPrefs, IPopupBuilderService* popups,
        Interruptions* interruptions)
    {
        _auth = &auth;
        _userPrefs = &userPrefs;
        _popups = popups;
        _interruptions = interruptions;
    }
    // The server won't have them.
    void TellRefused();
    // The device has no room for them, nor for the key of a new guest.
    void TellFull();

private:
    Task<> TellWhatIsLost();
    void Tell(const QString& what);

    const IAuthService* _auth = nullptr;
    const AuthUserPrefs* _userPrefs = nullptr;
    IPopupBuilderService* _popups = nullptr;
    Interruptions* _interruptions = nullptr;
    bool _isRefusalTold = false;
    std::optional<QString> _toldOfFull; // the player
};

} // namespace Code
