/*
 * Decides for each slide whether auto-advance may run, and keeps the menu's button and the panel
 * with the speeds in line with that. Begin has to come first, since it takes the bar and creates
 * the panel that Show uses. Show stops auto-advance at once where the reader is needed, but before
 * a timed choice only when the slide can be read. For this it starts at most one waiting task,
 * under a token that it renews with each slide.
 */
#include "story/rewind/RewindControl.h"

#include "platform/Layout.h"
#include "platform/LifeOf.h"
#include "platform/SettledWithin.h"
#include "story/gameplay/ChoicesService.h"
#include "story/gameplay/NavigationSlidesService.h"
#include "story/gameplay/OpenStory.h"
#include "story/menu_bar/ShowOverStory.h"
#include "story/rewind/StoryRewindService.h"
#include "story/screen/SlideDisplay.h"

namespace Code {

void RewindControl::Construct(IStoryScreen& screen, SlideDisplay& display, const OpenStory& open,
    ChoicesService& choices, NavigationSlidesService& navigation, StoryRewindService& rewind,
    IPopupBuilderService& popups, IRewindPanelView::Factory& panels)
{
    _screen = &screen;
    _display = &display;
    _open = &open;
    _choices = &choices;
    _navigation = &navigation;
    _rewind = &rewind;
    _popups = &popups;
    _panels = &panels;
}

void RewindControl::Begin(IStoryMenuBar& bar)
{
    _bar = &bar;
    auto& place = *ElementOf(bar).parentItem();
    _panel = &_panels->Create(place);
    PutAtBottom(*place.childItems().last()); // the menu stays within reach while the pages turn
    _clicks = bar.ClickEvent.Subscribe([this](MenuBarButton button) {
        if (button == MenuBarButton::Rewind)
            _panel->Open();
        if (button == MenuBarButton::Glossary)
            _panel->Close();
    });
}

void RewindControl::Show(const SlideModel& slide)
{
    const bool isReaderNeeded = IsReaderNeeded(slide), isTimedChoiceAhead = IsTimedChoiceAhead(slide);
    _bar->ChangeButtonInteractable(MenuBarButton::Rewind, !isReaderNeeded && !isTimedChoiceAhead);
    const auto otherSlide = _stopping.Restart();
    // Read before the panel stops auto-advance below; after that IsRewindActive would be false and
    // the moment to look would be lost.
    _rewind->IsJustOver = isReaderNeeded && _rewind->IsRewindActive();
    if (_rewind->IsJustOver)
        Forget(LetLook(otherSlide));
    // Close, unlike Hide, also forgets that the panel was opened, so a later Show doesn't bring it
    // back.
    if (slide.IsLastSlide())
        return _panel->Close();
    if (isReaderNeeded)
        _panel->StopRewind();
    // Auto-advance is left running here until the line is written. If the reader is needed too, it
    // has been stopped above and this branch isn't taken.
    if (isTimedChoiceAhead && _rewind->IsRewindActive())
        return Forget(StopBeforeTimedChoice(otherSlide));
    isReaderNeeded || isTimedChoiceAhead ? _panel->Hide() : _panel->Show();
}

bool RewindControl::IsReaderNeeded(const SlideModel& slide) const
{
    const auto choices = _choices->GetValidChoices(slide);
    // Renaming counts only while the hero's name can still be changed; otherwise such a slide
    // passes like a plain one.
    return slide.disable_auto_skip || _display->AsksForClothes() || slide.IsLastSlide() || slide.HasItemsChoices() ||
           (choices && !choices->empty()) || (slide.can_rename && _open->CanChangeHeroName());
}

bool RewindControl::IsTimedChoiceAhead(const SlideModel& slide) const
{
    // With choices on this slide the next one depends on the answer, so none is looked up. A
    // missing next slide counts as no timed choice.
    const auto* next = slide.HasChoices() ? nullptr : _navigation->CalcNextSlide(slide);
    const auto slideAhead = next ? FindSlide(*_open->slides, next->id) : nullptr;
    return slideAhead && slideAhead->DelayChoose > 0;
}

// When auto-advance has stopped at a question, the reader has a moment to look before taps count.
Task<> RewindControl::LetLook(std::stop_token otherSlide)
{
    constexpr Seconds longestLoading = 5s, toLook = 0.5s;
    // The wait for loading is bounded: a slide complete after 2 s takes taps at 2.5 s, one that
    // never completes at about 5.5 s.
    co_await SettledWithin(
        longestLoading, WaitUntil([this] { return _display->IsComplete(); }, otherSlide), otherSlide);
    co_await Delay(toLook, otherSlide);
    _rewind->IsJustOver = false;
}

// Stops auto-advance before a timed choice, once the slide can be read, and tells the player why.
Task<> RewindControl::StopBeforeTimedChoice(std::stop_token otherSlide)
{
    while (!_display->IsWaitingForTap())
        co_await NextFrame(otherSlide);
    // The reader may have stopped auto-advance during the wait; then there is nothing to explain
    // and no popup comes.
    if (!_rewind->IsRewindActive())
        co_return;
    _panel->StopRewind();
    _panel->Hide();
    co_await ShowOverStory(*_screen,
        _popups->NewStoryAnimatedPopup("ShowDelayedChoiceIsAheadPopup")
            .WithTitle("Rewind.DelayedChoiceIsAheadPopup.Title")
            .AddContent("Rewind.DelayedChoiceIsAheadPopup.Description")
            .WithCloseButtons("GameUpdateWidget.Ok", false),
        LifeOf(*this));
}

} // namespace Code
