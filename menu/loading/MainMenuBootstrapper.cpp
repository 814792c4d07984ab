#include "menu/loading/MainMenuBootstrapper.h"

#include "content/ILoadImageFromWeb.h"
#include "core/AppSignals.h"
#include "core/ILocalizationManager.h"
#include "menu/loading/MenuLoader.h"
#include "menu/loading/MenuLoadingScreen.h"
#include "platform/DeviceRoom.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scenes.h"
#include "platform/SignalBus.h"
#include "platform/StopAfter.h"
#include "server/IGameUpdateService.h"
#include "ui/popups/TryAgainPopup.h"
#include "ui/screens/WidgetQueueService.h"

namespace Code {

namespace {
constexpr Seconds LongestPause = 10s;
}

void MainMenuBootstrapper::Construct(Container& scene, SignalBus& signalBus, IGameUpdateService& gameUpdate,
    MenuLoadingScreen& loadingScreen, MenuLoader& loader, ILocalizationManager& localization,
    ICurrencyService& currency, MainMenuScreen::Factory& mainMenus, IPopupBuilderService& popups, IScenes& scenes,
    MainMenuRun& run, WidgetQueueService& greetings, ILoadImageFromWeb& files)
{
    _life = scene.Life();
    _signalBus = &signalBus;
    _gameUpdate = &gameUpdate;
    _loadingScreen = &loadingScreen;
    _loader = &loader;
    _localization = &localization;
    _currency = &currency;
    _mainMenus = &mainMenus;
    _popups = &popups;
    _scenes = &scenes;
    _run = &run;
    _greetings = &greetings;
    _files = &files;
}

void MainMenuBootstrapper::Initialize()
{
    DeviceRoom::Shared().OpenMenu();
    if (!_files->HasRoom()) // the story that was left doesn't fit
        _files->BringNoMore();
    Forget(Run());
}

Task<> MainMenuBootstrapper::Run()
{
    if (_gameUpdate->IsNeedUpdate()) {
        ShowLoadingScreen(); // something has to lie beneath the popup
        co_return co_await _gameUpdate->CreatePopup();
    }
    try {
        co_await AsyncStart();
        co_return;
    } catch (const std::exception& error) {
        ThrowIfStopped(_life);
        LogFailure("MainMenuBootstrapper", error);
    }
    co_await OfferToTryAgain();
}

void MainMenuBootstrapper::ShowLoadingScreen()
{
    _loadingScreen->Show(!_run->isLogExecuted);
}

// The loading screen also closes when the player was led elsewhere before the menu was there. A new scene covers
// everything within the same frame.
void MainMenuBootstrapper::Dispose()
{
    _loadingScreen->Close();
    if (_menu) {
        _run->Cards = _menu->Cards();
        _run->Locale = _localization->CurrentLocaleCode();
    }
    _greetings->Leave();
}

Task<> MainMenuBootstrapper::AsyncStart()
{
    if (const auto known = std::exchange(_run->Cards, {}); !known.empty())
        co_return co_await OpenAgain(known);
    ShowLoadingScreen();
    co_await _loader->Load(_loadingScreen->Progress(), _life);

    _run->isLogExecuted = true;
    Report(_loadingScreen->Progress(), 0.7f, "creating main menu");
    co_await NextFrame(_life); // only ends the present frame, if an answer has just come
    co_await NextFrame(_life);
    co_await OpenMenu();
}

// Opens the menu again after a story. If the language has changed, this waits for the texts, too, but not for a server
// that is silent.
Task<> MainMenuBootstrapper::OpenAgain(StoryCards known)
{
    const bool isTranslated = _run->Locale == _localization->CurrentLocaleCode();
    if (!isTranslated)
        ShowLoadingScreen();
    const auto loading = _loader->LoadAgain();
    auto& menu = CreateMenu();
    co_await menu.ShowAgain(std::move(known));
    if (!isTranslated)
        co_await WhenAll(menu.Translate(), _loader->WaitForFirstScreen(_life));
    co_await menu.Init({});
    _loadingScreen->Close();
    Open(menu);
    co_await loading;
    if (_menu)
        _menu->LookForNews();
}

MainMenuScreen& MainMenuBootstrapper::CreateMenu()
{
    auto& menu = _mainMenus->Create(MainMenuViewModel(*_currency, _loader->LoadedStories()));
    menu.setZ(-1); // beneath everything that is opened later
    return menu;
}

void MainMenuBootstrapper::Open(MainMenuScreen& menu)
{
    _menu = &menu;
    _loader->LoadSpare();
    _signalBus->Fire(OpenMainMenuSignal());
}

// The cards are made while the rest of the first screen is being loaded.
Task<> MainMenuBootstrapper::OpenMenu()
{
    const auto progress = _loadingScreen->Progress();
    const auto firstScreen = _loader->WaitForFirstScreen(_life);
    Ref<MainMenuScreen> menu = &CreateMenu();
    co_await NextFrame(_life); // making the menu was enough work for one frame
    co_await menu->InitViewModels(CreateScaledProgress(progress, 0.7f, 0.95f));
    co_await firstScreen;
    const auto closeLoadingScreen = [=, screen = _loadingScreen] {
        Report(progress, 1, "finished");
        screen->Close();
    };
    co_await menu->Init(CreateScaledProgress(progress, 0.95f, 1, closeLoadingScreen));
    Open(*menu);
}

Task<> MainMenuBootstrapper::OfferToTryAgain()
{
    co_await NextFrame(_life); // ends this if the loading has only failed because the player is on the way out
    // After a while it is tried again without an answer: what was missing may have come.
    co_await IsCancelled(AskToTryAgain(*_popups, StopAfter(LongestPause, _life)));
    ThrowIfStopped(_life);
    co_await _scenes->Load("Scenes/MainMenuScene");
}

} // namespace Code
