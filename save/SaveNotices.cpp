#include "save/SaveNotices.h"

#include "core/ILocalizationManager.h"
#include "save/SaveLoad.h"
#include "server/AuthUserPrefs.h"
#include "server/IAuthService.h"
#include "ui/popups/Interruptions.h"

#include <utility>

namespace Code {

void SaveNotices::TellRefused(const ILocalSaveLoad& device)
{
    if (_isRefusalTold)
        return;
    Preferences::FinishWriting(); // only then it is known
    _isRefusalTold = !device.HasLost();
    if (_isRefusalTold)
        Tell("SaveRefused");
}

void SaveNotices::TellFull()
{
    const auto player = _userPrefs->GetUserIdFromPrefs();
    if (std::exchange(_toldOfFull, player) != player)
        Forget(TellWhatIsLost());
}

// A full device doesn't remember who plays, either: a guest then never finds their profile again, and others have to
// log in once more.
Task<> SaveNotices::TellWhatIsLost()
{
    const bool isGuest = _auth->GetAuthStatus() == AuthStatus::Guest;
    if (isGuest && !co_await _userPrefs->IsDeviceIdKept())
        Tell("DeviceFull.Guest");
    else
        Tell(co_await _userPrefs->IsLoginKept() ? "DeviceFull" : "DeviceFull.Login");
}

void SaveNotices::TellResting(StorySlot chosen, StorySlot active) const
{
    const auto text = _localization->GetLocalizedValueWithoutAsync("RestingSlotWidget.Notice")
                          .replace("{0}", QString::number(chosen.Index))
                          .replace("{1}", QString::number(active.Index));
    if (_toasts)
        _toasts->Create(text).Show(true);
}

void SaveNotices::Tell(const QString& what)
{
    if (_popups)
        Forget(_interruptions->CreateAndShow(
            NewSimpleErrorOkPopup(*_popups, what + ".Header", what + ".Description", "GameUpdateWidget.Ok", what)));
}

} // namespace Code
