#include "story/screen/AutoAdvance.h"

#include "story/rewind/IStoryRewindService.h"
#include "story/screen/SlideDisplay.h"
#include "story/screen/SlideLine.h"
#include "story/screen/SlideTexts.h"
#include "story/screen/StoryLoop.h"

namespace Code {

void AutoAdvance::Construct(
    StoryLoop& loop, const SlideDisplay& display, SlideLine& line, const SlideTexts& texts, IStoryRewindService* rewind)
{
    _loop = &loop;
    _display = &display;
    _line = &line;
    _texts = &texts;
    _rewind = rewind;
}

void AutoAdvance::Begin()
{
    if (!_rewind)
        return;
    _subscriptions += _rewind->OnRewindSetActive.Subscribe([this](bool isActive) {
        if (isActive)
            Hurry();
    });
    _subscriptions += FrameLoop::Current().Updating.Subscribe([this] { Advance(); });
}

void AutoAdvance::WindUp()
{
    if (_rewind && _display->Current())
        _left = _rewind->GetPause(_texts->CreateReplicaModel(*_display->Current()).Text.size());
}

// A line whose letters still come stands there at once, and is yet to be read.
void AutoAdvance::Hurry()
{
    _left = _rewind->GetPause(std::nullopt);
    if (_line->IsWriting()) {
        _line->Complete();
        WindUp();
    }
}

// The time runs only while nothing covers the story, and from when the line is written out.
void AutoAdvance::Advance()
{
    if (!_rewind->IsRewindActive() || !_loop->CanGoOn() || !_display->IsWaitingForTap() || _line->IsWriting())
        return;
    _left -= Seconds(FrameLoop::Current().DeltaTime());
    if (_left > 0s || (!_rewind->IsSkippingAnimationInRewind() && _display->IsPlayingFilm()))
        return;
    _left = Seconds::max(); // once for each slide
    Forget(_loop->GoToNextSlide());
}

} // namespace Code
