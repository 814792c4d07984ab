/*
 * Hands out the effect for a type of transition, made at the first request and kept in the cache.
 */
#pragma once

#include "story/stage/transitions/ITransitionEffect.h"

#include <map>

namespace Code {

class CrossfadeTransitionEffect : public ITransitionEffect
{
public:
    TransitionType Type() const override { return TransitionType::Crossfade; }
    void Apply(const QImage& texA, const QImage& texB, double progress, BackgroundPicture& target) override
    {
        target.Mix(texA, texB, progress);
    }
};

// Each effect is made once.
class TransitionEffectFactory
{
public:
    ITransitionEffect& Get(TransitionType type);

private:
    // Owned here: running tweens hold references to the effects, so the factory must outlive them.
    std::map<TransitionType, std::unique_ptr<ITransitionEffect>> _cache;
};

} // namespace Code
