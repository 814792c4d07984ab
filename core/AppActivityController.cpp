/*
 * Counts sessions in the preferences and passes on the system's pause changes. Initialize
 * subscribes, reads the stored count and adds the launch; later each return from the background
 * adds one more. A stored 41 thus becomes 42 at launch and 43 after the first counted return.
 */
#include "core/AppActivityController.h"

#include "platform/Log.h"
#include "platform/Preferences.h"

#include <limits>

namespace Code {

namespace {

const QString SESSION_COUNT_KEY = "AppSessionCount";

}

void AppActivityController::Construct(AppLife& life, Preferences& preferences)
{
    _life = &life;
    _preferences = &preferences;
}

void AppActivityController::Initialize()
{
    _pauses = _life->PauseChanged.Subscribe([this](bool isPaused) { OnPause(isPaused); });
    if (ReadSessionCount())
        IncreaseAndSaveSessionCount();
}

// False when what is stored isn't a number; it is left alone until the next session.
bool AppActivityController::ReadSessionCount()
{
    if (!_preferences->HasKey(SESSION_COUNT_KEY))
        return true;
    const auto stored = _preferences->GetString(SESSION_COUNT_KEY);
    if (stored.isEmpty()) {
        Log::Error("There is no saved value.");
        return true;
    }
    bool isNumber = false;
    _sessionCount = stored.toLongLong(&isNumber);
    if (!isNumber)
        Log::Error("Not a number: " + stored);
    // Starting again from 0 keeps the increment that follows from overflowing.
    if (_sessionCount == std::numeric_limits<qint64>::max()) {
        _sessionCount = 0;
        Log::Error("The value has reached the maximum threshold.");
    }
    return isNumber;
}

void AppActivityController::IncreaseAndSaveSessionCount()
{
    _preferences->SetString(SESSION_COUNT_KEY, QString::number(++_sessionCount));
}

void AppActivityController::OnPause(bool isPaused)
{
    // Skipped whatever its value, else the launch could be counted twice.
    if (++_pauseCalls == 1) // the system's call at the start
        return;
    // Raised before the count goes up, so on a return the new session isn't counted yet at this
    // point.
    PauseEvent(isPaused);
    if (!isPaused)
        IncreaseAndSaveSessionCount();
}

} // namespace Code
