/*
 * Keeps a count of viewed advertisements as JSON in Preferences; LoadPlayerPrefs has to run before
 * the first update, or counting starts again from 0.
 */
#include "economy/ads/SaveAdMetaService.h"

#include "platform/Json.h"
#include "platform/Preferences.h"

namespace Code {

namespace {
const QString PLAYER_PREFS_KEY = "Ad_Meta";
}

void SaveAdMetaService::LoadPlayerPrefs()
{
    _adMetaData = Json::Read<AdMetaData>(_preferences->GetString(PLAYER_PREFS_KEY));
}

void SaveAdMetaService::Save(AdMetaData data)
{
    _adMetaData = data;
    _preferences->SetString(PLAYER_PREFS_KEY, QString::fromUtf8(Json::Write(data)));
}

} // namespace Code
