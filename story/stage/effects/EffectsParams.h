#pragma once

#include "story/model/SlideEffects.h"

namespace Code {

struct ShakeConfig
{
    float Duration = 0;
    int Strength = 0;
    bool IsShakeDelayed = false;
    float DelayDuration = 0;
};
struct GlitchConfig
{
    float Speed = 0;
    float Amplitude = 0;
};
struct GradientConfig
{
    QColor Color;
    bool IsImpulse = false;
    float Frequency = 0; // pulses a second
};
// Speeds are in parts of the whole way a second.
struct FlashConfig
{
    QColor Color;
    float ShowSpeed = 0;
    float FadeSpeed = 0;
};
struct BlurConfig
{
    float Strength = 0;
};
struct ZoomConfig
{
    ZoomPivot Pivot = ZoomPivot::Center;
    float Speed = 0;
    float Strength = 0;
};
struct GrayscaleConfig
{
    float Intensity = 0;
    float Duration = 0;
};

// Effects that last until somebody ends them.
enum class StopMask
{
    None = 0,
    Glitch = 1,
    Gradient = 2,
    Blur = 4,
    Grayscale = 8,
    FlashOverlay = 16,
    All = 31
};
constexpr StopMask operator|(StopMask a, StopMask b)
{
    return StopMask(int(a) | int(b));
}
constexpr bool Contains(StopMask mask, StopMask one)
{
    return (int(mask) & int(one)) != 0;
}

// What begins and what ends.
struct EffectsParams
{
    std::optional<ShakeConfig> Shake;
    std::optional<GlitchConfig> Glitch;
    std::optional<GradientConfig> Gradient;
    std::optional<ZoomConfig> Zoom;
    std::optional<BlurConfig> Blur;
    std::optional<FlashConfig> Flash;
    std::optional<GrayscaleConfig> Grayscale;
    StopMask Stop = StopMask::None;
};

// Each returns a copy with one thing more.
namespace EffectsParamsBuilder {
EffectsParams WithShake(EffectsParams p, float duration, int strength, bool isShakeDelayed, float delayDuration);
EffectsParams WithGlitch(EffectsParams p, float speed, float amplitude);
EffectsParams WithGradient(EffectsParams p, const QColor& color, bool isImpulse, float frequency);
EffectsParams WithFlash(EffectsParams p, const QColor& color, float showSpeed, float fadeSpeed);
EffectsParams WithBlur(EffectsParams p, float strength);
EffectsParams WithZoom(EffectsParams p, ZoomPivot pivot, float speed, float strength);
EffectsParams WithGrayscale(EffectsParams p, float intensity, float duration);
EffectsParams WithStop(EffectsParams p, StopMask mask);
} // namespace EffectsParamsBuilder

namespace EffectsParamsConfigurator {
// From one slide to the next: its effects begin, those that it no longer has end.
EffectsParams Calculate(const std::optional<SlideEffectsModel>& previous,
    const std::optional<SlideEffectsModel>& current, bool isShakeDelayed, float delayDuration);
} // namespace EffectsParamsConfigurator

} // namespace Code
