#include "menu/loading/MainMenuBootstrapper.h"

#include "content/bundles/BundlesLoader.h"
#include "core/AppSignals.h"
#include "core/ILocalizationManager.h"
#include "menu/loading/OptionalSteps.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scenes.h"
#include "platform/SignalBus.h"
#include "platform/StopAfter.h"
#include "server/IGameUpdateService.h"
#include "server/IRequestService.h"
#include "ui/loading/ProgressStrategies.h"
#include "ui/popups/TryAgainPopup.h"
#include "ui/screens/WidgetQueueService.h"

namespace Code {

namespace {
constexpr Seconds LongestPause = 10s;
}

ContextProgress CreateScaledProgress(
    ContextProgress baseProgress, float rangeMin, float rangeMax, std::function<void()> onComplete)
{
    return [=](const ProgressContext& progress) {
        Report(baseProgress, std::min(rangeMax, rangeMin + (rangeMax - rangeMin) * progress.Value), progress.Info);
        if (onComplete && std::abs(progress.Value - 1) < 1e-6f)
            onComplete();
    };
}

void MainMenuBootstrapper::Construct(Container& scene, SignalBus& signalBus, IGameUpdateService& gameUpdate,
    LoadingScreen::Factory& loadingScreens, ILocalizationManager& localization, PlayerLoader& player,
    CatalogueLoader& catalogue, OptionalSteps& optional, ICurrencyService& currency, MainMenuScreen::Factory& mainMenus,
    IPopupBuilderService& popups, IScenes& scenes, MainMenuRun& run, BundlesLoader* bundles,
    WidgetQueueService& greetings, IRequestService& requests)
{
    _life = scene.Life();
    _signalBus = &signalBus;
    _gameUpdate = &gameUpdate;
    _loadingScreens = &loadingScreens;
    _localization = &localization;
    _player = &player;
    _catalogue = &catalogue;
    _optional = &optional;
    _currency = &currency;
    _mainMenus = &mainMenus;
    _popups = &popups;
    _scenes = &scenes;
    _run = &run;
    _bundles = bundles;
    _greetings = &greetings;
    _requests = &requests;
}

void MainMenuBootstrapper::Initialize()
{
    Forget(Run());
}

Task<> MainMenuBootstrapper::Run()
{
    if (_gameUpdate->IsNeedUpdate()) {
        ShowLoadingScreen(); // something has to lie beneath it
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
    auto& screen = _loadingScreens->Create(true);
    _loadingScreen = &screen;
    screen.OperationText().setVisible(!_run->isLogExecuted);
    if (_run->isLogExecuted)
        screen.SetProgressUpdateStrategy(std::make_unique<PercentageProgressStrategy>(screen.PercentText()));
    else
        screen.SetProgressUpdateStrategy(
            std::make_unique<OperationProgressStrategy>(screen.PercentText(), screen.OperationText()));
    screen.SetStatusStrategy(std::make_unique<RandomStatusProgressStrategy>(screen.StatusText(), *_localization));
    screen.MoveWithEach(_requests->AnsweredEvent);
    _progress = [screen = _loadingScreen](const ProgressContext& progress) {
        if (screen)
            screen->UpdateProgress(progress);
    };
}

// Also when the player was led elsewhere before the menu stood. A new scene covers everything within the same frame.
void MainMenuBootstrapper::Dispose()
{
    if (_loadingScreen)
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
    const auto player = _player->Load();
    const auto catalogue = LoadCatalogue();
    _optional->Begin(LoadingPlace::FirstScreen);
    _optional->Begin(LoadingPlace::Player);
    co_await player;
    co_await catalogue;
    const auto slots_ = _catalogue->LoadSlots(CreateScaledProgress(_progress, 0.65f, 0.7f));
    _optional->Begin(LoadingPlace::Stories); // the menu waits for the slots
    co_await slots_;

    _run->isLogExecuted = true;
    Report(_progress, 0.7f, "creating main menu");
    co_await NextFrame(_life); // the present one, if an answer has just come
    co_await NextFrame(_life);
    co_await OpenMenu();
}

Task<> MainMenuBootstrapper::LoadCatalogue()
{
    const auto stories = co_await _catalogue->FetchStories();
    Report(_progress, 0.1f, "loading chapters");
    if (_bundles)
        co_await _bundles->InitializeAssetBundles(CreateScaledProgress(_progress, 0.1f, 0.5f));
    co_await _catalogue->LoadStories(stories, CreateScaledProgress(_progress, 0.5f, 0.65f), _life);
}

// In another language it waits for its texts, too, but not for a server that is silent.
Task<> MainMenuBootstrapper::OpenAgain(StoryCards known)
{
    const bool isTranslated = _run->Locale == _localization->CurrentLocaleCode();
    if (!isTranslated)
        ShowLoadingScreen();
    const auto slots_ = _catalogue->RenewSlots();
    const auto player = _player->LoadAgain();
    if (_bundles)
        _bundles->ForgetSpareLists();
    for (const auto place : {LoadingPlace::FirstScreen, LoadingPlace::Player, LoadingPlace::Stories})
        _optional->Begin(place);
    auto& menu = CreateMenu();
    co_await menu.ShowAgain(std::move(known));
    if (!isTranslated)
        co_await WhenAll(menu.Translate(), _optional->WaitForFirstScreen(_life));
    co_await menu.Init({});
    if (_loadingScreen)
        _loadingScreen->Close();
    Open(menu);
    co_await OrLogged(player);
    co_await OrLogged(slots_);
    if (_menu)
        _menu->LookForNews();
}

MainMenuScreen& MainMenuBootstrapper::CreateMenu()
{
    auto& menu = _mainMenus->Create(MainMenuViewModel(*_currency, _catalogue->LoadedStories()));
    menu.setZ(-1); // beneath everything that is opened later
    return menu;
}

void MainMenuBootstrapper::Open(MainMenuScreen& menu)
{
    _menu = &menu;
    _optional->Begin(LoadingPlace::Menu);
    _signalBus->Fire(OpenMainMenuSignal());
}

// The cards are made while what stands beside them comes.
Task<> MainMenuBootstrapper::OpenMenu()
{
    const auto firstScreen = _optional->WaitForFirstScreen(_life);
    Ref<MainMenuScreen> menu = &CreateMenu();
    co_await NextFrame(_life); // that was enough work for one
    co_await menu->InitViewModels(CreateScaledProgress(_progress, 0.7f, 0.95f));
    co_await firstScreen;
    const auto closeLoadingScreen = [screen = _loadingScreen, progress = _progress] {
        if (!screen)
            return;
        Report(progress, 1, "finished");
        screen->Close();
    };
    co_await menu->Init(CreateScaledProgress(_progress, 0.95f, 1, closeLoadingScreen));
    Open(*menu);
}

Task<> MainMenuBootstrapper::OfferToTryAgain()
{
    co_await NextFrame(_life); // unless it failed because the player is on the way out
    co_await IsCancelled(AskToTryAgain(*_popups, StopAfter(LongestPause, _life))); // what was missing may have come
    ThrowIfStopped(_life);
    co_await _scenes->Load("Scenes/MainMenuScene");
}

} // namespace Code
