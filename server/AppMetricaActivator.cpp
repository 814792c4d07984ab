#include "server/AppMetricaActivator.h"

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Preferences.h"
#include "platform/services/IAppMetrica.h"
#include "server/AnalyticsEvent.h"

namespace Code {

namespace {

// Of the game's account there; a build for a store brings its own.
const QString API_KEY = "00000000-0000-0000-0000-000000000000";

} // namespace

void AppMetricaActivator::Construct(IAppMetrica& metrica, Preferences& preferences)
{
    _metrica = &metrica;
    _preferences = &preferences;
}

void AppMetricaActivator::Initialize()
{
    // A device with an id has played before: it is an update, not a new player.
    _metrica->Activate({.ApiKey = API_KEY, .FirstActivationAsUpdate = _preferences->HasKey("device_id")});
    AnalyticsEvent::SendTo(_metrica);
    _errors = Log::Listen([metrica = _metrica, &loop = FrameLoop::Current()](const Log::Line& line) {
        if (line.level == LogLevel::Error)
            loop.Post([metrica, text = line.text, trace = line.trace] { metrica->ReportError(text, trace); });
    });
}

void AppMetricaActivator::Dispose()
{
    _errors.End();
    AnalyticsEvent::SendTo(nullptr);
}

} // namespace Code
