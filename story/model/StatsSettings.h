#pragma once

#include <QImage>

#include <unordered_map>
#include <vector>

namespace Code {

struct StatSetting
{
    int Id = 0;
    QImage Sprite;
};

// Icons for stats that bring no picture of their own: as the game's assets set them up, else one for all.
class StatsSettings
{
public:
    StatsSettings();
    // The first entry of an id counts.
    StatsSettings(const std::vector<StatSetting>& stats, QImage defaultIcon);
    QImage GetSprite(int id) const;

private:
    std::unordered_map<int, QImage> _icons;
    QImage _defaultIcon;
};

} // namespace Code
