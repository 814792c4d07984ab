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

    // A spin is remembered from before it is sent until its prizes have been shown.
    void RememberSpin(const FortuneWheelCheckResponseDto& before);
    void ForgetSpin();
    // If one is still remembered later: whether the server has counted it,
    bool HasRememberedSpinCounted(const FortuneWheelCheckResponseDto& now) const;
    // and whether it has brought nothing but an outfit that is still to be chosen.
    bool HasRememberedSpinBroughtOnlyChoice(const FortuneWheelCheckResponseDto& now) const;

private:
    PlayerPreferences* _preferences = nullptr;
};

} // namespace Code
