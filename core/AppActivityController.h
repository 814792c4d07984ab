#pragma once

#include "platform/AppLife.h"
#include "platform/Container.h"

namespace Code {

class Preferences;

// Counts the sessions: each launch, and each return from the background.
class AppActivityController : public IInitializable
{
public:
    void Construct(AppLife& life, Preferences& preferences);
    void Initialize() override;

    // True when the game goes to the background, false when it comes back.
    Event<bool> PauseEvent;
    qint64 SessionCount() const { return _sessionCount; }
    void IncreaseAndSaveSessionCount();

private:
    bool ReadSessionCount();
    void OnPause(bool isPaused);

    AppLife* _life = nullptr;
    Preferences* _preferences = nullptr;
    Subscription _pauses;
    qint64 _sessionCount = 0;
    int _pauseCalls = 0;
};

} // namespace Code
