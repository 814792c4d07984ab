/*
 * Keeps the player's settings as one JSON object in the preferences. Initialize reads it, the
 * getters answer from _settings, and each change goes through Save, which writes the whole object
 * again.
 */
#include "save/SettingsSaverService.h"

#include "platform/Json.h"
#include "platform/Log.h"
#include "platform/Preferences.h"

#include <QMetaEnum>

namespace Code {

namespace {

constexpr auto SETTINGS_KEY = "User_Settings";
constexpr auto FONT_SIZE_KEY = "FontSize";
constexpr int StandardFontSize = 45;

QString KeyOf(Switches::Name name)
{
    // The enumerator's name is the key, so renaming one loses what was saved under the old name.
    return QMetaEnum::fromType<Switches::Name>().valueToKey(name);
}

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

bool SettingsSaverService::IsOn(Switches::Name name) const
{
    // A switch that was never saved is on.
    return _settings[KeyOf(name)].Bool(true);
}
void SettingsSaverService::Switch(Switches::Name name, bool isOn)
{
    Save(KeyOf(name), isOn);
}

int SettingsSaverService::GetSavedReplicaFontSize() const
{
    const auto& saved = _settings[FONT_SIZE_KEY];
    if (saved.IsNull())
        return StandardFontSize;
    bool isNumber = false;
    // toInt gives 0 on failure, so only the flag tells that from a saved 0.
    const int size = saved.Text().toInt(&isNumber);
    if (!isNumber)
        Log::Error("The value cannot be converted.The standard value of 45 will be used");
    return isNumber ? size : StandardFontSize;
}
void SettingsSaverService::SaveReplicaFontSize(int size)
{
    Save(FONT_SIZE_KEY, size);
    // Raised after Save, so a listener that asks for the size gets the new one.
    ReplicaFontSizeChanged(size);
}

void SettingsSaverService::Save(const QString& key, Json::Value value)
{
    _settings.Set(key, std::move(value));
    _preferences->SetString(SETTINGS_KEY, Json::Write(_settings), Preferences::Kind::Players);
}

} // namespace Code
