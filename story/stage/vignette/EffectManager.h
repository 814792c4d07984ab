#pragma once

#include "platform/Behaviour.h"
#include "platform/Routine.h"
#include "platform/Tween.h"
#include "story/model/SlideEffects.h"

namespace Code {

// What is done to the whole picture, people included. A vignette draws the eye to the middle: the edges blur, the
// colours pale. At a chapter's end all colour goes.
class EffectManager : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(double intensity MEMBER _intensity NOTIFY changed)
    Q_PROPERTY(double fadeRadius MEMBER _fadeRadius NOTIFY changed)
    Q_PROPERTY(double grey READ Grey NOTIFY changed)
    Q_PROPERTY(bool isHidden MEMBER _isHidden NOTIFY changed)
    QML_NAMED_ELEMENT(EffectManagerBehaviour)
public:
    void SetActiveAllEffect(EffectImpactLevel level);
    void FadeToGrey(double amount, Seconds duration);
    // Shows neither as long as something else, such as the wardrobe, is on the stage.
    void Hide(bool isHidden)
    {
        _isHidden = isHidden;
        emit changed();
    }

    // The vignette and the chapter's end each have their own; the greater one shows.
    double Grey() const { return std::max(_paleness, _endGrey); }

signals:
    void changed();

private:
    void Fade(double& value, double wanted, Seconds duration, Routine& routine);

    EffectImpactLevel _level = EffectImpactLevel::None;
    double _intensity = 0;
    double _fadeRadius = 0.38; // of the clear middle
    double _paleness = 0;
    double _endGrey = 0;
    bool _isHidden = false;
    Routine _opening, _blurring, _paling, _ending;
};

} // namespace Code
