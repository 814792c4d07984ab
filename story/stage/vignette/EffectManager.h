#pragma once

#include "platform/Behaviour.h"
#include "story/model/SlideEffects.h"

namespace Code {

// Draws the eye to the middle of the whole picture, people included: its edges blur, its colours pale.
class EffectManager : public Behaviour
{
    Q_OBJECT
    QML_NAMED_ELEMENT(EffectManagerBehaviour)
public:
    void SetActiveAllEffect(EffectImpactLevel level);
};

} // namespace Code
