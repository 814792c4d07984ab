/*
 * Holds the story by shared tokens: the first Hold stops it, and it goes on when the last copy of
 * the token is dropped. Cover is a hold that also fades the line out until it is dropped. The
 * class itself keeps only weak references to both, so its own bookkeeping never prolongs a hold,
 * apart from the two it takes for a hidden window and for popups.
 */
#include "story/screen/StoryHolds.h"

#include "core/AppActivityController.h"
#include "platform/LifeOf.h"
#include "story/screen/StoryScreenViewModelBinding.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

void StoryHolds::Construct(IStoryScreen& story, IPopupBuilderService& popups, AppActivityController& appActivity)
{
    _story = &story;
    _popups = &popups;
    _appActivity = &appActivity;
}

void StoryHolds::Begin(StoryScreenViewModelBinding& screen)
{
    _screen = &screen;
    // Assigning an empty StoryHold lets go of this reason only. If a popup is still open when the
    // window comes back, _underPopup keeps the story still.
    _subscriptions +=
        _appActivity->PauseEvent.Subscribe([this](bool isHidden) { _hiddenWindow = isHidden ? Hold() : StoryHold(); });
    // Popups hold the story, too, also those that nothing in it has opened: a word about the network, a purchase that
    // has come.
    _subscriptions +=
        FrameLoop::Current().Updating.Subscribe([this] { _underPopup = _popups->IsOpen() ? Hold() : StoryHold(); });
}

StoryHold StoryHolds::Hold()
{
    // Makes it cheap to ask in every frame: while a token lives, the same one is returned and
    // nobody is told again.
    if (const auto held = _hold.lock())
        return held;
    // The pointer only makes the token non-empty, and nothing is deleted through it. A token may
    // outlive this object, hence the look at life first.
    const StoryHold held(this, [this, life = LifeOf(*this)](const void*) {
        if (life.stop_requested())
            return;
        _lastHeld = FrameLoop::Current().RealTime();
        Tell(false);
    });
    // Set before Tell, so that whoever hears of the hold already finds IsHeld true.
    _hold = held;
    Tell(true);
    return held;
}

StoryHold StoryHolds::Cover()
{
    if (const auto covered = _cover.lock())
        return covered;
    const StoryHold covered(this, [this, life = LifeOf(*this), hold = Hold()](const void*) mutable {
        if (!life.stop_requested())
            FadeLine(1);
        // _cover keeps this function in memory after the last token has gone. Without the reset,
        // the hold inside it would stay, and so would the story.
        hold.reset();
    });
    _cover = covered;
    FadeLine(0);
    return covered;
}

bool StoryHolds::IsJustOver() const
{
    constexpr auto quickTaps = 400ms;
    // After a hold that ended at 10.0 s, a tap at 10.3 s is swallowed and one at 10.5 s counts.
    // The initial -1 s keeps the very first taps free.
    return FrameLoop::Current().RealTime() - _lastHeld < quickTaps;
}

void StoryHolds::Tell(bool isHeld)
{
    if (_screen)
        _screen->Stage().setEnabled(!isHeld);
    _story->ScreenStateChangedEvent(isHeld);
}

void StoryHolds::FadeLine(double alpha)
{
    constexpr auto duration = 200ms;
    if (!_screen)
        return;
    auto& line = _screen->RootForReplica();
    // The old fade is ended first, or two would set the same opacity. The new one starts from the
    // present value, so turning back half-way makes no jump.
    _lineFade.Kill();
    _lineFade =
        Tween(line.opacity(), alpha, duration, [&line](double now) { line.setOpacity(now); }).Start(_screen->Life());
}

} // namespace Code
