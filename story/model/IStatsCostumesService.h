#pragma once

#include "platform/Task.h"
#include "save/StatsCostumesData.h"
#include "save/StorySlot.h"

namespace Code {

// The relation points that costumes have granted in a save slot: each costume grants them once.
class IStatsCostumesService
{
public:
    virtual ~IStatsCostumesService() = default;
    virtual Task<std::optional<StatsCostumesDataChapters>> GetStatsDataByStoryId(StorySlot slot) = 0;
    virtual Task<bool> IsAlreadyHasStatsForCostume(StorySlot slot, int costumeId) = 0;
    virtual Task<> AddStatsForCostume(
        StorySlot slot, int costumeId, int chapterId, int characterId, int characterPoints) = 0;
    virtual Task<> SetStatsDataForStory(StorySlot slot, StatsCostumesDataChapters statsCostumesData) = 0;
    // Forgets the points of that chapter and of all behind it, as the story is played again from there.
    virtual Task<> ClearDataForStory(StorySlot slot, int savedAs) = 0;
};

} // namespace Code
