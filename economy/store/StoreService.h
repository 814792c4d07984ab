/*
 * Keeps at most one store screen at a time and the factories for its two kinds.
 */
#pragma once

#include "economy/store/StoreScreen.h"

namespace Code {

class IScenes;

class StoreService : public IStoreService
{
public:
    void Construct(const AppSettingsConfig& settings, IScenes& scenes, StoreScreen::Factory& menuStores,
        StoreScreen::OverlayFactory& storyStores);

    bool IsEnableStore() const override { return _settings->EnableStoreForAndroid; }
    // Null when the store is disabled, so callers must check the result.
    IStoreScreen* TryGetStoreScreen(bool isFromGame) override;

private:
    const AppSettingsConfig* _settings = nullptr;
    IScenes* _scenes = nullptr;
    StoreScreen::Factory* _menuStores = nullptr;
    StoreScreen::OverlayFactory* _storyStores = nullptr;
    Ref<StoreScreen> _screen;
    // Replaced with each new screen; its handler empties _screen on closing, so the next request
    // makes a fresh one.
    Subscription _closing;
};

} // namespace Code
