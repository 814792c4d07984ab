#include "save/SettingsSaverService.h"

#include "platform/Json.h"
#include "platform/Log.h"
#include "platform/Preferences.h"

namespace Code {

namespace {

constexpr auto SETTINGS_KEY = "User_Settings";
constexpr auto SOUND_STATE_KEY = "SoundState";
constexpr auto FONT_SIZE_KEY = "FontSize";
constexpr auto PROGRESS_BUTTON_STATE_KEY = "ProgressButtonState";
constexpr int StandardFontSize = 45;

} // namespace

void SettingsSaverService::Initialize()
{
    try {
        const auto saved = Json::Read<Json::Value>(_preferences->GetString(SETTINGS_KEY));
        if (saved && saved->IsObject())
            _settings = *saved;
    } catch (const JsonError& error) {
        Log::Error(error.what());
    }
}

bool SettingsSaverService::GetSavedSoundState() const
{
    return _settings[SOUND_STATE_KEY].Bool(true);
}
void SettingsSaverService::SaveSoundState(bool isOn)
{
    Save(SOUND_STATE_KEY, isOn);
}

int SettingsSaverService::GetSavedReplicaFontSize() const
{
    const auto& saved = _settings[FONT_SIZE_KEY];
    if (saved.IsNull())
        return StandardFontSize;
    bool isNumber = false;
    const int size = saved.Text().toInt(&isNumber);
    if (!isNumber)
        Log::Error("The value cannot be converted.The standard value of 45 will be used");
    return isNumber ? size : StandardFontSize;
}
void SettingsSaverService::SaveReplicaFontSize(int size)
{
    Save(FONT_SIZE_KEY, size);
    ReplicaFontSizeChanged(size);
}

bool SettingsSaverService::GetSavedProgressButtonState() const
{
    return _settings[PROGRESS_BUTTON_STATE_KEY].Bool(true);
}
void SettingsSaverService::SaveProgressButtonState(bool isShow)
{
    Save(PROGRESS_BUTTON_STATE_KEY, isShow);
}

void SettingsSaverService::Save(const QString& key, Json::Value value)
{
    _settings.Set(key, std::move(value));
    _preferences->SetString(SETTINGS_KEY, Json::Write(_settings));
}

} // namespace Code
