#pragma once

#include "platform/Task.h"

namespace Code {

class IAccountService;
class IAsyncAudioClipsCreateService;
class IAsyncSpriteCreateService;
class ISaverService;
class RegionService;
class SoftCurrencyService;
struct AppSettingsConfig;

// The first half of the menu's start: who the player is, what they own, and an empty picture store.
class PlayerLoader
{
public:
    void Construct(const AppSettingsConfig& settings, RegionService& region, SoftCurrencyService& coffee,
        IAsyncSpriteCreateService& sprites, IAsyncAudioClipsCreateService& audioClips, IAccountService& account,
        ISaverService& saver);
    Task<> Load();
    // The same after a story. But the menu keeps its pictures, and the saves are read elsewhere.
    Task<> LoadAgain();

private:
    const AppSettingsConfig* _settings = nullptr;
    RegionService* _region = nullptr;
    SoftCurrencyService* _coffee = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
    IAsyncAudioClipsCreateService* _audioClips = nullptr;
    IAccountService* _account = nullptr;
    ISaverService* _saver = nullptr;
};

} // namespace Code
