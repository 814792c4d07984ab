/*
 * Brings the player's account up to date and, where content comes as single files, clears stored
 * pictures and sounds. Load also updates the saves and treats an empty account id as a failure,
 * which makes the menu offer another try; LoadAgain makes no such check.
 */
#include "menu/loading/PlayerLoader.h"

#include "content/IAsyncAudioClipsCreateService.h"
#include "content/IAsyncSpriteCreateService.h"
#include "core/AppSettingsConfig.h"
#include "core/RegionService.h"
#include "economy/SoftCurrencyService.h"
#include "save/ISaverService.h"
#include "server/IAccountService.h"

namespace Code {

void PlayerLoader::Construct(const AppSettingsConfig& settings, RegionService& region, SoftCurrencyService& coffee,
    IAsyncSpriteCreateService& sprites, IAsyncAudioClipsCreateService& audioClips, IAccountService& account,
    ISaverService& saver)
{
    _settings = &settings;
    _region = &region;
    _coffee = &coffee;
    _sprites = &sprites;
    _audioClips = &audioClips;
    _account = &account;
    _saver = &saver;
}

Task<> PlayerLoader::Load()
{
    _region->Init();
    _coffee->Init();
    // Begun before the clearing and awaited after it, so that the two overlap.
    const auto player = WhenAll(_account->UpdateOldAccount(), _saver->UpdateSaveData());
    if (_settings->ContentDelivery != ContentDelivery::Bundles)
        co_await WhenAll(_sprites->ClearAllSpritesInStorage(), _audioClips->ClearAudioClipsInStorage());
    co_await player;
    if (_account->accountIdProperty().Value().isEmpty())
        throw std::runtime_error("the server doesn't tell what the player has");
}

Task<> PlayerLoader::LoadAgain()
{
    using enum AssetsGroups;
    if (_settings->ContentDelivery != ContentDelivery::Bundles)
        co_await WhenAll(
            _sprites->ClearStorageExcept({MainMenu, Seasons, Stats, Outfits}), _audioClips->ClearAudioClipsInStorage());
    // Asked for only once the clearing is done, unlike in Load.
    co_await _account->UpdateOldAccount();
}

} // namespace Code
