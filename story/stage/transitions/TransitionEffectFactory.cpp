#include "story/stage/transitions/TransitionEffectFactory.h"

namespace Code {

ITransitionEffect& TransitionEffectFactory::Get(TransitionType type)
{
    auto& effect = _cache[type];
    if (!effect)
        effect = std::make_unique<CrossfadeTransitionEffect>(); // there is no other yet
    return *effect;
}

} // namespace Code
