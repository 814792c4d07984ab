#include "economy/daily_bonus/DailyBonusSaver.h"

#include "platform/FrameLoop.h"
#include "platform/Preferences.h"
#include "save/PlayerPreferences.h"

namespace Code {

namespace {

const QString DAY_KEY = "DailyBonusDay";
const QString SEEN_KEY = "DailyBonusSeenAt";
const QString PREMIUM_KEY = "DailyBonusPremiumKey";
const QString CLAIM_KEY = "DailyReward_Claimed";
const QString EXPECTED_KEY = "DailyBonusExpected";

qint64 Now()
{
    return FrameLoop::Current().Now().toMSecsSinceEpoch();
}

} // namespace

// Until the same number returns, at least a whole day has passed without the player.
bool DailyBonusSaver::IsNewDay(int day) const
{
    constexpr Seconds wholeDay = 24h;
    return day != _player->GetInt(DAY_KEY) || Now() - _player->GetString(SEEN_KEY).toLongLong() >= wholeDay / 1ms;
}

void DailyBonusSaver::SaveDay(int day)
{
    if (IsNewDay(day)) {
        _player->SetInt(PREMIUM_KEY, 0);
        _player->SetInt(CLAIM_KEY, 0);
    }
    _player->SetInt(EXPECTED_KEY, 0);
    _player->SetInt(DAY_KEY, day);
    _player->SetString(SEEN_KEY, QString::number(Now()));
}

bool DailyBonusSaver::HasPremium() const
{
    return _player->GetInt(PREMIUM_KEY) == 1;
}
void DailyBonusSaver::SetPremium()
{
    _player->SetInt(PREMIUM_KEY, 1);
    _player->SetInt(CLAIM_KEY, 0);
}
bool DailyBonusSaver::IsClaimed() const
{
    return _player->GetInt(CLAIM_KEY) == 1;
}
void DailyBonusSaver::RecordClaim()
{
    _player->SetInt(CLAIM_KEY, 1);
}
void DailyBonusSaver::SaveTakenDay(int day, bool hasPremium)
{
    SaveDay(day);
    if (hasPremium)
        SetPremium();
    RecordClaim();
}

void DailyBonusSaver::ExpectGift()
{
    _player->SetInt(EXPECTED_KEY, 1);
}
bool DailyBonusSaver::IsGiftExpected() const
{
    return _player->GetInt(EXPECTED_KEY) == 1;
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
