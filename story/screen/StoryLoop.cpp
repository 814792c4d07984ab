/*
 * Leads the reader through a chapter. Start finds the place and shows the first slide, and from
 * then on OnTap goes through GoToNextSlide back to ShowSlide, where every way to a slide meets.
 * Each ShowSlide restarts _showing, which stops what still waits on behalf of the slide before.
 * When there is no way on, StoryExit explains it and leaves.
 */
#include "story/screen/StoryLoop.h"

#include "platform/Log.h"
#include "platform/Taps.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/LostThings.h"
#include "story/gameplay/NavigationSlidesService.h"
#include "story/screen/AutoAdvance.h"
#include "story/screen/ChapterEnding.h"
#include "story/screen/ChapterOpening.h"
#include "story/screen/ChapterSlides.h"
#include "story/screen/SlideDisplay.h"
#include "story/screen/SlideLine.h"
#include "story/screen/StoryExit.h"
#include "story/screen/StoryHolds.h"
#include "story/screen/StoryNotices.h"
#include "story/screen/StoryQuestions.h"
#include "story/screen/StoryScreenViewModelBinding.h"
#include "ui/popups/TryAgainPopup.h"

namespace Code {

void StoryLoop::Construct(StoryHolds& holds, StoryExit& exit, ChapterSlides& slides, StoryQuestions& questions,
    StoryNotices& notices, AutoAdvance& autoAdvance, SlideDisplay& display, SlideLine& line,
    NavigationSlidesService& navigation, ChapterSteps& steps, const LostThings& lostThings, ChapterOpening& opening,
    ChapterEnding& ending, IGameplayService& gameplay, IPopupBuilderService& popups)
{
    _holds = &holds;
    _exit = &exit;
    _slides = &slides;
    _questions = &questions;
    _notices = &notices;
    _autoAdvance = &autoAdvance;
    _display = &display;
    _line = &line;
    _navigation = &navigation;
    _steps = &steps;
    _lostThings = &lostThings;
    _opening = &opening;
    _ending = &ending;
    _gameplay = &gameplay;
    _popups = &popups;
}

void StoryLoop::Begin(StoryScreenViewModelBinding& screen)
{
    _screen = &screen;
    _display->Begin(screen);
    _questions->Begin(screen);
    _autoAdvance->Begin();
    Forget(Start());
}

Task<> StoryLoop::Start()
{
    // Not read again, but it has to live until Start ends: that long, calling off the loading
    // screen leads to the menu.
    const auto calledOff = _exit->FollowLoadingScreen();
    co_await _opening->Prepare();
    _slides->Begin();
    const auto place = co_await _slides->FindPlace(_showing.Restart());
    const auto first = _slides->First();
    // The opening belongs to the chapter's beginning only. With a first slide 10, it is shown for
    // place 10 or for none, while place 25 goes straight to its slide. Without a first slide or a
    // place, -1 is looked up, and if no slide has that id, ShowSlide explains and leaves.
    if (!first || (place && *place != first->id))
        co_return co_await ShowSlide(place.value_or(-1));
    co_await OrLogged(_opening->Show(*_screen, first));
    // The reader may have left during the opening.
    if (_exit->IsLeaving())
        co_return;
    co_await ShowSlide(first->id);
}

void StoryLoop::OnTap()
{
    // The order counts: TakeTap is asked only when nothing holds the story, and a tap that it
    // takes goes no further.
    if (_holds->IsJustOver() || !CanGoOn() || _display->TakeTap() || !_display->IsWaitingForTap())
        return;
    Taps::Shared().NoteReading();
    Forget(GoToNextSlide());
}

bool StoryLoop::CanGoOn() const
{
    return !_holds->IsHeld() && !_exit->IsLeaving();
}

Task<> StoryLoop::GoToNextSlide()
{
    // Kept over the waits below, so that the way on is reckoned from the slide that was read,
    // whatever is on show by then.
    const auto slide = _display->Current();
    co_await _questions->AskBeforeNext();
    if (slide->IsLastSlide()) {
        _line->Remove();
        co_return co_await _ending->Show(*_screen, [this] { Forget(_exit->ToMenu()); });
    }
    const auto* next = _navigation->CalcNextSlide(*slide);
    if (!next) {
        Log::Error(QString("Slide %1 leads nowhere").arg(slide->id));
        co_return co_await _exit->Explain("StoryScreen.WayMissing");
    }
    // Only the id is carried over the wait. ShowSlide looks the slide up anew.
    const int nextId = next->id;
    co_await _steps->Leave(nextId);
    co_await ShowSlide(nextId);
}

void StoryLoop::GoTo(int slideId)
{
    if (!_exit->IsLeaving())
        Forget(ShowSlide(slideId));
}

void StoryLoop::GoToCurrent()
{
    // A way already begun goes before the slide on show: with slide 7 there and a way to 8, it
    // goes to 8. Before the first slide nothing happens.
    if (const auto& slide = _display->Current())
        GoTo(_steps->WayTo().value_or(slide->id));
}

Task<> StoryLoop::EndChapter(int lastSlideId)
{
    co_await ShowSlide(lastSlideId);
    // Not complete means that the showing was cut short, and then the chapter isn't led on from
    // here.
    if (_display->IsComplete())
        co_await GoToNextSlide();
}

Task<> StoryLoop::ShowSlide(int slideId)
{
    // Stops the token of the slide before, and with it an open question to try again or a waiting
    // OfferLater.
    const auto newer = _showing.Restart();
    _questions->Stop();
    const auto slide = _slides->Find(slideId);
    if (!slide) {
        Log::Error(QString("There is no slide %1").arg(slideId));
        co_return co_await _exit->Explain("StoryScreen.PlaceGone");
    }
    // Repeats until the slide is shown, with a question after each failure. Being cancelled leaves
    // the loop by an exception.
    while (!co_await TryToShow(slide)) {
        co_await AskToTryAgain(*_popups, newer);
        if (!_screen) // the question has closed with the story
            co_return;
    }
    // What follows is meant for a slide that stands there in full.
    if (!_display->IsComplete())
        co_return;
    _autoAdvance->WindUp();
    _questions->Ask();
    // Uses the slide on show and not the one asked for, as the display may have put another in its
    // place.
    PrepareNext(*_display->Current());
    _notices->TellOfGoldRush(*_display->Current());
    // The slide asked for has things to choose, but the one on show has none, so the first is
    // offered again later.
    if (slide->HasItemsChoices() && !_display->Current()->HasItemsChoices())
        Forget(OfferLater(slide, newer));
}

// Shows a slide once more whose things the reader couldn't pay for, when they have come into money.
Task<> StoryLoop::OfferLater(Shared<SlideModel> slide, std::stop_token newer)
{
    co_await _lostThings->UntilOffered(slide, newer);
    // The offer may come while a popup lies over the story. Going on then would change the slide
    // beneath it.
    co_await WaitUntil([this] { return CanGoOn(); }, newer);
    GoToCurrent();
}

// False when something went wrong. Nothing stays in the dark then.
Task<bool> StoryLoop::TryToShow(Shared<SlideModel> slide)
{
    try {
        co_await _display->Show(slide);
        co_return true;
    } catch (const Cancelled&) {
        // Being overtaken is no failure. Caught below, it would bring up the question to try again
        // for a slide nobody waits for.
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("Slide %1: %2").arg(slide->id).arg(error.what()));
    }
    // The failure may have come while either of these covered the screen, and the question that
    // follows has to be seen.
    _screen->Blackout().SetVisibility(false);
    _gameplay->HideLoadingScreen();
    co_return false;
}

// Its pictures are made while this slide is read.
void StoryLoop::PrepareNext(const SlideModel& slide)
{
    const auto* next = _navigation->CalcNextSlide(slide);
    // Only a preparation: GoToNextSlide reckons the way again. Where no next slide is found, as
    // may be at the end, nothing is made.
    if (const auto found = next ? _slides->Find(next->id) : nullptr)
        _display->Prepare(*found);
}

} // namespace Code
