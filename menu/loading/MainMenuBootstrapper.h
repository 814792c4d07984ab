#pragma once

#include "menu/MainMenuScreen.h"
#include "platform/Container.h"

namespace Code {

class IGameUpdateService;
class ILoadImageFromWeb;
class IPopupBuilderService;
class IScenes;
class MenuLoader;
class MenuLoadingScreen;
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

// Turns the freshly loaded scene into a working main menu, each time it is entered: has all that it needs loaded behind
// the loading screen, then opens it. After a story it opens at once, with what it showed before, and has that loaded
// behind it.
class MainMenuBootstrapper : public IInitializable, public IDisposable
{
public:
    void Construct(Container& scene, SignalBus& signalBus, IGameUpdateService& gameUpdate,
        MenuLoadingScreen& loadingScreen, MenuLoader& loader, ILocalizationManager& localization,
        ICurrencyService& currency, MainMenuScreen::Factory& mainMenus, IPopupBuilderService& popups, IScenes& scenes,
        MainMenuRun& run, WidgetQueueService& greetings, ILoadImageFromWeb& files);
    void Initialize() override;
    void Dispose() override;

private:
    Task<> Run();
    Task<> AsyncStart();
    Task<> OpenAgain(StoryCards known);
    MainMenuScreen& CreateMenu();
    void Open(MainMenuScreen& menu);
    void ShowLoadingScreen();
    Task<> OpenMenu();
    Task<> OfferToTryAgain();

    std::stop_token _life;
    SignalBus* _signalBus = nullptr;
    IGameUpdateService* _gameUpdate = nullptr;
    MenuLoadingScreen* _loadingScreen = nullptr;
    MenuLoader* _loader = nullptr;
    ILocalizationManager* _localization = nullptr;
    ICurrencyService* _currency = nullptr;
    MainMenuScreen::Factory* _mainMenus = nullptr;
    IPopupBuilderService* _popups = nullptr;
    IScenes* _scenes = nullptr;
    MainMenuRun* _run = nullptr;
    WidgetQueueService* _greetings = nullptr;
    ILoadImageFromWeb* _files = nullptr;

    Ref<MainMenuScreen> _menu; // once it is open
};

} // namespace Code
