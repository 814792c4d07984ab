#pragma once

#include "platform/Behaviour.h"

#include <QQmlComponent>

#include <map>

namespace Code {

// Particles of one kind over a background: rain, sparks, dust.
class BackgroundParticlesTypeContainer : public Behaviour
{
    Q_OBJECT
public:
    // What runs already goes on.
    virtual void Enable() = 0;
    // Forced, those in the air vanish at once.
    virtual void Disable(bool forceStop) = 0;
};

// The templates of the particles that are wanted, by the number of their kind.
using ParticlesTemplates = std::map<int, QQmlComponent*>;

// What a screen asks of its particles; `UpdateParticles` brings the answer to its background.
struct BackgroundParticlesArgs
{
    bool AreParticlesEnabled = false;
    bool ForceStop = false;
    std::vector<int> ParticleTypes;
    std::function<void(const ParticlesTemplates& containers, bool forceStop)> UpdateParticles;
};

} // namespace Code
