#include "menu/settings/DeviceGuest.h"

#include "characters/IOutfitContainerService.h"
#include "save/ISaverService.h"
#include "save/StoriesProgress.h"
#include "server/AuthUserPrefs.h"
#include "server/IAccountService.h"
#include "server/IAuthService.h"

namespace Code {

void DeviceGuest::Construct(AuthUserPrefs& device, const IAuthService& authService, const IAccountService& account,
    ISaverService& saves, IOutfitContainerService* outfits)
{
    _device = &device;
    _authService = &authService;
    _account = &account;
    _saves = &saves;
    _outfits = outfits;
}

QString DeviceGuest::Number()
{
    const bool hasRead = !_saves->GetUserStoriesProgressData().GetStoryIds().empty();
    if (hasRead || (_outfits && !_outfits->GetAllPurchasedOutfits().empty()))
        Note();
    return _device->GetGuest();
}

Task<> DeviceGuest::NoteBuyer()
{
    Note();
    return Finished();
}

void DeviceGuest::Note()
{
    if (_authService->GetAuthStatus() == AuthStatus::Guest)
        _device->NoteGuest(_account->GetUId());
}

bool DeviceGuest::AreOthersLeft() const
{
    return _device->HasLeftGuests();
}

} // namespace Code
