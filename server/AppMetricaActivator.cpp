#include "server/AppMetricaActivator.h"

#include "core/LogCollector.h"
#include "platform/Preferences.h"
#include "platform/services/IAppMetrica.h"
#include "server/AnalyticsEvent.h"

namespace Code {

namespace {

// The game's account with the analytics service. A build for a store brings its own.
const QString API_KEY = "00000000-0000-0000-0000-000000000000";

} // namespace

void AppMetricaActivator::Construct(IAppMetrica& metrica, Preferences& preferences, LogCollector& logs)
{
    _metrica = &metrica;
    _preferences = &preferences;
    _logs = &logs;
}

void AppMetricaActivator::Initialize()
{
    // A device with an id has played before: it is an update, not a new player.
    _metrica->Activate({.ApiKey = API_KEY, .FirstActivationAsUpdate = _preferences->HasKey("device_id")});
    AnalyticsEvent::SendTo(_metrica);
    _errors =
        _logs->LogAddedEvent.Subscribe([this](const Log::Line& line) { _metrica->ReportError(line.text, line.trace); });
}

void AppMetricaActivator::Dispose()
{
    _errors.End();
    AnalyticsEvent::SendTo(nullptr);
}

} // namespace Code
