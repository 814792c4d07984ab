/*
 * Builds the tweens with which a popup comes and goes. The scale, the fade of the body and, if
 * asked for, that of the blackout run side by side, and the returned task stands for the whole.
 */
#include "ui/popups/SimpleFadeScaleAnimation.h"

#include "platform/Tween.h"

namespace Code {

namespace {

Tween Fade(CanvasGroup& group, double to, Seconds duration, QEasingCurve ease)
{
    // Starts from the present alpha, so hiding a half-shown popup goes on from there without a
    // jump. The group must outlive the tween, which holds a reference to it.
    return Tween(group.Alpha(), to, duration, [&group](double alpha) { group.SetAlpha(alpha); }, ease);
}

Tween Scale(QQuickItem& box, double to, Seconds duration, QEasingCurve ease)
{
    return Tween(box.scale(), to, duration, [&box](double scale) { box.setScale(scale); }, ease);
}

} // namespace

Task<> SimpleFadeScaleAnimation::ShowAnimation(PopupAnimationParams params, bool showBlackout, std::stop_token life)
{
    // Both resets come before the tweens are built, because those read their starting values then.
    // The blackout is not reset, so one that is already dark stays dark.
    params.BodyCanvasGroup.SetAlpha(0);
    params.BodyTransform.setScale(_startScale);
    auto coming = Scale(params.BodyTransform, 1, _showDuration, QEasingCurve::OutSine);
    if (showBlackout)
        coming.And(Fade(params.BlackoutCanvasGroup, 1, _showDuration, QEasingCurve::OutCubic));
    coming.And(
        Tween().Wait(SHOW_SCALE_DELAY).Then(Fade(params.BodyCanvasGroup, 1, _showDuration, QEasingCurve::OutCubic)));
    return coming.Start(life).Ended();
}

Task<> SimpleFadeScaleAnimation::HideAnimation(PopupAnimationParams params, bool hideBlackout, std::stop_token life)
{
    auto going = Scale(params.BodyTransform, _hideScale, _hideDuration, QEasingCurve::InCubic);
    if (hideBlackout)
        going.And(Fade(params.BlackoutCanvasGroup, 0, _hideDuration, QEasingCurve::InCubic));
    going.And(Fade(params.BodyCanvasGroup, 0, _hideDuration, QEasingCurve::InCubic));
    return going.Start(life).Ended();
}

} // namespace Code
