/*
 * Works out what the effects of a background have to do when one slide follows another. Calculate
 * starts from empty EffectsParams and lets the With functions fill in one part after another; each
 * takes the parameters by value and returns the changed copy. What the new slide has is set, and
 * what only the old one had can go into the stop mask.
 */
#include "story/stage/effects/EffectsParams.h"

namespace Code {

namespace EffectsParamsBuilder {

EffectsParams WithShake(EffectsParams p, float duration, int strength, bool isShakeDelayed, float delayDuration)
{
    p.Shake = {duration, strength, isShakeDelayed, delayDuration};
    return p;
}
EffectsParams WithGlitch(EffectsParams p, float speed, float amplitude)
{
    p.Glitch = {speed, amplitude};
    return p;
}
EffectsParams WithGradient(EffectsParams p, const QColor& color, bool isImpulse, float frequency)
{
    p.Gradient = {color, isImpulse, frequency};
    return p;
}
EffectsParams WithFlash(EffectsParams p, const QColor& color, float showSpeed, float fadeSpeed)
{
    p.Flash = {color, showSpeed, fadeSpeed};
    return p;
}
EffectsParams WithBlur(EffectsParams p, float strength)
{
    p.Blur = {strength};
    return p;
}
EffectsParams WithZoom(EffectsParams p, ZoomPivot pivot, float speed, float strength)
{
    p.Zoom = {pivot, speed, strength};
    return p;
}
EffectsParams WithGrayscale(EffectsParams p, float intensity, float duration)
{
    p.Grayscale = {intensity, duration};
    return p;
}
EffectsParams WithStop(EffectsParams p, StopMask mask)
{
    // Adds to the mask, where the other functions replace their part: Glitch and then Blur leaves
    // both set.
    p.Stop = p.Stop | mask;
    return p;
}

} // namespace EffectsParamsBuilder

EffectsParams EffectsParamsConfigurator::Calculate(const std::optional<SlideEffectsModel>& previous,
    const std::optional<SlideEffectsModel>& current, bool isShakeDelayed, float delayDuration)
{
    using namespace EffectsParamsBuilder;
    EffectsParams effects;
    // A missing or disabled slide sets no effect, but the stops below are still worked out.
    if (current && current->IsEnabled) {
        if (const auto& shake = current->Shake)
            effects = WithShake(effects, shake->Duration, shake->Strength, isShakeDelayed, delayDuration);
        if (const auto& flash = current->Flash)
            effects = WithFlash(effects, flash->Color, flash->ShowSpeed, flash->FadeSpeed);
        if (const auto& zoom = current->Zoom)
            effects = WithZoom(effects, zoom->Pivot, zoom->Speed, zoom->Strength);
        if (const auto& glitch = current->Glitch)
            effects = WithGlitch(effects, glitch->Speed, glitch->Amplitude);
        if (const auto& gradient = current->Gradient)
            effects = WithGradient(effects, gradient->Color, gradient->Impulse, gradient->Frequency);
        if (const auto& blur = current->Blur)
            effects = WithBlur(effects, blur->Strength);
    }
    const auto stopIfGone = [&](auto SlideEffectsModel::* effect, StopMask mask) {
        // The star before previous binds first: it takes the slide out of its optional, and the
        // effect found there is tested for a value. Glitch and Blur before and only Blur now gives
        // a mask of Glitch; with no slide now, both are stopped.
        if (previous && *previous.*effect && !(current && *current.*effect))
            effects = WithStop(effects, mask);
    };
    stopIfGone(&SlideEffectsModel::Glitch, StopMask::Glitch);
    stopIfGone(&SlideEffectsModel::Gradient, StopMask::Gradient);
    stopIfGone(&SlideEffectsModel::Blur, StopMask::Blur);
    stopIfGone(&SlideEffectsModel::Flash, StopMask::FlashOverlay);
    return effects;
}

} // namespace Code
