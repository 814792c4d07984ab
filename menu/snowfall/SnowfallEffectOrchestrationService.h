#pragma once

#include "menu/snowfall/SnowfallEffect.h"
#include "platform/Container.h"

namespace Code {

// Lets it snow over the menu, as long as that stands.
class SnowfallEffectOrchestrationService : public IDisposable
{
public:
    void Construct(SnowfallEffect& factory) { _factory = &factory; }
    void Dispose() override;

    void Enable();
    void Disable();
    bool IsEnabled() const { return _effect && _isEnabled; }

private:
    SnowfallEffect* _factory = nullptr;
    Ref<ParticlesLayer> _effect;
    bool _isEnabled = false;
};

} // namespace Code
