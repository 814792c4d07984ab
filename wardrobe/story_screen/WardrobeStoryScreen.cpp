/*
 * Runs the wardrobe screen from its invisible start to its closing. Start launches OnStartAsync,
 * which lets Open prepare data, room and widget behind the loading screen and then reveals the
 * result or reports the failure. There are two ways out: CallOff, at once, while loading, and
 * CloseWardrobeScreen, behind a cover. Both pass through _isLeaving, so only the first of them
 * takes effect. OnDestroy does the last cleaning up.
 */
#include "wardrobe/story_screen/WardrobeStoryScreen.h"

#include "characters/CharacterModel.h"
#include "characters/LookLists.h"
#include "content/IMainAudioSource.h"
#include "platform/Log.h"
#include "platform/Progress.h"
#include "platform/SettledWithin.h"
#include "platform/SignalBus.h"
#include "save/IChaptersEquippedItemsService.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/OpenStory.h"
#include "story/screen/StoryWidgetFactory.h"
#include "ui/loading/ProgressStrategies.h"
#include "ui/popups/IPopupBuilderService.h"
#include "wardrobe/panels/WardrobeController.h"
#include "wardrobe/story_screen/StoryWardrobeBackdrop.h"

namespace Code {

WardrobeStoryScreen& WardrobeStoryScreen::Factory::Create(WardrobeStoryScreenFactoryArgs args)
{
    UseTemplate(_scene, FindStoryTemplate(_scene, TemplateName<WardrobeStoryScreen>()));
    auto& screen = Make(std::move(args));
    _uiCanvasElement->Place(screen);
    return screen;
}

WardrobeStoryScreen::WardrobeStoryScreen() = default;
WardrobeStoryScreen::~WardrobeStoryScreen() = default;

void WardrobeStoryScreen::Construct(WardrobeStoryScreenFactoryArgs args, IGameplayService& gameplayService,
    const OpenStory& open, WardrobeController& wardrobeController, IChaptersEquippedItemsService& equippedItems,
    StoryWardrobeBackdrop& backdrop, IPopupBuilderService& popupBuilder, IMainAudioSource& mainAudioSource,
    LoadingScreen::Factory& loadingScreens, SignalBus& signalBus)
{
    // Heard only during loading: OnStartAsync ends the subscription once Open has settled, and
    // from then on the widget's exit event is the way out.
    _callingOff = signalBus.Subscribe<LoadingCalledOffSignal>([this](const auto&) { CallOff(); });
    _args = std::move(args);
    _gameplayService = &gameplayService;
    _open = &open;
    _wardrobeController = &wardrobeController;
    _equippedItems = &equippedItems;
    _backdrop = &backdrop;
    _popupBuilder = &popupBuilder;
    _mainAudioSource = &mainAudioSource;
    _loadingScreens = &loadingScreens;
}

void WardrobeStoryScreen::Awake()
{
    // Stays invisible until Open knows that somebody can be dressed.
    _canvasGroup->SetAlpha(0);
    _exits = _wardrobeWidget->ExitEvent.Subscribe([this] { CloseWardrobeScreen(); });
}

void WardrobeStoryScreen::Start()
{
    Forget(OnStartAsync());
}

// If nobody can be dressed here, the room is left again, and the player is told.
Task<> WardrobeStoryScreen::OnStartAsync()
{
    const auto opening = Open();
    Forget(opening);
    // Waits for the end of Open, good or bad; a failure is looked up below with IsFailed instead
    // of being thrown here.
    co_await Settled(opening);
    // Whoever set the flag also closes the screen, so nothing more is to be done here.
    if (_isLeaving)
        co_return;
    _callingOff.End();
    _gameplayService->HideLoadingScreen();
    if (!opening.IsFailed()) {
        _isSeen.Finish(true);
        co_return;
    }
    Forget(NewSimpleErrorOkPopup(
        *_popupBuilder, "Settings.Error.Exclamation", "Something.Went.Wrong", "GameUpdateWidget.Ok")
            .CreateAndShow());
    CloseWardrobeScreen();
}

Task<> WardrobeStoryScreen::Open()
{
    // Comes before Init, but the wait is limited, so the controller may also start before the
    // items are ready.
    co_await Patiently(_equippedItems->PrepareForChapter(_open->Slot(), _open->currentChapter));
    _wardrobeController->Init();
    _wardrobeWidget->Begin(*_actorBuilder, *_screenBlackout);
    _screenBlackout->SetVisibility(true);
    // The room is furnished while the wardrobe opens. Show limits only its wait for the layers, to
    // 3 seconds, and puts them up after that, so Patiently limits the whole.
    const auto furnishing = Patiently(_backdrop->Show(*_bg, _args.StoryModel));

    const auto character = FindById(ListOf(_open->CharactersModels), _args.CharacterId);
    const bool isOpen = co_await (_args.IsMainCharacter ? _wardrobeController->OpenWardrobe()
                                                        : _wardrobeController->OpenWardrobeForCharacter(character));
    // The exception makes Open fail, which OnStartAsync turns into the popup and the closing.
    if (!isOpen)
        throw std::runtime_error("nobody can be dressed here");
    // 0 stands for a kind that nobody asked for. With only EquipCostumeId set, to 12, just
    // Costumes with 12 remains; with nothing set, ForceSelect isn't called.
    std::map<WardrobeButtonType, int> wanted{
        {WardrobeButtonType::Costumes, _args.EquipCostumeId.value_or(0)},
        {WardrobeButtonType::Hairs, _args.EquipHairStyleId.value_or(0)},
        {WardrobeButtonType::Accessories, _args.EquipAccessoryId.value_or(0)},
        {WardrobeButtonType::Makeup, _args.EquipMakeupId.value_or(0)},
    };
    std::erase_if(wanted, [](const auto& one) { return one.second == 0; });
    if (!wanted.empty())
        _wardrobeController->ForceSelect(std::move(wanted));
    _canvasGroup->SetAlpha(1);
    co_await _wardrobeWidget->Show();
    // The loading screen is hidden when Open ends, so this keeps it up until the room is there or
    // the patience is over.
    co_await furnishing;
}

// Waits for the task only so long: what a silent server still owes then comes later, or never.
Task<> WardrobeStoryScreen::Patiently(Task<> task)
{
    Forget(task);
    return SettledWithin(10s, task, Life());
}

// The player has left the loading screen before the room was seen, so it closes at once.
void WardrobeStoryScreen::CallOff()
{
    // CloseWardrobeScreen tests the same flag, so an exit and a calling off can't both close the
    // screen.
    if (std::exchange(_isLeaving, true))
        return;
    _backdrop->Leave();
    _wardrobeController->CloseWardrobe();
    _gameplayService->HideLoadingScreen();
    _mainAudioSource->Play(); // the menu's
    Close();
}

void WardrobeStoryScreen::CloseWardrobeScreen()
{
    if (std::exchange(_isLeaving, true))
        return;
    // Done right away and not in the coroutine, so that no late layers or music turn up during its
    // delays.
    _backdrop->Leave();
    Forget(CloseWardrobeScreenAsync());
}

Task<> WardrobeStoryScreen::CloseWardrobeScreenAsync()
{
    auto& loading = _loadingScreens->Create(false);
    const Ref<LoadingScreen> cover(&loading);
    // Runs however the coroutine ends, also by an exception, so the cover doesn't stay behind. It
    // holds the Ref and not the screen, and tests it in case the cover has already gone.
    const auto uncover = qScopeGuard([cover] {
        if (cover)
            cover->Close();
    });
    loading.SetProgressUpdateStrategy(std::make_unique<PercentageProgressStrategy>(loading.PercentText()));
    co_await Delay(1s);
    _wardrobeController->CloseWardrobe();
    _canvasGroup->SetShown(false);
    loading.UpdateProgress({0.35f, {}});
    // The story's assets go only after the wardrobe is closed and hidden, since it may show them
    // until then.
    co_await OrLogged(_backdrop->Clear());
    loading.UpdateProgress({0.7f, {}});
    co_await Delay(1s);
    loading.UpdateProgress({1, {}});
    co_await Delay(0.5s);
    _mainAudioSource->Play(); // the menu's
    Close();
}

void WardrobeStoryScreen::OnDestroy()
{
    // Needed for a screen that is destroyed without either way out; after one of them it only
    // repeats the call.
    _backdrop->Leave();
    _gameplayService->ResetStory();
    // Neither CallOff nor a failed opening finishes _isSeen, so for them the answer comes here.
    _isSeen.Finish(false);
}

} // namespace Code
