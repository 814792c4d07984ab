/*
 * Shows and hides the bar's content with a single tween, _hiding, which each public method kills
 * before it does anything else. So a touch or an opened list always wins over a fade that is under
 * way.
 */
#include "story/menu_bar/TopPanelAnimator.h"

#include "story/cheats/StoryCheatsService.h"

namespace Code {

Tween TopPanelAnimator::Fade(double alpha, Seconds duration)
{
    return Tween(
        _contentCanvasGroup->Alpha(), alpha, duration, [this](double now) { _contentCanvasGroup->SetAlpha(now); },
        QEasingCurve::Linear);
}

void TopPanelAnimator::StartHideTimer()
{
    _hiding.Kill();
    // Checked after the kill, so with this cheat no older timer can hide the bar either.
    if (_cheats && _cheats->IsAlwaysShowMenu)
        return;
    // With the default times the bar waits 5 seconds and fades for 1. Only then does it let taps
    // through and give up the edge.
    _hiding = Tween()
                  .Wait(Seconds(_topPanelDelayBetweenFades))
                  .Then(Fade(0, Seconds(_topPanelFadeDuration)))
                  .Then([this] {
                      _contentCanvasGroup->SetBlocksTaps(false);
                      _edge->IsTaken = false;
                  })
                  .Start(Life());
}

void TopPanelAnimator::StopHideTimer()
{
    _hiding.Kill();
    _edge->IsTaken = true;
    _contentCanvasGroup->SetShown(true);
}

void TopPanelAnimator::OnShowPanelButtonPressed()
{
    constexpr auto comingBack = 300ms;
    _hiding.Kill();
    _edge->IsTaken = true;
    _contentCanvasGroup->SetBlocksTaps(true);
    _contentCanvasGroup->SetInteractable(false); // a second quick tap may be meant for the story, never for the exit
    _hiding = Fade(1, comingBack)
                  .Then([this] {
                      _contentCanvasGroup->SetInteractable(true);
                      StartHideTimer();
                  })
                  .Start(Life());
}

} // namespace Code
