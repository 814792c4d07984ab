#include "menu/loading/MainMenuBootstrapper.h"

#include "core/AppSignals.h"
#include "core/ILocalizationManager.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scenes.h"
#include "platform/SignalBus.h"
#include "server/IGameUpdateService.h"
#include "server/PushNotification.h"
#include "ui/loading/ProgressStrategies.h"
#include "ui/popups/TryAgainPopup.h"

namespace Code {

namespace {

// What later features load, where they will stand in the sequence. A step leaves this table when its service comes.
struct LaterStep
{
    float value;
    const char* info;
};
constexpr LaterStep GoldRush{0.58f, "checking rush status"};
constexpr LaterStep Outfits{0.7f, "loading outfit models"};     // and the daily bonus
constexpr LaterStep Promotions{0.8f, "initializing promotion"}; // and posters, purchases, prices, the fortune wheel

} // namespace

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
    CatalogueLoader& catalogue, PushNotification& pushNotification, ICurrencyService& currency,
    MainMenuScreen::Factory& mainMenus, IPopupBuilderService& popups, IScenes& scenes, MainMenuRun& run)
{
    _life = scene.Life();
    _signalBus = &signalBus;
    _gameUpdate = &gameUpdate;
    _loadingScreens = &loadingScreens;
    _localization = &localization;
    _player = &player;
    _catalogue = &catalogue;
    _pushNotification = &pushNotification;
    _currency = &currency;
    _mainMenus = &mainMenus;
    _popups = &popups;
    _scenes = &scenes;
    _run = &run;
}

void MainMenuBootstrapper::Initialize()
{
    Forget(Run(), "MainMenuBootstrapper");
}

Task<> MainMenuBootstrapper::Run()
{
    if (_gameUpdate->IsNeedUpdate())
        co_return;
    try {
        co_await AsyncStart();
        co_return;
    } catch (const std::exception& error) {
        ThrowIfStopped(_life);
        Log::Error(QString("[MainMenuBootstrapper] ") + error.what());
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
    _progress = [screen = _loadingScreen](const ProgressContext& progress) {
        if (screen)
            screen->UpdateProgress(progress);
    };
}

// Lets the loading screen show what comes next.
Task<> MainMenuBootstrapper::Announce(float value, QString info)
{
    Report(_progress, value, info);
    co_await NextFrame(_life);
}

Task<> MainMenuBootstrapper::AsyncStart()
{
    ShowLoadingScreen();
    co_await Within(_player->Load(), _life);
    const auto stories = co_await Within(_catalogue->FetchStories(), _life);
    Report(_progress, 0.1f, {});

    const auto pushToken = _pushNotification->SendTokenAsync();
    const auto models = _catalogue->LoadStories(stories, CreateScaledProgress(_progress, 0.5f, 0.57f), _life);
    co_await Within(WhenAll(std::vector{pushToken, models}), _life);
    Report(_progress, GoldRush.value, GoldRush.info);

    co_await Announce(0.59f, "loading chapters");
    co_await Within(_catalogue->LoadChapters(CreateScaledProgress(_progress, 0.6f, 0.65f)), _life);
    co_await Within(_catalogue->LoadSlots(CreateScaledProgress(_progress, 0.65f, 0.7f)), _life);
    co_await Announce(Outfits.value, Outfits.info);
    Report(_progress, Promotions.value, Promotions.info);

    _run->isLogExecuted = true;
    co_await Announce(0.88f, "creating main menu");
    co_await Announce(0.9f, "creating main menu");
    co_await OpenMenu();
}

Task<> MainMenuBootstrapper::OpenMenu()
{
    Ref<MainMenuScreen> menu = &_mainMenus->Create(MainMenuViewModel(*_currency, _catalogue->LoadedStories()));
    menu->setZ(-1); // beneath everything that is opened later
    co_await Within(menu->InitViewModels(CreateScaledProgress(_progress, 0.9f, 0.95f)), _life);
    const auto closeLoadingScreen = [screen = _loadingScreen, progress = _progress] {
        if (!screen)
            return;
        Report(progress, 1, "finished");
        screen->Close();
    };
    co_await Within(menu->Init(CreateScaledProgress(_progress, 0.95f, 1, closeLoadingScreen)), _life);
    _signalBus->Fire(OpenMainMenuSignal());
}

Task<> MainMenuBootstrapper::OfferToTryAgain()
{
    co_await AskToTryAgain(*_popups, _life);
    const auto screen = _loadingScreen;
    co_await _scenes->Load("Scenes/MainMenuScene");
    if (screen)
        screen->Close(); // the next one covers everything already
}

} // namespace Code
