#pragma once

#include "story/model/SlideEffects.h"

namespace Code {

// The effects as slides have them, and what running them needs besides.
struct ShakeConfig : ShakeModel
{
    bool IsShakeDelayed = false;
    float DelayDuration = 0;
};
using GlitchConfig = GlitchModel;
using GradientConfig = GradientModel;
using FlashConfig = FlashModel;
using BlurConfig = BlurModel;
using ZoomConfig = ZoomModel;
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

// Which effects begin now, and which lasting ones end.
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
