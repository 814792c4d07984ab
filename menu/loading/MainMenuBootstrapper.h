#pragma once

#include "menu/MainMenuScreen.h"
#include "menu/loading/PlayerLoader.h"
#include "platform/Container.h"
#include "story/model/CatalogueLoader.h"
#include "ui/loading/LoadingScreen.h"

namespace Code {

class BundlesLoader;
class IGameUpdateService;
class IPopupBuilderService;
class IRequestService;
class IScenes;
class OptionalSteps;
class SignalBus;
class WidgetQueueService;

// What one run of the game remembers from one load of the menu to the next.
struct MainMenuRun
{
    bool isLogExecuted = false; // the first load also tells what it is doing
    // What the menu showed when a story opened, and in which language. None on the way from the login.
    StoryCards Cards{};
    QString Locale{};
};

// Turns the freshly loaded scene into a working main menu, each time it is entered: shows the loading screen, fetches
// in a fixed order what the menu can't do without, opens it. All else is bound by its own feature
// (core/OptionalStep.h). After a story it opens at once, with what it showed before, and fetches all of that behind it.
class MainMenuBootstrapper : public IInitializable, public IDisposable
{
public:
    void Construct(Container& scene, SignalBus& signalBus, IGameUpdateService& gameUpdate,
        LoadingScreen::Factory& loadingScreens, ILocalizationManager& localization, PlayerLoader& player,
        CatalogueLoader& catalogue, OptionalSteps& optional, ICurrencyService& currency,
        MainMenuScreen::Factory& mainMenus, IPopupBuilderService& popups, IScenes& scenes, MainMenuRun& run,
        BundlesLoader* bundles, WidgetQueueService& greetings, IRequestService& requests);
    void Initialize() override;
    void Dispose() override;

private:
    Task<> Run();
    Task<> AsyncStart();
    Task<> OpenAgain(StoryCards known);
    MainMenuScreen& CreateMenu();
    void Open(MainMenuScreen& menu);
    void ShowLoadingScreen();
    Task<> LoadCatalogue();
    Task<> OpenMenu();
    Task<> OfferToTryAgain();

    std::stop_token _life;
    SignalBus* _signalBus = nullptr;
    IGameUpdateService* _gameUpdate = nullptr;
    LoadingScreen::Factory* _loadingScreens = nullptr;
    ILocalizationManager* _localization = nullptr;
    PlayerLoader* _player = nullptr;
    CatalogueLoader* _catalogue = nullptr;
    BundlesLoader* _bundles = nullptr; // where the content comes in such
    OptionalSteps* _optional = nullptr;
    ICurrencyService* _currency = nullptr;
    MainMenuScreen::Factory* _mainMenus = nullptr;
    IPopupBuilderService* _popups = nullptr;
    IScenes* _scenes = nullptr;
    MainMenuRun* _run = nullptr;
    WidgetQueueService* _greetings = nullptr;
    IRequestService* _requests = nullptr;

    Ref<LoadingScreen> _loadingScreen;
    Ref<MainMenuScreen> _menu; // once it stands
    ContextProgress _progress;
};

// A part of the work that fills [rangeMin, rangeMax] of the whole; onComplete hears of each report of its end.
ContextProgress CreateScaledProgress(
    ContextProgress baseProgress, float rangeMin, float rangeMax, std::function<void()> onComplete = {});

} // namespace Code
