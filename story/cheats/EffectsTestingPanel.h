#pragma once

#include "platform/Behaviour.h"
#include "story/stage/Stage.h"

namespace Code {

// Fires each effect at the picture on show. The lasting ones are switched on and off.
class EffectsTestingPanel : public Behaviour
{
    Q_OBJECT
    QML_NAMED_ELEMENT(EffectsTestingPanelBehaviour)
    Q_PROPERTY(bool glitch MEMBER _isGlitchEnabled NOTIFY changed)
    Q_PROPERTY(bool gradient MEMBER _isGradientEnabled NOTIFY changed)
    Q_PROPERTY(bool grayscale MEMBER _isGrayscaleEnabled NOTIFY changed)
    Q_PROPERTY(bool blur MEMBER _isBlurEnabled NOTIFY changed)
    Q_PROPERTY(bool impulse MEMBER _isImpulse NOTIFY changed) // of the next gradient
public:
    void Init(Stage& stage) { _stage = &stage; }

    Q_INVOKABLE void shake();
    Q_INVOKABLE void zoom();
    Q_INVOKABLE void flash();
    Q_INVOKABLE void switchGlitch();
    Q_INVOKABLE void switchGradient();
    Q_INVOKABLE void switchGrayscale();
    Q_INVOKABLE void switchBlur();

signals:
    void changed();

private:
    void Send(const EffectsParams& request);
    void Switch(bool& effect, const EffectsParams& on, StopMask off);

    Ref<Stage> _stage;
    bool _isGlitchEnabled = false;
    bool _isGradientEnabled = false;
    bool _isGrayscaleEnabled = false;
    bool _isBlurEnabled = false;
    bool _isImpulse = false;
};

} // namespace Code
