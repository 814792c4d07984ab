#pragma once

#include "platform/Container.h"

#include <QDateTime>

namespace Code {

class PlayerPreferences;
class Preferences;
class ServerClock;

// What the device remembers of the daily gifts: of each player which of them they have seen and taken.
class DailyBonusSaver
{
public:
    void Construct(Preferences& preferences, PlayerPreferences& player, ServerClock& clock)
    {
        _preferences = &preferences;
        _player = &player;
        _clock = &clock;
    }

    // Whether the player hasn't taken this day's gift yet. The days are numbered, and a number comes again.
    bool IsNewDay(int day) const;
    // Whether they have taken the subscriber's of the day that was saved last.
    bool HasPremium() const;
    // They have taken this day's gifts, which the server gave at that moment; perhaps on another device.
    void SaveTakenDay(int day, bool hasPremium, const QDateTime& givenAt);
    // This device asks for a gift, which the server calls taken from then on.
    void ExpectGift();
    bool HasExpectedSince(const QDateTime& moment) const;
    // Whether the subscriber's of today has come to a question of this device, or may have. It may come alone, later.
    void ExpectPremium(bool isExpected);
    bool IsPremiumExpected() const;

    // For testers: the gift greets at every opening of the menu, and is that of another day.
    void ForceShowingWidget(bool isForced) { Write("DailyBonusWidgetShowKey", isForced); }
    bool IsForcedShowingWidget() const;
    void SetOffset(int days) { Write("DailyBonusSavedOffsetKey", days); }
    int GetOffset() const;

private:
    void Write(const char* key, int value);

    Preferences* _preferences = nullptr;
    PlayerPreferences* _player = nullptr;
    ServerClock* _clock = nullptr;
};

} // namespace Code
