#include "story/screen/ChapterEnding.h"

#include "economy/ICurrencyService.h"
#include "platform/Log.h"
#include "platform/Scenes.h"
#include "platform/SignalBus.h"
#include "save/ISaverService.h"
#include "save/ISlotsService.h"
#include "server/AnalyticsEvent.h"
#include "story/gameplay/ChapterBonuses.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/gameplay/IGameplayService.h"
#include "story/screen/StoryScreenViewModelBinding.h"
#include "story/sound/StoryAudioPlayer.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

void ChapterEnding::Construct(IGameplayService& gameplay, ISlotsService& slotsService, ChapterSteps& steps,
    ChapterBonuses& bonuses, ICurrencyService& currency, ISaverService& saver, StoryAudioPlayer& audio,
    SignalBus& signalBus, IPopupBuilderService& popups, IScenes& scenes, ILastSlideScreen::Factory& screens)
{
    _gameplay = &gameplay;
    _slotsService = &slotsService;
    _steps = &steps;
    _bonuses = &bonuses;
    _currency = &currency;
    _saver = &saver;
    _audio = &audio;
    _signalBus = &signalBus;
    _popups = &popups;
    _scenes = &scenes;
    _screens = &screens;
}

Task<> ChapterEnding::Show(StoryScreenViewModelBinding& story, std::function<void()> leave)
{
    if (std::exchange(_isShown, true))
        co_return;
    const auto chapter = _gameplay->currentChapter();
    _signalBus->Fire(EndChapterSignal{_gameplay->currentStoryId(), chapter->id, chapter->name, chapter->order});
    _audio->FadeOutLastSlide(0, 2s);
    story.Stage().TurnGrey();
    _end = {.Banner = _gameplay->EndStoryBanner(), .ChapterName = chapter->name};
    _next = _gameplay->nextChapter();
    if (_next)
        _end.NextChapterName = _next->name;
    Forget(Save(), "ChapterEnding");

    co_await story.Blackout().DoFade(1, 0s, 0.1s, 0.85s, Life());
    _screen = &_screens->Create(story);
    _subscriptions += _screen->CloseClicked.Subscribe([leave] {
        AnalyticsEvent::OpenLastSlideCard("Close");
        leave();
    });
    _subscriptions += _screen->ContinueClicked.Subscribe([this] { Forget(Continue(), "ChapterEnding"); });
    _subscriptions += _screen->RetryClicked.Subscribe([this] { Forget(Save(), "ChapterEnding"); });
    _subscriptions += _currency->hardCurrencyProperty().Watch([this](int donuts) {
        _end.Donuts = donuts;
        ShowNow();
    });
    co_await story.Blackout().DoFade(0, 0s, 0s, 0.85s, Life());
}

void ChapterEnding::ShowNow()
{
    _end.NextChapter = WhatFollows();
    if (_screen)
        _screen->Show(_end);
}

ChapterEnd::Next ChapterEnding::WhatFollows() const
{
    if (!_next)
        return _gameplay->IsCurrentStoryFinished() ? ChapterEnd::Next::StoryEnded : ChapterEnd::Next::NotOut;
    return _currency->softCurrencyProperty() > 0 ? ChapterEnd::Next::Ready : ChapterEnd::Next::NoCoffee;
}

Task<> ChapterEnding::Save()
{
    const int storyId = _gameplay->currentStoryId();
    const auto chapter = _gameplay->currentChapter();
    const ChapterBonusDto bonus{storyId, _slotsService->GetActiveSlotIndex(storyId), chapter->id};
    _bonuses->Expect(bonus);
    _end.Saving = ChapterEnd::Save::Running;
    ShowNow();
    const bool isSaved = co_await SaveEnd() == ChapterSaveResult::Taken;
    _end.Saving = isSaved ? ChapterEnd::Save::Done : ChapterEnd::Save::Failed;
    ShowNow();
    if (!isSaved)
        co_return;
    if (chapter->order == 1)
        _gameplay->CompleteFirstChapter();
    if (const auto given = co_await _bonuses->Get(bonus))
        _end.Bonus = given->Donuts;
    ShowNow();
}

Task<ChapterSaveResult> ChapterEnding::SaveEnd()
{
    try {
        co_return co_await _steps->End();
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("[ChapterEnding] An error occurred while saving the chapter! %1").arg(error.what()));
    }
    co_return ChapterSaveResult::Refused;
}

Task<> ChapterEnding::Continue()
{
    if (std::exchange(_isContinuing, true))
        co_return;
    AnalyticsEvent::OpenLastSlideCard("Continue");
    _screen->SetBusy(true);
    if (co_await LoadNext())
        co_return co_await _scenes->Load("Scenes/StoryScene");
    _gameplay->HideLoadingScreen();
    _isContinuing = false;
    _screen->SetBusy(false);
    co_await NewSimpleErrorOkPopup(
        *_popups, "Settings.Error.Exclamation", "StoryLoading.Failed", "GameUpdateWidget.Ok", "StoryLoading")
        .CreateAndShow();
}

Task<bool> ChapterEnding::LoadNext()
{
    try {
        co_await _saver->UpdateSaveData();
        _gameplay->ShowLoadingScreen(_next);
        co_return co_await _gameplay->LoadStory(true, true, false);
    } catch (const std::exception& error) {
        ThrowIfStopped(Life());
        Log::Error(QString("[ChapterEnding] The next chapter didn't open: ") + error.what());
    }
    co_return false;
}

} // namespace Code
