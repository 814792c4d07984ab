/*
 * Finds the picture of a stat: first from the stat's own image path, then from the settings by
 * stat id.
 */
#include "story/model/StatIcons.h"

#include "content/IAsyncSpriteCreateService.h"
#include "platform/Log.h"
#include "story/model/StatsService.h"
#include "story/model/StatsSettings.h"

namespace Code {

// The stat comes by value because the coroutine may still run after the caller's own copy is gone,
// as with the local one in the overload below.
Task<QImage> StatIcons::Load(StatModel stat, std::stop_token stop) const
{
    const auto icon = co_await _sprites->CreateSpriteFromPath(
        stat.ImagePath, AssetsGroups::Stats, std::move(stop), IAsyncSpriteCreateService::Icon);
    co_return icon.isNull() ? _settings->GetSprite(stat.Id) : icon;
}

Task<QImage> StatIcons::Load(int storyId, int characterId, std::stop_token stop) const
{
    if (const auto stat = _stats->GetStatModel(storyId, characterId))
        return Load(*stat, std::move(stop));
    Log::Error(QString("Couldn't find the stat model! Char id: %1").arg(characterId));
    return Finished(QImage());
}

bool StatIcons::IsThere(const StatModel& stat) const
{
    return _sprites->IsThere(stat.ImagePath);
}

} // namespace Code
