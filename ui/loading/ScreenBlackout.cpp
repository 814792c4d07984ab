/*
 * Fades the opacity of one canvas group and settles which fade owns it. ChangeVisibility either
 * replaces the running fade or parks one request in _waiting; BeginFade restarts the routine, and
 * Fade moves the alpha frame by frame, calls complete and then starts what was parked. _isFading
 * covers the delays of a fade as well as its movement. DoFade takes no part in this and drives the
 * alpha with a tween of its own.
 */
#include "ui/loading/ScreenBlackout.h"

#include "platform/Tween.h"

namespace Code {

void ScreenBlackout::SetVisibility(bool isVisible, const Complete& complete)
{
    SetDarkness(isVisible ? 1 : 0);
    if (complete)
        complete();
}

// What can't be seen any more takes no taps.
void ScreenBlackout::SetDarkness(double darkness)
{
    _canvasGroup->SetAlpha(darkness);
    _canvasGroup->SetBlocksTaps(darkness > 0.5);
}

void ScreenBlackout::ChangeVisibility(
    double value, Seconds delayUntil, Seconds delayAfter, bool execution, Complete complete, double fadeSpeed)
{
    // Whatever was parked is dropped here, with execution too, and its complete is never called.
    _waiting.reset();
    if (_isFading && !execution)
        _waiting = {value, 0s, 0s, std::move(complete), DefaultFadeSpeed};
    else
        BeginFade({value, delayUntil, delayAfter, std::move(complete), fadeSpeed});
}

void ScreenBlackout::BeginFade(FadeRequest request)
{
    const auto stop = _fading.Restart();
    _isFading = true;
    Forget(Fade(std::move(request), stop));
}

Task<> ScreenBlackout::Fade(FadeRequest request, std::stop_token stop)
{
    if (request.delayUntil > 0s)
        co_await Delay(request.delayUntil, stop);
    for (double t = 0; t < 1; co_await NextFrame(stop)) {
        t += request.speed * FrameLoop::Current().DeltaTime();
        const double alpha = _canvasGroup->Alpha();
        // Each step starts from the present alpha, not from the first one, so the change builds
        // up: from 0 to 1, t = 0.1 gives 0.1, and t = 0.2 then gives 0.1 + 0.9 * 0.2 = 0.28.
        SetDarkness(alpha + (request.value - alpha) * t);
    }
    if (request.delayAfter > 0s)
        co_await Delay(request.delayAfter, stop);
    // Cleared before complete is called, so that a ChangeVisibility from inside it begins at once
    // instead of being parked. The check of _isFading below then keeps a parked request from
    // cutting off that new fade.
    _isFading = false;
    if (request.complete)
        request.complete();
    if (_waiting && !_isFading)
        BeginFade(*std::exchange(_waiting, std::nullopt));
}

Task<> ScreenBlackout::Darken(std::stop_token stop)
{
    if (Darkness() < 1)
        ChangeVisibility(1, 0s, 0s, true);
    for (; Darkness() <= 0.99; co_await NextFrame(stop))
        if (!_isFading) // a slide that came up meanwhile has lit it again
            ChangeVisibility(1, 0s, 0s, true);
    _fading.Stop(); // it would darken what comes next
    // A stopped fade doesn't get to clear this itself. Left true, it would park the next
    // ChangeVisibility without execution behind a fade that no longer runs.
    _isFading = false;
    SetDarkness(1);
}

Task<> ScreenBlackout::DoFade(
    double value, Seconds delayBefore, Seconds delayAfter, Seconds duration, std::stop_token stop)
{
    auto fade = Tween()
                    .Wait(delayBefore)
                    .Then(_canvasGroup->Alpha(), value, duration, [this](double alpha) { SetDarkness(alpha); })
                    .Wait(delayAfter)
                    .Start(Life());
    // A stop request kills the tween. The callback lives in this coroutine and goes with it.
    const std::stop_callback kill(stop, [fade]() mutable { fade.Kill(); });
    co_await fade;
}

} // namespace Code
