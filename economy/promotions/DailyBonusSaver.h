#pragma once

#include "platform/Preferences.h"

namespace Code {

// What the device remembers of the daily gifts.
class DailyBonusSaver
{
public:
    void Construct(Preferences& preferences) { _preferences = &preferences; }

    // For testers: the gift greets at every opening of the menu, and is that of another day.
    void ForceShowingWidget(bool isForced) { Write("DailyBonusWidgetShowKey", isForced); }
    bool IsForcedShowingWidget() const { return _preferences->GetInt("DailyBonusWidgetShowKey") == 1; }
    void SetOffset(int days) { Write("DailyBonusSavedOffsetKey", days); }
    int GetOffset() const { return _preferences->GetInt("DailyBonusSavedOffsetKey"); }

private:
    void Write(const char* key, int value)
    {
        _preferences->SetInt(key, value);
        _preferences->Save();
    }

    Preferences* _preferences = nullptr;
};

} // namespace Code
