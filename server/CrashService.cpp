/*
 * Keeps two marks in the preferences, one for a start and one for a pause, and judges the last run
 * by them: started but not paused at its end counts as a crash.
 */
#include "server/CrashService.h"

#include "platform/Preferences.h"

namespace Code {

namespace {

const QString APPLICATION_START_DATA_KEY = "Application_Start_Data";
const QString APPLICATION_QUIT_DATA_KEY = "Application_Quit_Data";

} // namespace

void CrashService::Construct(AppLife& life, Preferences& preferences)
{
    _life = &life;
    _preferences = &preferences;
}

void CrashService::Initialize()
{
    // Must be read before the marks are set for this run.
    _isApplicationCrash =
        _preferences->GetInt(APPLICATION_START_DATA_KEY) == 1 && _preferences->GetInt(APPLICATION_QUIT_DATA_KEY) == 0;
    _preferences->SetInt(APPLICATION_START_DATA_KEY, 1);
    _preferences->SetInt(APPLICATION_QUIT_DATA_KEY, 0);
    _preferences->Save();
    _pauses = _life->PauseChanged.Subscribe([this](bool isPaused) {
        // Coming back to the foreground clears the mark again, so a later crash is noticed.
        _preferences->SetInt(APPLICATION_QUIT_DATA_KEY, isPaused);
        _preferences->Save();
    });
}

} // namespace Code
