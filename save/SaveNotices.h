#pragma once

#include "save/StorySlot.h"
#include "ui/popups/PopupWindowSystem.h"

namespace Code {

class AuthUserPrefs;
class IAuthService;
class ILocalSaveLoad;
class ILocalizationManager;
class IPopupBuilderService;
class Interruptions;

// Tells the player what becomes of saves that can't be kept as usual: once, as it may happen again and again. And which
// of them rests.
class SaveNotices
{
public:
    void Construct(const IAuthService& auth, const AuthUserPrefs& userPrefs, const ILocalizationManager& localization,
        IPopupBuilderService* popups, Interruptions* interruptions, PopupWindowSystem::Factory* toasts)
    {
        _auth = &auth;
        _userPrefs = &userPrefs;
        _localization = &localization;
        _popups = popups;
        _interruptions = interruptions;
        _toasts = toasts;
    }
    // The server won't have them. Where the device has no room for them, either, TellFull says what is true.
    void TellRefused(const ILocalSaveLoad& device);
    // The device has no room for them, for settings, or for the key of a new guest.
    void TellFull();
    // The player has chosen a save that rests by now, and its story goes on in another one.
    void TellResting(StorySlot chosen, StorySlot active) const;

private:
    Task<> TellWhatIsLost();
    void Tell(const QString& what);

    const IAuthService* _auth = nullptr;
    const AuthUserPrefs* _userPrefs = nullptr;
    const ILocalizationManager* _localization = nullptr;
    IPopupBuilderService* _popups = nullptr;
    Interruptions* _interruptions = nullptr;
    PopupWindowSystem::Factory* _toasts = nullptr;
    bool _isRefusalTold = false;
    std::optional<QString> _toldOfFull; // the player
};

} // namespace Code
