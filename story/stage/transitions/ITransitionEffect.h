#pragma once

#include "story/stage/transitions/RenderTexturePool.h"
#include "story/stage/transitions/TransitionRequest.h"

namespace Code {

// How one picture turns into another.
class ITransitionEffect
{
public:
    virtual ~ITransitionEffect() = default;
    virtual TransitionType Type() const = 0;
    // At 0 the first is seen, at 1 the second. A null one is transparent.
    virtual void Apply(const QImage& texA, const QImage& texB, double progress, BackgroundPicture& target) = 0;
};

} // namespace Code
