#include "menu/loading/PlayerLoader.h"

#include "content/IAsyncAudioClipsCreateService.h"
#include "content/IAsyncSpriteCreateService.h"
#include "core/AppSettingsConfig.h"
#include "core/RegionService.h"
#include "economy/InGamePurchasesService.h"
#include "economy/SoftCurrencyService.h"
#include "save/ISaverService.h"
#include "server/IAccountService.h"
#include "ui/parts/IconsService.h"

namespace Code {

void PlayerLoader::Construct(const AppSettingsConfig& settings, RegionService& region, SoftCurrencyService& coffee,
    IAsyncSpriteCreateService& sprites, IAsyncAudioClipsCreateService& audioClips, IAccountService& account,
    ISaverService& saver, InGamePurchasesService& purchases, IconsService& icons)
{
    _settings = &settings;
    _region = &region;
    _coffee = &coffee;
    _sprites = &sprites;
    _audioClips = &audioClips;
    _account = &account;
    _saver = &saver;
    _purchases = &purchases;
    _icons = &icons;
}

Task<> PlayerLoader::Load()
{
    _region->Init();
    _coffee->Init();
    if (_settings->ContentDelivery != ContentDelivery::Bundles)
        co_await WhenAll(_sprites->ClearAllSpritesInStorage(), _audioClips->ClearAudioClipsInStorage());
    // A price list or an icon that can't be had is no reason to keep the menu closed; the saves are.
    co_await WhenAll(_account->UpdateAccount(), _saver->UpdateSaveData(), _saver->CheckAppVersion(),
        _saver->CheckAppMetricaDeviceId(), OrLogged(_purchases->FetchPurchases(), "InGamePurchasesService"),
        OrLogged(_icons->PreloadIcons(), "IconsService"));
}

} // namespace Code
