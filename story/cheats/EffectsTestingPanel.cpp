#include "story/cheats/EffectsTestingPanel.h"

#include "platform/Log.h"

namespace Code {

using namespace EffectsParamsBuilder;

void EffectsTestingPanel::Send(const EffectsParams& request)
{
    if (!_stage)
        return Log::Error("StoryScreen.Bg property is null");
    _stage->Background().SetEffects(request);
    _stage->Background().SetPostProcessEffect(request);
    _stage->SetOverlayEffect(request);
}

void EffectsTestingPanel::Switch(bool& effect, const EffectsParams& on, StopMask off)
{
    effect = !effect;
    emit changed();
    Send(effect ? on : WithStop({}, off));
}

void EffectsTestingPanel::shake()
{
    Send(WithShake({}, 1, 2, false, 0));
}

void EffectsTestingPanel::zoom()
{
    Send(WithZoom({}, ZoomPivot::Center, 1.5F, 2));
}

void EffectsTestingPanel::flash()
{
    Send(WithFlash({}, Qt::blue, 1.5F, 1.5F));
}

void EffectsTestingPanel::switchGlitch()
{
    Switch(_isGlitchEnabled, WithGlitch({}, 6, 2), StopMask::Glitch);
}

void EffectsTestingPanel::switchGradient()
{
    Switch(_isGradientEnabled, WithGradient({}, Qt::red, _isImpulse, 1), StopMask::Gradient);
}

void EffectsTestingPanel::switchGrayscale()
{
    Switch(_isGrayscaleEnabled, WithGrayscale({}, 1, 1), StopMask::Grayscale);
}

void EffectsTestingPanel::switchBlur()
{
    Switch(_isBlurEnabled, WithBlur({}, 12), StopMask::Blur);
}

} // namespace Code
