/*
 * Builds the request that tells a picture which effects begin and which lasting ones end.
 * Calculate derives it from two neighbouring slides, while the With functions add one thing to a
 * request made by hand. They take the request by value, so the caller's own stays as it was and
 * calls can be nested.
 */
#include "story/stage/effects/EffectsParams.h"

namespace Code {

namespace EffectsParamsBuilder {

EffectsParams WithShake(EffectsParams p, float duration, int strength, bool isShakeDelayed, float delayDuration)
{
    p.Shake = {{duration, strength}, isShakeDelayed, delayDuration};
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
    // Stops add up where the other functions replace: Glitch (1) and then Blur (4) leave 5, which
    // contains both.
    p.Stop = p.Stop | mask;
    return p;
}

} // namespace EffectsParamsBuilder

EffectsParams EffectsParamsConfigurator::Calculate(const std::optional<SlideEffectsModel>& previous,
    const std::optional<SlideEffectsModel>& current, bool isShakeDelayed, float delayDuration)
{
    EffectsParams effects;
    if (current && current->IsEnabled) {
        effects = {.Glitch = current->Glitch,
            .Gradient = current->Gradient,
            .Zoom = current->Zoom,
            .Blur = current->Blur,
            .Flash = current->Flash};
        if (current->Shake)
            effects.Shake = {*current->Shake, isShakeDelayed, delayDuration};
    }
    // Takes a pointer to a member, and is generic because each effect has its own type. Unary *
    // binds tighter than .*, so `*previous.*effect` is the optional inside the previous model.
    // Shake and zoom have no flag in StopMask and are not asked about.
    const auto stopIfGone = [&](auto SlideEffectsModel::* effect, StopMask mask) {
        if (previous && *previous.*effect && !(current && *current.*effect))
            effects = EffectsParamsBuilder::WithStop(effects, mask);
    };
    stopIfGone(&SlideEffectsModel::Glitch, StopMask::Glitch);
    stopIfGone(&SlideEffectsModel::Gradient, StopMask::Gradient);
    stopIfGone(&SlideEffectsModel::Blur, StopMask::Blur);
    stopIfGone(&SlideEffectsModel::Flash, StopMask::FlashOverlay);
    return effects;
}

} // namespace Code
