#pragma once

#include "features/fortune_wheel/FortuneWheelRecords.h"

namespace Code {

class PlayerPreferences;

// What the device remembers of the player's wheel.
class FortunePersistentDataStorage
{
public:
    void Construct(PlayerPreferences& preferences) { _preferences = &preferences; }

    // Whether the wheel may call the player today: it does so once a day at most.
    bool CanTriggerNotificationToday() const;
    void SaveDateNow();

    // A spin is remembered from before it is sent until its prizes have been shown. If one is still remembered later,
    // the last function tells whether the server has counted it.
    void RememberSpin(const FortuneWheelCheckResponseDto& before);
    void ForgetSpin();
    bool HasRememberedSpinCounted(const FortuneWheelCheckResponseDto& now) const;

private:
    PlayerPreferences* _preferences = nullptr;
};

} // namespace Code
