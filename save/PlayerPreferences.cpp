/*
 * Stores each preference as text under a prefixed key and goes to the device for every read and
 * write, keeping no copy. An empty text counts as no value.
 */
#include "save/PlayerPreferences.h"

#include "save/SaveLoad.h"

namespace Code {

namespace {

// The prefix keeps them apart from the saves, which are in the same file.
LocalOptions Place(const QString& key)
{
    return {.PrefsKey = "preference." + key, .Kind = Preferences::Kind::Note};
}

} // namespace

bool PlayerPreferences::HasKey(const QString& key) const
{
    return !_device->LoadData(Place(key)).isEmpty();
}
QString PlayerPreferences::GetString(const QString& key, const QString& fallback) const
{
    const auto value = _device->LoadData(Place(key));
    return value.isEmpty() ? fallback : value;
}
int PlayerPreferences::GetInt(const QString& key, int fallback) const
{
    bool isNumber = false;
    // Read without a fallback, so a missing key gives an empty text, which is no number, just as
    // "12a" is none. Both end in the caller's fallback.
    const int value = GetString(key).toInt(&isNumber);
    return isNumber ? value : fallback;
}

void PlayerPreferences::SetString(const QString& key, const QString& value)
{
    auto place = Place(key);
    place.DataObject = value.toUtf8();
    _device->SaveData(place);
}
void PlayerPreferences::DeleteKey(const QString& key)
{
    _device->DeleteData(Place(key).PrefsKey);
}

} // namespace Code
