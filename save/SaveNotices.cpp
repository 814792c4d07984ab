#include "save/SaveNotices.h"

#include "server/AuthUserPrefs.h"
#include "server/IAuthService.h"
#include "ui/popups/Interruptions.h"

#include <utility>

namespace Code {

void SaveNotices::TellRefused()
{
    if (!std::exchange(_isRefusalTold, true))
        Tell("SaveRefused");
}

void SaveNotices::TellFull()
{
    const auto player = _userPrefs->GetUserIdFromPrefs();
    if (std::exchange(_toldOfFull, player) != player)
        Forget(TellWhatIsLost());
}

// What the server has counts only for those who find their profile again.
Task<> SaveNotices::TellWhatIsLost()
{
    const bool isGuestLost = _auth->GetAuthStatus() == AuthStatus::Guest && !co_await _userPrefs->IsDeviceIdKept();
    Tell(isGuestLost ? "DeviceFull.Guest" : "DeviceFull");
}

void SaveNotices::Tell(const QString& what)
{
    if (_popups)
        Forget(_interruptions->CreateAndShow(
            NewSimpleErrorOkPopup(*_popups, what + ".Header", what + ".Description", "GameUpdateWidget.Ok", what)));
}

} // namespace Code
