/*
 * Turns an impact level into a vignette's radius, strength and paleness, and fades each towards
 * its new value. Every fade goes through Fade, with a routine per value, so that the values can
 * move at different speeds.
 */
#include "story/stage/vignette/EffectManager.h"

namespace Code {

namespace {

struct Impact
{
    double fadeRadius, intensity, paleness;
    Seconds time;
};

Impact ImpactOf(EffectImpactLevel level)
{
    switch (level) {
    case EffectImpactLevel::Strong: return {0.65, 1, 1, 5s};
    case EffectImpactLevel::Medium: return {0.55, 0.8, 0.4, 1s / 0.6};
    case EffectImpactLevel::Poor: return {0.4, 0.65, 0, 1s};
    default: return {0.4, 0, 0, 1s};
    }
}

} // namespace

void EffectManager::SetActiveAllEffect(EffectImpactLevel level)
{
    if (level == _level)
        return;
    const auto before = ImpactOf(std::exchange(_level, level)), now = ImpactOf(level);
    // Out of nothing the radius jumps, as no vignette is seen yet; towards nothing it stays while
    // the strength fades.
    if (now.intensity > 0)
        Fade(_fadeRadius, now.fadeRadius, before.intensity > 0 ? now.time : 0s, _opening);
    // Fading out takes the time of the level that is left: from Strong to None, 5 seconds.
    Fade(_intensity, now.intensity, now.intensity > 0 ? now.time : before.time, _blurring);
    Fade(_paleness, now.paleness, now.paleness > 0 ? now.time : before.time, _paling);
}

void EffectManager::FadeToGrey(double amount, Seconds duration)
{
    Fade(_endGrey, amount, duration, _ending);
}

// The tween writes through the reference later on, so value must be a member, not a local.
void EffectManager::Fade(double& value, double wanted, Seconds duration, Routine& routine)
{
    Tween(value, wanted, duration, [this, &value](double now) {
        value = now;
        emit changed();
    }).Start(routine.Restart());
}

} // namespace Code
