#include "server/AuthUserPrefs.h"

#include "platform/Log.h"
#include "platform/Preferences.h"

#include <QUuid>

namespace Code {

namespace {

const QString PLAYER_PREFS_USER_ID = "user_id";
const QString PLAYER_PREFS_DEVICE_ID = "device_id";
const QString PLAYER_PREFS_LEFT_USERS = "left_users";

} // namespace

QString AuthUserPrefs::GetUserIdFromPrefs() const
{
    return _preferences->GetString(PLAYER_PREFS_USER_ID);
}
void AuthUserPrefs::SaveUserIdInPrefs(const QString& userId)
{
    Save(PLAYER_PREFS_USER_ID, userId);
}
void AuthUserPrefs::SaveDeviceIdInPrefs(const QString& deviceId)
{
    Save(PLAYER_PREFS_DEVICE_ID, deviceId);
}

QString AuthUserPrefs::GetDeviceId()
{
    const auto known = _preferences->GetString(PLAYER_PREFS_DEVICE_ID);
    if (!known.isEmpty())
        return known;
    if (_preferences->HasKey(PLAYER_PREFS_DEVICE_ID))
        Log::Error("Empty string saved instead of device id!");
    const auto made = QUuid::createUuid().toString(QUuid::WithoutBraces);
    SaveDeviceIdInPrefs(made);
    return made;
}

void AuthUserPrefs::DeleteId()
{
    _preferences->DeleteKey(PLAYER_PREFS_DEVICE_ID);
    _preferences->DeleteKey(PLAYER_PREFS_USER_ID);
    _preferences->Save();
}

void AuthUserPrefs::SayGoodbye()
{
    const auto userId = GetUserIdFromPrefs();
    if (!userId.isEmpty() && !HasLeftForGood(userId))
        Save(PLAYER_PREFS_LEFT_USERS, _preferences->GetString(PLAYER_PREFS_LEFT_USERS) + userId + '\n');
}

bool AuthUserPrefs::HasLeftForGood(const QString& userId) const
{
    return _preferences->GetString(PLAYER_PREFS_LEFT_USERS).split('\n').contains(userId);
}

void AuthUserPrefs::Save(const QString& key, const QString& id)
{
    _preferences->SetString(key, id);
    _preferences->Save();
}

} // namespace Code
