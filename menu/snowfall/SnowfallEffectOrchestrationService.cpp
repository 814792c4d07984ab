#include "menu/snowfall/SnowfallEffectOrchestrationService.h"

namespace Code {

void SnowfallEffectOrchestrationService::Enable()
{
    if (!_effect)
        _effect = &_factory->Create();
    _effect->Enable();
    _isEnabled = true;
}

// Ends the snow, but what is in the air still comes down.
void SnowfallEffectOrchestrationService::Disable()
{
    if (_effect)
        _effect->Disable(false);
    _isEnabled = false;
}

void SnowfallEffectOrchestrationService::Dispose()
{
    if (_effect)
        _effect->Destroy();
}

} // namespace Code
