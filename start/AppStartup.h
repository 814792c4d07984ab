/*
 * Declares the start of the game as an IInitializable: Construct is given all it needs, and
 * Initialize sets the private tasks going, Run calling TryStart and TryStart calling Start.
 */
#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Container.h"
#include "platform/Task.h"
#include "start/EntryScreen.h"

namespace Code {

class IConnect;
class IGameUpdateService;
class ILocalizationManager;
class ILocalizationSenderServer;
class ILocalStoryProgressService;
class IPopupBuilderService;
class IScenes;
class LanguageProvider;

// From the launch to the login screen: the whole life of the entry scene.
class AppStartup : public IInitializable
{
public:
    // The interface text that Start asks for once the localization is ready.
    static constexpr const char* PreparationKey = "Loading.Preparation";

    void Construct(const AppSettingsConfig& appSettingsConfig, ILocalizationManager& localizationManager,
        LanguageProvider& languageProvider, ILocalizationSenderServer& localizationSenderServer,
        IGameUpdateService& gameUpdateService, ILocalStoryProgressService* localProgressService, IConnect& connect,
        IPopupBuilderService& popups, IScenes& scenes, EntryScreen::Factory& screens);
    // Doesn't wait for Run to end. Construct has to come first, as the pointers below are null
    // until then.
    void Initialize() override;

private:
    Task<> Run();
    // False for a failure that can be tried again; a cancellation is thrown on.
    Task<bool> TryStart();
    Task<> Start();

    // Borrowed, not owned: what is given to Construct has to outlive the start.
    const AppSettingsConfig* _appSettingsConfig = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    LanguageProvider* _languageProvider = nullptr;
    ILocalizationSenderServer* _localizationSenderServer = nullptr;
    IGameUpdateService* _gameUpdateService = nullptr;
    // The one that may stay null; Start checks it.
    ILocalStoryProgressService* _localProgressService = nullptr;
    IConnect* _connect = nullptr;
    IPopupBuilderService* _popups = nullptr;
    IScenes* _scenes = nullptr;
    EntryScreen::Factory* _screens = nullptr;
};

} // namespace Code
