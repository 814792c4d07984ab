#include "story/screen/ChapterEnding.h"

#include "economy/IChapterAds.h"
#include "economy/ICurrencyService.h"
#include "platform/LifeOf.h"
#include "platform/Log.h"
#include "platform/Scenes.h"
#include "platform/SignalBus.h"
#include "save/ISaverService.h"
#include "save/ISlotsService.h"
#include "server/AnalyticsEvent.h"
#include "server/IAnalyticsService.h"
#include "story/gameplay/ChapterBonuses.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/OpenStory.h"
#include "story/gameplay/ReadersChapter.h"
#include "story/model/ChapterContents.h"
#include "story/screen/StoryScreenViewModelBinding.h"
#include "story/sound/StoryAudioPlayer.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

void ChapterEnding::Construct(IGameplayService& gameplay, const OpenStory& open, ISlotsService& slotsService,
    ChapterSteps& steps, ChapterBonuses& bonuses, ICurrencyService& currency, ISaverService& saver,
    StoryAudioPlayer& audio, SignalBus& signalBus, IPopupBuilderService& popups, IScenes& scenes,
    ILastSlideScreen::Factory& screens, IAnalyticsService& analytics, const ChapterContents& contents,
    ReadersChapter& readersChapter, IChapterAds* ads)
{
    _gameplay = &gameplay;
    _open = &open;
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
    _analytics = &analytics;
    _contents = &contents;
    _readersChapter = &readersChapter;
    _ads = ads;
}

Task<> ChapterEnding::Show(StoryScreenViewModelBinding& story, std::function<void()> leave)
{
    if (std::exchange(_isShown, true))
        co_return;
    _chapter = _open->currentChapter;
    const int storyId = _open->currentStoryId();
    _signalBus->Fire(EndChapterSignal{storyId, _chapter->id, _chapter->name, _chapter->order});
    AnalyticsEvent::StoryFinished(_analytics->GetStoryAnalyticsParam(storyId), _chapter->order);
    _audio->FadeOutLastSlide(0, 2s);
    story.Stage().TurnGrey();
    _end = {.Banner = _open->EndStoryBanner, .ChapterName = _chapter->name};
    TakeNext();
    Forget(Save());
    Forget(LookForNext());

    co_await story.Blackout().DoFade(1, Stage::GreyTime, 0.1s, 0.85s, LifeOf(*this));
    _screen = &_screens->Create(story);
    _subscriptions += _screen->CloseClicked.Subscribe([this, leave] {
        AnalyticsEvent::OpenLastSlideCard("Close");
        _continuing.Stop();
        leave();
    });
    _subscriptions += _screen->ContinueClicked.Subscribe([this] { Forget(Continue()); });
    _subscriptions += _screen->RetryClicked.Subscribe([this] { Forget(Save()); });
    _subscriptions += _screen->WatchAdsClicked.Subscribe([this] { Forget(WatchAds()); });
    _subscriptions += _currency->softCurrencyProperty().Watch([this](int) { ShowNow(); });
    _subscriptions += _currency->hardCurrencyProperty().Watch([this](int donuts) {
        _end.Donuts = donuts;
        ShowNow();
    });
    Forget(FindAds());
    co_await story.Blackout().DoFade(0, 0s, 0s, 0.85s, LifeOf(*this));
    _isSeen.Finish();
}

void ChapterEnding::TakeNext()
{
    _next = _open->nextChapter;
    _end.NextChapterName = _next ? _next->name : QString();
}

// The studio may have changed what follows while this one was read.
Task<> ChapterEnding::LookForNext()
{
    co_await Within(_readersChapter->LookForNext(), _looking.Restart());
    if (_open->currentChapter && _open->currentChapter->id == _chapter->id) // the same, under its new id
        _chapter = _open->currentChapter;
    TakeNext();
    ShowNow();
}

void ChapterEnding::ShowNow()
{
    SeeWhatFollows();
    if (_screen)
        _screen->Show(_end);
}

// One that was begun already costs nothing more.
void ChapterEnding::SeeWhatFollows()
{
    using Next = ChapterEnd::Next;
    if (!_next) {
        _end.NextChapter = _open->IsCurrentStoryFinished() ? Next::StoryEnded : Next::NotOut;
        return;
    }
    const auto slot = _open->Slot();
    const bool isBegun = _slotsService->HasRegisteredChapter(slot, _next->id) &&
                         (_next->id == _chapter->id || !_slotsService->IsChapterDone(slot, _next->id));
    _end.CoffeePrice = isBegun ? 0 : 1;
    _end.NextChapter = _currency->softCurrencyProperty() < _end.CoffeePrice ? Next::NoCoffee : Next::Ready;
}

Task<> ChapterEnding::Save()
{
    const ChapterBonusDto bonus{_open->currentStoryId(), _open->SlotIndex, _chapter->id};
    _bonuses->Expect(bonus);
    _end.Saving = ChapterEnd::Save::Running;
    ShowNow();
    const bool isSaved = co_await SaveEnd() == ChapterSaveResult::Taken;
    _end.Saving = isSaved ? ChapterEnd::Save::Done : ChapterEnd::Save::Failed;
    ShowNow();
    if (!isSaved)
        co_return;
    if (_chapter->order == 1)
        _gameplay->CompleteFirstChapter();
    co_await _isSeen.GetTask();
    if (const auto given = co_await _bonuses->Get(bonus, _chapter->ContentId()))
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
        Log::Error(QString("An error occurred while saving the chapter! %1").arg(error.what()));
    }
    co_return ChapterSaveResult::Unsent;
}

Task<> ChapterEnding::FindAds()
{
    if (!_ads)
        co_return;
    _end.AdBonus = co_await _ads->GetBonus(_chapter->ContentId());
    ShowNow();
}

Task<> ChapterEnding::WatchAds()
{
    if (!std::exchange(_end.AdBonus, std::nullopt)) // one at a time
        co_return;
    AnalyticsEvent::OpenLastSlideCard("WatchAds");
    ShowNow();
    const auto watching = _ads->Watch(_open->currentStoryId(), _open->SlotIndex, _chapter->ContentId());
    co_await Settled(watching);
    const auto outcome = watching.IsFailed() ? AdOutcome::FailedToShow : watching.Result();
    if (outcome == AdOutcome::Rewarded)
        co_return; // a chapter pays for one
    if (outcome != AdOutcome::Closed)
        Forget(NewSimpleErrorOkPopup(
            *_popups, "UnavailableAds.Header", "UnavailableAds.Description", PopupBuilder::DEFAULT_CLOSE_BUTTON)
                .CreateAndShow());
    co_await FindAds();
}

Task<> ChapterEnding::Continue()
{
    AnalyticsEvent::OpenLastSlideCard("Continue");
    _looking.Stop();
    _screen->SetBusy(true);
    const auto free = qScopeGuard([this] {
        if (_screen)
            _screen->SetBusy(false);
    });
    const bool isNew = _end.CoffeePrice > 0;
    if (_ads && isNew)
        co_await _ads->ShowBeforeChapter(_next->order);
    const bool isLoaded = co_await LoadNext(isNew);
    const bool isClosedSince = _contents->FindKnownPlace(_open->chapters, _open->Slot()).IsAllRead;
    if (isLoaded && !isClosedSince)
        co_return co_await _scenes->Load("Scenes/StoryScene");
    _gameplay->HideLoadingScreen();
    if (isClosedSince) {
        _next = nullptr;
        co_return ShowNow();
    }
    Forget(NewSimpleErrorOkPopup(*_popups, "Settings.Error.Exclamation", "StoryLoading.Failed", "GameUpdateWidget.Ok")
            .CreateAndShow());
}

// Who closes the screen before the loading screen stands has changed their mind.
Task<bool> ChapterEnding::LoadNext(bool isNew)
{
    const auto stop = _continuing.Restart();
    try {
        co_await Within(_saver->UpdateSaveData(), stop);
        _gameplay->ShowLoadingScreen(_next);
        co_return co_await _gameplay->LoadStory(
            {.Costs = isNew ? ToLoad::Price::Cup : ToLoad::Price::Nothing, .Chapter = _next});
    } catch (const Cancelled&) {
        ThrowIfStopped(LifeOf(*this));
        ThrowIfStopped(stop);
        _gameplay->HideLoadingScreen(); // the player waits no longer, or something else follows by now
        Forget(LookForNext());
        throw;
    } catch (const std::exception& error) {
        ThrowIfStopped(LifeOf(*this));
        ThrowIfStopped(stop);
        Log::Error(QString("The next chapter didn't open: ") + error.what());
    }
    co_return false;
}

} // namespace Code
