/*
 * Keeps two entries in the player preferences: when the last notification was, and how the wheel
 * stood before a spin. The latter is a string of three numbers that the HasRemembered methods take
 * apart by position and compare with a newer check, so writer and readers must agree on the order.
 */
#include "features/fortune_wheel/FortunePersistentDataStorage.h"

#include "features/fortune_wheel/FortuneWheelPrizes.h"
#include "platform/FrameLoop.h"
#include "save/PlayerPreferences.h"

namespace Code {

namespace {

constexpr auto LAST_NOTIFICATION_DATE_KEY = "Fortune_LastNotificationDate";
constexpr auto UNSHOWN_SPIN_KEY = "Fortune_UnshownSpin";

} // namespace

bool FortunePersistentDataStorage::CanTriggerNotificationToday() const
{
    if (!_preferences->HasKey(LAST_NOTIFICATION_DATE_KEY))
        return true;
    const auto last = QDateTime::fromString(_preferences->GetString(LAST_NOTIFICATION_DATE_KEY), Qt::ISODateWithMs);
    // If the last day is later than today, the device's clock was ahead then.
    return last.isValid() && last.toUTC().date() != FrameLoop::Current().Now().date();
}

void FortunePersistentDataStorage::SaveDateNow()
{
    _preferences->SetString(LAST_NOTIFICATION_DATE_KEY, FrameLoop::Current().Now().toString(Qt::ISODateWithMs));
}

void FortunePersistentDataStorage::RememberSpin(const FortuneWheelCheckResponseDto& before)
{
    // With 2 spins today, 7 on the rage bar and a choice open, this stores "2 7 1".
    _preferences->SetString(UNSHOWN_SPIN_KEY,
        QString("%1 %2 %3").arg(before.spins_today).arg(before.rage_value).arg(int(before.must_select)));
}

void FortunePersistentDataStorage::ForgetSpin()
{
    _preferences->DeleteKey(UNSHOWN_SPIN_KEY);
}

bool FortunePersistentDataStorage::HasRememberedSpinCounted(const FortuneWheelCheckResponseDto& now) const
{
    const auto before = _preferences->GetString(UNSHOWN_SPIN_KEY);
    // Nothing is remembered, so there is no spin that could have counted.
    if (before.isEmpty())
        return false;
    // The number of today's spins begins anew at midnight, that on the rage bar doesn't.
    return now.spins_today > before.section(' ', 0, 0).toInt() || now.rage_value != before.section(' ', 1, 1).toInt();
}

bool FortunePersistentDataStorage::HasRememberedSpinBroughtOnlyChoice(const FortuneWheelCheckResponseDto& now) const
{
    const auto before = _preferences->GetString(UNSHOWN_SPIN_KEY);
    const bool wasOneOpen = before.section(' ', 2).toInt() != 0;
    // The rage bar wraps around, and adding the maximum keeps the difference from going negative.
    // If the maximum were 10, going from 9 to 0 would give (0 - 9 + 10) % 10 = 1 spin.
    const int spins = (now.rage_value - before.section(' ', 1, 1).toInt() + FortuneRageMax) % FortuneRageMax;
    // The choice must be open now but not before, or it would stem from an earlier spin. More than
    // one spin could have brought other prizes as well.
    return !before.isEmpty() && now.must_select && !wasOneOpen && spins == 1;
}

} // namespace Code
