#pragma once

#include "platform/Task.h"

#include <QImage>

namespace Code {

class IAsyncSpriteCreateService;
class StatModel;
class StatsService;
class StatsSettings;

// The icon of each stat: its own picture, else the one that is set up for it.
class StatIcons
{
public:
    void Construct(const StatsService& stats, const StatsSettings& settings, IAsyncSpriteCreateService& sprites)
    {
        _stats = &stats;
        _settings = &settings;
        _sprites = &sprites;
    }

    Task<QImage> Load(StatModel stat, std::stop_token stop) const;
    // Null when the story has no stat of that character.
    Task<QImage> Load(int storyId, int characterId, std::stop_token stop) const;
    // False while its own picture is still on its way.
    bool IsThere(const StatModel& stat) const;

private:
    const StatsService* _stats = nullptr;
    const StatsSettings* _settings = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
};

} // namespace Code
