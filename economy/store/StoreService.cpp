/*
 * Hands out the one open store screen, making it on demand as a menu screen or as an overlay over
 * a story.
 */
#include "economy/store/StoreService.h"

#include "economy/IsInMenu.h"

namespace Code {

void StoreService::Construct(const AppSettingsConfig& settings, IScenes& scenes, StoreScreen::Factory& menuStores,
    StoreScreen::OverlayFactory& storyStores)
{
    _settings = &settings;
    _scenes = &scenes;
    _menuStores = &menuStores;
    _storyStores = &storyStores;
}

IStoreScreen* StoreService::TryGetStoreScreen(bool isFromGame)
{
    if (!IsEnableStore())
        return nullptr;
    // An open screen is returned as it is, even if isFromGame would now choose the other kind.
    if (!_screen) {
        const bool isInMenu = !isFromGame && IsInMenu(*_scenes);
        _screen = &(isInMenu ? _menuStores->Create(false) : _storyStores->Create(true));
        _closing = _screen->OnCloseEvent.Subscribe([this] { _screen = nullptr; });
    }
    return _screen.Get();
}

} // namespace Code
