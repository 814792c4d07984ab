/*
 * Stores a few settings of the player in the preferences, each under its own key, and reads them
 * back. The getters return nullopt when there is no usable value, so callers can tell that from a
 * stored one. Launch dates have a key for each story and are kept as decimal text.
 */
#include "save/UserSettingsService.h"

#include "platform/Preferences.h"

namespace Code {

namespace {

constexpr auto UserLastStoryIdKey = "UserLastStoryIdKey";
constexpr auto UserStoryViewsTypeKey = "UserStoryViewTypeKey";
constexpr auto StoryLaunchDateTimeUtc = "StoryLaunchDateTimeUtc";
constexpr auto StoryViewTiles = "Tiles";
constexpr auto StoryViewSimple = "Simple";

// Times are kept in ticks of 100 nanoseconds since the beginning of the year 1.
constexpr qint64 TicksPerMillisecond = 10'000;
constexpr qint64 TicksUntil1970 = 621'355'968'000'000'000;
constexpr qint64 MostTicks = 3'155'378'975'999'999'999;

QString GetStoryLaunchKey(int storyId)
{
    // Story 12 gets the key "StoryLaunchDateTimeUtc12".
    return StoryLaunchDateTimeUtc + QString::number(storyId);
}

} // namespace

void UserSettingsService::SetLastViewStoryId(int storyId)
{
    _preferences->SetInt(UserLastStoryIdKey, storyId);
}

std::optional<int> UserSettingsService::GetLastViewStoryId() const
{
    if (!_preferences->HasKey(UserLastStoryIdKey))
        return std::nullopt;
    return _preferences->GetInt(UserLastStoryIdKey);
}

void UserSettingsService::SetMenuTypeView(bool isTiles)
{
    _preferences->SetString(UserStoryViewsTypeKey, isTiles ? StoryViewTiles : StoryViewSimple);
}

std::optional<bool> UserSettingsService::IsTilesStoryViews() const
{
    if (!_preferences->HasKey(UserStoryViewsTypeKey))
        return std::nullopt;
    // Any other stored text counts as the simple view, not as unset.
    return _preferences->GetString(UserStoryViewsTypeKey) == StoryViewTiles;
}

void UserSettingsService::SetLaunchDate(int storyId, QDateTime dateTime)
{
    // One second after the start of 1970 is 1,000 ms or 10,000,000 ticks, which gives
    // 621355968010000000.
    const qint64 ticks = dateTime.toMSecsSinceEpoch() * TicksPerMillisecond + TicksUntil1970;
    _preferences->SetString(GetStoryLaunchKey(storyId), QString::number(ticks));
    // The other setters here don't call Save themselves.
    _preferences->Save();
}

std::optional<QDateTime> UserSettingsService::GetLaunchData(int storyId) const
{
    bool isNumber = false;
    // Needs no HasKey: empty text isn't a number either and ends in nullopt.
    const qint64 ticks = _preferences->GetString(GetStoryLaunchKey(storyId)).trimmed().toLongLong(&isNumber);
    if (!isNumber || ticks < 0 || ticks > MostTicks)
        return std::nullopt;
    // Ticks below a millisecond are cut off: 15,000 past 1970 become 1 ms. Smaller values than the
    // offset give dates before 1970.
    return QDateTime::fromMSecsSinceEpoch((ticks - TicksUntil1970) / TicksPerMillisecond, Qt::UTC);
}

} // namespace Code
