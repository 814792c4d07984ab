/*
 * Runs the end of a chapter: saves it, looks for the next one, finds an ad to offer, and keeps the
 * last slide's screen up to date. These tasks run side by side and share _end; each writes its
 * part and calls ShowNow, which hands the whole to the screen. The screen is created only once the
 * story has faded to black, so earlier results wait in _end. From then on its buttons start the
 * tasks again or lead on to the next chapter.
 */
#include "story/screen/ChapterEnding.h"

#include "economy/ICurrencyService.h"
#include "platform/LifeOf.h"
#include "platform/Log.h"
#include "platform/SignalBus.h"
#include "server/AnalyticsEvent.h"
#include "server/IAnalyticsService.h"
#include "story/gameplay/ChapterBonuses.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/OpenStory.h"
#include "story/screen/EndingAd.h"
#include "story/screen/NextChapter.h"
#include "story/screen/StoryScreenViewModelBinding.h"
#include "story/sound/StoryAudioPlayer.h"

namespace Code {

void ChapterEnding::Construct(IGameplayService& gameplay, const OpenStory& open, ChapterSteps& steps,
    ChapterBonuses& bonuses, NextChapter& nextChapter, EndingAd& ad, ICurrencyService& currency,
    StoryAudioPlayer& audio, SignalBus& signalBus, ILastSlideScreen::Factory& screens, IAnalyticsService& analytics)
{
    _gameplay = &gameplay;
    _open = &open;
    _steps = &steps;
    _bonuses = &bonuses;
    _nextChapter = &nextChapter;
    _ad = &ad;
    _currency = &currency;
    _audio = &audio;
    _signalBus = &signalBus;
    _screens = &screens;
    _analytics = &analytics;
}

Task<> ChapterEnding::Show(StoryScreenViewModelBinding& story, std::function<void()> leave)
{
    // The ending runs once; a second call returns before it could send the signal or save again.
    if (std::exchange(_isShown, true))
        co_return;
    _chapter = _open->currentChapter;
    // Kept because LookForNext may replace _chapter by one with another content id, while the
    // bonus may still be filed under this one.
    _readAs = _chapter->ContentId();
    const int storyId = _open->currentStoryId();
    _signalBus->Fire(EndChapterSignal{storyId, _chapter->id, _chapter->name, _chapter->order});
    AnalyticsEvent::StoryFinished(_analytics->GetStoryAnalyticsParam(storyId), _chapter->order);
    _audio->FadeOutLastSlide(0, 2s);
    story.Stage().TurnGrey();
    // This replaces the whole state, so it stands before TakeNext and the tasks, which fill in
    // their own parts.
    _end = {.Banner = _open->EndStoryBanner, .ChapterName = _chapter->name};
    TakeNext();
    // Saving and searching start before the fade, so that their time overlaps with it.
    Forget(Save());
    Forget(LookForNext());

    co_await story.Blackout().DoFade(1, Stage::GreyTime, 0.1s, 0.85s, LifeOf(*this));
    _screen = &_screens->Create(story);
    _subscriptions += _screen->CloseClicked.Subscribe([this, leave] {
        AnalyticsEvent::OpenLastSlideCard("Close");
        // Calls off an opening of the next chapter that is still under way, before the story is
        // left.
        _continuing.Stop();
        leave();
    });
    _subscriptions += _screen->ContinueClicked.Subscribe([this, leave] { Forget(Continue(leave)); });
    _subscriptions += _screen->RetryClicked.Subscribe([this] { Forget(Save()); });
    _subscriptions += _screen->WatchAdsClicked.Subscribe([this] { Forget(WatchAd()); });
    _subscriptions += _screen->SeenAgain.Subscribe([this] { AskAnew(); });
    _subscriptions += _currency->softCurrencyProperty().Watch([this](int) { ShowNow(); });
    _subscriptions += _currency->hardCurrencyProperty().Watch([this](int donuts) {
        _end.Donuts = donuts;
        ShowNow();
    });
    Forget(FindAd());
    co_await story.Blackout().DoFade(0, 0s, 0s, 0.85s, LifeOf(*this));
    // Lets Save go on to the bonus, which it holds back until the player can see the screen.
    _isSeen.Finish();
}

void ChapterEnding::TakeNext()
{
    _next = _open->nextChapter;
    _end.NextChapterName = _next ? _next->name : QString();
}

Task<> ChapterEnding::LookForNext()
{
    // Restarting gives this search a fresh token, which Continue can stop.
    co_await Within(_nextChapter->LookForIt(), _looking.Restart());
    if (_open->currentChapter && _open->currentChapter->id == _chapter->id) // the same, under its new id
        _chapter = _open->currentChapter;
    TakeNext();
    ShowNow();
}

// Behind a player who was away, or offline. Whoever is on the way to the next chapter has decided.
void ChapterEnding::AskAnew()
{
    if (_isGoingOn)
        return;
    // Only a failed save is repeated; one that is running or done is left alone.
    if (_end.Saving == ChapterEnd::Save::Failed)
        Forget(Save());
    Forget(LookForNext());
}

void ChapterEnding::ShowNow()
{
    SeeWhatFollows();
    // Before the fade is over there is no screen yet; it gets the gathered state with the first
    // call after it was created.
    if (_screen)
        _screen->Show(_end);
}

void ChapterEnding::SeeWhatFollows()
{
    using Next = ChapterEnd::Next;
    if (!_next) {
        _end.NextChapter = _open->IsCurrentStoryFinished() ? Next::StoryEnded : Next::NotOut;
        return;
    }
    _end.CoffeePrice = _nextChapter->CoffeePrice(*_chapter, *_next);
    // Having exactly the price is enough: with a price of 1, a balance of 0 gives NoCoffee and 1
    // gives Ready. A price of 0 is Ready even with nothing left.
    _end.NextChapter = _currency->softCurrencyProperty() < _end.CoffeePrice ? Next::NoCoffee : Next::Ready;
}

Task<> ChapterEnding::Save()
{
    const ChapterBonusDto bonus{_open->currentStoryId(), _open->SlotIndex, _chapter->id};
    // Announced before the end is sent, and with the content id under which the chapter was read.
    _bonuses->Expect(bonus, _readAs);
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
    // The id from the reading goes first if a bonus is there for it; otherwise the chapter's
    // present id is used, which may have changed meanwhile.
    const int contentId = _bonuses->IsThere(bonus.storyID, _readAs) ? _readAs : _chapter->ContentId();
    if (const auto given = co_await _bonuses->Get(bonus, contentId))
        _end.Bonus = given;
    ShowNow();
}

Task<ChapterSaveResult> ChapterEnding::SaveEnd()
{
    try {
        // Cancellation is passed on, so that a stopped task isn't taken for a failed save. Other
        // errors are logged and become Unsent, which Save shows as failed, with a retry possible.
        co_return co_await _steps->End();
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("An error occurred while saving the chapter! %1").arg(error.what()));
    }
    co_return ChapterSaveResult::Unsent;
}

Task<> ChapterEnding::FindAd()
{
    _end.AdBonus = co_await _ad->FindBonus(_chapter);
    ShowNow();
}

Task<> ChapterEnding::WatchAd()
{
    // The offer is taken away before the first wait, so a second click finds none and returns. If
    // Watch gives false, a new offer is looked for.
    if (!std::exchange(_end.AdBonus, std::nullopt)) // one at a time
        co_return;
    AnalyticsEvent::OpenLastSlideCard("WatchAds");
    ShowNow();
    if (!co_await _ad->Watch(_chapter))
        co_await FindAd();
}

Task<> ChapterEnding::Continue(std::function<void()> leave)
{
    AnalyticsEvent::OpenLastSlideCard("Continue");
    // Stopped so that a search still running doesn't exchange _next while it is being opened.
    _looking.Stop();
    _screen->SetBusy(true);
    _isGoingOn = true;
    // Frees the screen on each way out, also when an exception or a cancellation ends the
    // coroutine.
    const auto free = qScopeGuard([this] {
        _isGoingOn = false;
        if (_screen)
            _screen->SetBusy(false);
    });
    // A price above 0 marks the chapter as new to the player; only then does an ad come before it.
    const bool isNew = _end.CoffeePrice > 0;
    if (isNew)
        co_await _ad->ShowBefore(_next);
    const auto outcome = co_await _nextChapter->Open(_next, isNew, _continuing.Restart());
    if (outcome == NextChapter::Outcome::Rests)
        leave();
    if (outcome == NextChapter::Outcome::CalledOff)
        Forget(LookForNext());
    if (outcome != NextChapter::Outcome::Closed)
        co_return;
    // Without a next chapter, ShowNow falls back to StoryEnded or NotOut.
    _next = nullptr;
    ShowNow();
}

} // namespace Code
