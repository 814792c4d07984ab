/*
 * Covers a screen in two steps: Show takes the taps at once but fades in only after _delayTime,
 * while Hide gives the taps back at once and fades out. _timer holds the pending wait and _fade
 * the tween, so a new call replaces what the last one began.
 */
#include "ui/loading/SimpleLoadingScreen.h"

namespace Code {

void SimpleLoadingScreen::Show()
{
    SetInteractivity(true);
    Forget(ShowLater(_timer.Restart()));
}

Task<> SimpleLoadingScreen::ShowLater(std::stop_token stop)
{
    co_await DelayRealtime(Seconds(_delayTime), stop);
    _iconRotator->StartRotate();
    Fade(1);
}

void SimpleLoadingScreen::Hide()
{
    // A short wait ends here without a sign: with a delay of 1 s and Hide after 0.4 s, ShowLater
    // never gets to the rotator.
    _timer.Stop();
    SetInteractivity(false);
    Fade(0, [this] { _iconRotator->Finish(); });
}

void SimpleLoadingScreen::Fade(double alpha, std::function<void()> after)
{
    const auto set = [this](double now) { _canvasGroup->SetAlpha(now); };
    _fade.Kill();
    // Starts from the present alpha, so turning round halfway makes no jump.
    _fade = Tween(_canvasGroup->Alpha(), alpha, Seconds(_fadeDuration), set);
    if (after)
        _fade.Then(std::move(after));
    _fade.Start(Life());
}

void SimpleLoadingScreen::SetInteractivity(bool value)
{
    _canvasGroup->SetInteractable(value);
    _canvasGroup->SetBlocksTaps(value);
}

void SimpleLoadingScreenContainer::Close()
{
    _loadingScreen->Hide();
    UIWidget::Close();
}

} // namespace Code
