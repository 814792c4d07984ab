#include "story/model/StatsSettings.h"

#include "platform/Log.h"

namespace Code {

StatsSettings::StatsSettings(const std::vector<StatSetting>& stats, QImage defaultIcon)
    : _defaultIcon(std::move(defaultIcon))
{
    for (const auto& stat : stats)
        if (!_icons.try_emplace(stat.Id, stat.Sprite).second)
            Log::Error(QString("StatsSettings: Stat with id %1 already created").arg(stat.Id));
}

QImage StatsSettings::GetSprite(int id) const
{
    if (const auto found = _icons.find(id); found != _icons.end())
        return found->second;
    Log::Warning(QString("StatSettings: Stat with id %1 doesnt exist").arg(id));
    return _defaultIcon;
}

} // namespace Code
