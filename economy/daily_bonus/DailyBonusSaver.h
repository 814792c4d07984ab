#pragma once

#include "platform/Container.h"

namespace Code {

class PlayerPreferences;
class Preferences;

// What the device remembers of the daily gifts: of each player which of them they have seen and taken.
class DailyBonusSaver
{
public:
    void Construct(Preferences& preferences, PlayerPreferences& player)
    {
        _preferences = &preferences;
        _player = &player;
    }

    // Whether the player hasn't seen this day's gift yet. The days are numbered, and a number comes again.
    bool IsNewDay(int day) const;
    void SaveDay(int day);
    // Of the day that was saved last: whether they have seen the subscriber's gift, which then is still to be taken.
    bool HasPremium() const;
    void SetPremium();
    // Whether all that they saw was taken.
    bool IsClaimed() const;
    void RecordClaim();
    // The player has seen and taken this day's gifts elsewhere.
    void SaveTakenDay(int day, bool hasPremium);
    // What this device has asked for since a day was saved last wasn't seen yet, though the server calls it taken.
    void ExpectGift();
    bool IsGiftExpected() const;

    // For testers: the gift greets at every opening of the menu, and is that of another day.
    void ForceShowingWidget(bool isForced) { Write("DailyBonusWidgetShowKey", isForced); }
    bool IsForcedShowingWidget() const;
    void SetOffset(int days) { Write("DailyBonusSavedOffsetKey", days); }
    int GetOffset() const;

private:
    void Write(const char* key, int value);

    Preferences* _preferences = nullptr;
    PlayerPreferences* _player = nullptr;
};

} // namespace Code
