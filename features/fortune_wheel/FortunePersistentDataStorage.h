#pragma once

#include "features/fortune_wheel/FortuneWheelRecords.h"

namespace Code {

class PlayerPreferences;

// What the device remembers of the player's wheel.
class FortunePersistentDataStorage
{
public:
    void Construct(PlayerPreferences& preferences) { _preferences = &preferences; }

    // The wheel calls once a day at most.
    bool CanTriggerNotificationToday() const;
    void SaveDateNow();

    // From before a spin is sent until its prizes have been shown. Whoever finds one later looks whether it has
    // counted.
    void RememberSpin(const FortuneWheelCheckResponseDto& before);
    void ForgetSpin();
    bool HasRememberedSpinCounted(const FortuneWheelCheckResponseDto& now) const;

private:
    PlayerPreferences* _preferences = nullptr;
};

} // namespace Code
