#pragma once

#include "platform/AppLife.h"
#include "platform/Container.h"

namespace Code {

class Preferences;

// Whether the last run ended without having gone to the background first.
class CrashService : public IInitializable
{
public:
    void Construct(AppLife& life, Preferences& preferences);
    void Initialize() override;
    bool IsApplicationCrash() const { return _isApplicationCrash; }

private:
    AppLife* _life = nullptr;
    Preferences* _preferences = nullptr;
    Subscription _pauses;
    bool _isApplicationCrash = false;
};

} // namespace Code
