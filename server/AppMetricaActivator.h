#pragma once

#include "platform/Container.h"
#include "platform/Event.h"

namespace Code {

class IAppMetrica;
class LogCollector;
class Preferences;

// Starts the analytics service before anything else runs; from then on it hears of every event and every error.
class AppMetricaActivator : public IInitializable, public IDisposable
{
public:
    void Construct(IAppMetrica& metrica, Preferences& preferences, LogCollector& logs);
    void Initialize() override;
    void Dispose() override;

private:
    IAppMetrica* _metrica = nullptr;
    Preferences* _preferences = nullptr;
    LogCollector* _logs = nullptr;
    Subscription _errors;
};

} // namespace Code
