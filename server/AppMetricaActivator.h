#pragma once

#include "platform/Container.h"
#include "platform/Event.h"

namespace Code {

class IAppMetrica;
class Preferences;

// Starts the analytics service before anything else runs; from then on it hears of every event and every error.
class AppMetricaActivator : public IInitializable, public IDisposable
{
public:
    void Construct(IAppMetrica& metrica, Preferences& preferences);
    void Initialize() override;
    void Dispose() override;

private:
    IAppMetrica* _metrica = nullptr;
    Preferences* _preferences = nullptr;
    Subscription _errors;
};

} // namespace Code
