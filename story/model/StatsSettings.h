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

// The icons of the stats, as the game's assets set them up.
class StatsSettings
{
public:
    // The first entry of an id counts.
    StatsSettings(const std::vector<StatSetting>& stats, QImage defaultIcon);
    QImage GetSprite(int id) const;

private:
    std::unordered_map<int, QImage> _icons;
    QImage _defaultIcon;
};

} // namespace Code
