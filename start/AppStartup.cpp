/*
 * Starts the game and goes on to the login scene. Initialize makes the screen and sets Run going;
 * Run repeats TryStart, which turns a failure of Start into false, and asks the player between
 * attempts.
 */
#include "start/AppStartup.h"

#include "core/ILocalizationManager.h"
#include "platform/Log.h"
#include "platform/Scenes.h"
#include "save/ILocalStoryProgressService.h"
#include "server/IConnect.h"
#include "server/IGameUpdateService.h"
#include "ui/popups/TryAgainPopup.h"

namespace Code {

void AppStartup::Construct(const AppSettingsConfig& appSettingsConfig, ILocalizationManager& localizationManager,
    LanguageProvider& languageProvider, ILocalizationSenderServer& localizationSenderServer,
    IGameUpdateService& gameUpdateService, ILocalStoryProgressService* localProgressService, IConnect& connect,
    IPopupBuilderService& popups, IScenes& scenes, EntryScreen::Factory& screens)
{
    _appSettingsConfig = &appSettingsConfig;
    _localizationManager = &localizationManager;
    _languageProvider = &languageProvider;
    _localizationSenderServer = &localizationSenderServer;
    _gameUpdateService = &gameUpdateService;
    // May be null, so it comes as a pointer where the others are references.
    _localProgressService = localProgressService;
    _connect = &connect;
    _popups = &popups;
    _scenes = &scenes;
    _screens = &screens;
}

void AppStartup::Initialize()
{
    Log::SetFilter(_appSettingsConfig->EnableLogMessages ? LogLevel::Info : LogLevel::Error);
    _screens->Create();
    Forget(Run());
}

Task<> AppStartup::Run()
{
    // Each attempt runs Start from the beginning, so both Initialize calls it waits for have to
    // bear being repeated, even one that had succeeded.
    while (!co_await TryStart())
        co_await AskToTryAgain(*_popups);
    co_await _scenes->Load("Scenes/LoginScene");
}

Task<bool> AppStartup::TryStart()
{
    try {
        co_await Start();
        co_return true;
    } catch (const Cancelled&) {
        // A cancelled start is no failure: turned into false, it would bring up the question to
        // try again.
        throw;
    } catch (const std::exception& error) {
        Log::Error(error.what());
        co_return false;
    }
}

Task<> AppStartup::Start()
{
    const bool isBundled = _appSettingsConfig->ContentDelivery == ContentDelivery::Bundles;
    // Both have to be done before the login scene; the forgotten tasks below are not waited for
    // and may still run when it loads.
    co_await WhenAll(_connect->Initialize(_appSettingsConfig->UrlType, isBundled),
        _localizationManager->Initialize(*_languageProvider, *_localizationSenderServer));
    Forget(_gameUpdateService->Initialize());
    Forget(_localizationManager->GetLocalizedInterfaceValue(PreparationKey));
    if (_localProgressService)
        _localProgressService->LoadLocalProgress();
}

} // namespace Code
