/*
 * Blinks the button by fading its canvas group, and hides it afterwards. Blinking and fading out
 * share _sequence: whichever starts last restarts it, and the token ends the one before.
 * _isBlinking and _loop tell whether a new request changes anything.
 */
#include "features/conspiracy/ConspiracyButton.h"

#include "platform/Tween.h"

namespace Code {

namespace {

constexpr Seconds BLINK_DURATION = 0.5s;
constexpr double FADE_END_VALUE = 0.4;
constexpr int BLINK_COUNT = 2;

} // namespace

void ConspiracyButton::PlayAnimation(bool loop, Seconds delay)
{
    // A request of the other kind starts over, with its own delay.
    if (std::exchange(_isBlinking, true) && _loop == loop)
        return;
    _loop = loop;
    Forget(Blink(delay, _sequence.Restart()));
}

void ConspiracyButton::StopAnimation()
{
    if (std::exchange(_isBlinking, false))
        Forget(FadeOut(_sequence.Restart()));
}

Task<> ConspiracyButton::Blink(Seconds delay, std::stop_token newer)
{
    co_await Delay(delay, newer);
    _canvasGroup->SetShown(true);
    // Without _loop this takes two passes of two fades, 2 * 2 * 0.5s = 2s.
    for (int i = 0; _loop || i < BLINK_COUNT; ++i) {
        co_await Fade(FADE_END_VALUE, newer);
        co_await Fade(1, newer);
    }
    // Has to come last, as it restarts _sequence and so ends this run's own token.
    StopAnimation();
}

Task<> ConspiracyButton::FadeOut(std::stop_token newer)
{
    co_await Fade(0, newer);
    // Not reached if a new blinking cuts the fade short, so the button stays visible for it.
    _canvasGroup->SetShown(false);
}

Task<> ConspiracyButton::Fade(double alpha, std::stop_token newer)
{
    return Tween(
        _canvasGroup->Alpha(), alpha, BLINK_DURATION, [this](double now) { _canvasGroup->SetAlpha(now); },
        QEasingCurve::InOutCubic)
        .Start(newer)
        .Ended();
}

} // namespace Code
