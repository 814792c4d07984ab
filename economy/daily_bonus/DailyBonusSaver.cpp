/*
 * Keeps what a player has taken and asked for in PlayerPreferences, and the testers' settings in
 * Preferences. SaveTakenDay writes the day, the moment and the premium mark together, and IsNewDay
 * and HasPremium judge by them later. Moments are stored as text, in milliseconds since the epoch.
 */
#include "economy/daily_bonus/DailyBonusSaver.h"

#include "platform/Preferences.h"
#include "save/PlayerPreferences.h"
#include "server/ServerClock.h"

namespace Code {

namespace {

const QString DAY_KEY = "DailyBonusDay";
const QString SEEN_KEY = "DailyBonusSeenAt";
const QString PREMIUM_KEY = "DailyBonusPremiumKey";
const QString EXPECTED_KEY = "DailyBonusExpectedAt";
const QString PREMIUM_EXPECTED_KEY = "DailyBonusPremiumExpectedOn";

} // namespace

// Until the same number returns, at least a whole day has passed without the player.
bool DailyBonusSaver::IsNewDay(int day) const
{
    constexpr Seconds wholeDay = 24h;
    // Text that holds no number reads as 0, which makes the time passed far longer than a day, so
    // any day is new.
    const qint64 passed = _clock->Now().toMSecsSinceEpoch() - _player->GetString(SEEN_KEY).toLongLong();
    return day != _player->GetInt(DAY_KEY) || passed >= wholeDay / 1ms;
}

bool DailyBonusSaver::HasPremium() const
{
    return _player->GetInt(PREMIUM_KEY) == 1;
}

void DailyBonusSaver::SaveTakenDay(int day, bool hasPremium, const QDateTime& givenAt)
{
    // Has to come before the two writes below, since IsNewDay compares with the day and moment
    // saved earlier. Saving day 3 again within 24 hours without premium keeps an earlier mark;
    // going on to day 4 without premium clears it.
    _player->SetInt(PREMIUM_KEY, hasPremium || (HasPremium() && !IsNewDay(day)));
    _player->SetInt(DAY_KEY, day);
    _player->SetString(SEEN_KEY, QString::number(givenAt.toMSecsSinceEpoch()));
}

void DailyBonusSaver::ExpectGift()
{
    _player->SetString(EXPECTED_KEY, QString::number(_clock->Now().toMSecsSinceEpoch()));
}
bool DailyBonusSaver::HasExpectedSince(const QDateTime& moment) const
{
    return _player->GetString(EXPECTED_KEY).toLongLong() >= moment.toMSecsSinceEpoch();
}

void DailyBonusSaver::ExpectPremium(bool isExpected)
{
    // Stored as a date, so the expectation lapses by itself once the server clock reaches another
    // day.
    _player->SetString(PREMIUM_EXPECTED_KEY, isExpected ? _clock->Now().date().toString(Qt::ISODate) : "");
}
bool DailyBonusSaver::IsPremiumExpected() const
{
    return _player->GetString(PREMIUM_EXPECTED_KEY) == _clock->Now().date().toString(Qt::ISODate);
}

bool DailyBonusSaver::IsForcedShowingWidget() const
{
    return _preferences->GetInt("DailyBonusWidgetShowKey") == 1;
}
int DailyBonusSaver::GetOffset() const
{
    return _preferences->GetInt("DailyBonusSavedOffsetKey");
}

void DailyBonusSaver::Write(const char* key, int value)
{
    _preferences->SetInt(key, value);
    _preferences->Save();
}

} // namespace Code
