#include "story/screen/StoryLoop.h"

#include "content/IMainAudioSource.h"
#include "core/AppActivityController.h"
#include "platform/Log.h"
#include "platform/Scenes.h"
#include "save/IChaptersEquippedItemsService.h"
#include "save/ISlotsService.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/NavigationSlidesService.h"
#include "story/screen/ChapterEnding.h"
#include "story/screen/SlideDisplay.h"
#include "story/screen/SlideTexts.h"
#include "story/screen/StoryScreenViewModelBinding.h"
#include "ui/popups/IPopupBuilderService.h"
#include "ui/popups/TryAgainPopup.h"

#include <QScopedValueRollback>

namespace Code {

void StoryLoop::Construct(IGameplayService& gameplay, ISlotsService& slotsService, ChapterSteps& steps,
    NavigationSlidesService& navigation, ChapterProgressTracker& progress, SlideDisplay& display, SlideTexts& texts,
    IChaptersEquippedItemsService& equippedItems, IMainAudioSource& mainAudioSource, ChapterEnding& ending,
    IPopupBuilderService& popups, IScenes& scenes, AppActivityController& appActivity,
    PopupWindowSystem::Factory& notices)
{
    _gameplay = &gameplay;
    _slotsService = &slotsService;
    _steps = &steps;
    _navigation = &navigation;
    _progress = &progress;
    _display = &display;
    _texts = &texts;
    _equippedItems = &equippedItems;
    _mainAudioSource = &mainAudioSource;
    _ending = &ending;
    _popups = &popups;
    _scenes = &scenes;
    _appActivity = &appActivity;
    _notices = &notices;
}

void StoryLoop::Begin(StoryScreenViewModelBinding& screen)
{
    _screen = &screen;
    _display->Begin(screen);
    _subscriptions +=
        _appActivity->PauseEvent.Subscribe([this](bool isHidden) { _hiddenWindow = isHidden ? Hold() : StoryHold(); });
    _subscriptions +=
        _steps->StatChanged.Subscribe([this](const QString& text, const QString&) { BuildPlatePopup(text); });
    _subscriptions += _steps->Saved.Subscribe([this](ChapterSaveResult result) {
        if (result == ChapterSaveResult::ReadOnElsewhere)
            Forget(ExplainAndLeave("StoryScreen.ReadOnElsewhere"), "StoryLoop");
    });
    Forget(Start(), "StoryLoop");
}

Task<> StoryLoop::Start()
{
    for (const auto& slide : *_gameplay->slides())
        if (slide)
            _slides.try_emplace(slide->id, slide);
    _steps->Begin();
    _progress->Initialize(_slides);
    _mainAudioSource->Stop();
    const int storyId = _gameplay->currentStoryId();
    co_await OrLogged(_equippedItems->PrepareForChapter(storyId, _gameplay->currentChapter()), "StoryLoop");
    const int saved = _slotsService->GetLastSavedSlide(storyId, _gameplay->currentChapterId());
    co_await ShowSlide(saved > 0 || _slides.empty() ? saved : _slides.begin()->first);
}

Task<> StoryLoop::ShowSlide(int slideId)
{
    const auto found = _slides.find(slideId);
    if (found == _slides.end()) {
        Log::Error(QString("[StoryLoop] There is no slide %1").arg(slideId));
        co_return co_await ExplainAndLeave("StoryScreen.PlaceGone");
    }
    const auto slide = found->second;
    while (true) {
        try {
            co_return co_await _display->Show(slide);
        } catch (const Cancelled&) {
            throw;
        } catch (const std::exception& error) {
            Log::Error(QString("[StoryLoop] Slide %1: %2").arg(slideId).arg(error.what()));
        }
        _screen->Blackout().SetVisibility(false);
        _gameplay->HideLoadingScreen();
        co_await AskToTryAgain(*_popups, Life());
    }
}

void StoryLoop::OnTap()
{
    if (Life().stop_requested() || _isLeaving || IsHeld() || _display->TakeTap() || !_display->IsWaitingForTap())
        return;
    Forget(GoToNextSlide(), "StoryLoop");
}

Task<> StoryLoop::GoToNextSlide()
{
    const auto& slide = *_display->Current();
    if (slide.IsLastSlide())
        co_return co_await _ending->Show(*_screen, [this] { Forget(BackToMainMenuAsync(), "StoryLoop"); });
    const auto* next = _navigation->CalcNextSlide(slide);
    if (!next) {
        Log::Error(QString("[StoryLoop] Slide %1 leads nowhere").arg(slide.id));
        co_return co_await ExplainAndLeave("StoryScreen.PlaceGone");
    }
    const int nextId = next->id;
    co_await _steps->Leave(nextId);
    co_await ShowSlide(nextId);
}

Task<> StoryLoop::ExplainAndLeave(QString text)
{
    if (_isLeaving)
        co_return;
    const auto leaving = BackToMainMenuAsync();
    Forget(NewSimpleErrorOkPopup(*_popups, "Settings.Error.Exclamation", text, "GameUpdateWidget.Ok", text)
               .CreateAndShow(),
        "StoryLoop");
    co_await leaving;
}

StoryHold StoryLoop::Hold()
{
    if (const auto held = _hold.lock())
        return held;
    const StoryHold held(this, [this, life = Life()](const void*) {
        if (!life.stop_requested())
            ScreenStateChangedEvent(false);
    });
    _hold = held;
    ScreenStateChangedEvent(true);
    return held;
}

void StoryLoop::ShowSlideBySlideId(int slideId)
{
    if (!_isLeaving)
        Forget(ShowSlide(slideId), "StoryLoop");
}

void StoryLoop::ShowCurrentSlideAgain()
{
    if (const auto& slide = _display->Current())
        ShowSlideBySlideId(slide->id);
}

// The last picture stays until the menu takes its place.
Task<> StoryLoop::BackToMainMenuAsync()
{
    if (_isLeaving)
        co_return;
    const QScopedValueRollback leaving(_isLeaving, true);
    _gameplay->HideLoadingScreen();
    const LoadingCover cover(_screen->InGameLoadingScreen());
    co_await _scenes->Load("Scenes/MainMenuScene");
}

void StoryLoop::BuildPlatePopup(const QString& message)
{
    if (message.isEmpty())
        return;
    auto& notice = _notices->Create(_texts->ReplaceHeroName(message));
    notice.SetTimer(4);
    notice.Show(true);
}

ScreenBlackout& StoryLoop::Blackout()
{
    return _screen->Blackout();
}

SimpleLoadingScreen& StoryLoop::InGameLoadingScreen()
{
    return _screen->InGameLoadingScreen();
}

} // namespace Code
