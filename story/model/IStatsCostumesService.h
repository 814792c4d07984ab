#pragma once

#include "platform/Task.h"
#include "save/StatsCostumesData.h"

namespace Code {

// The relation points that costumes have granted in a story's active slot: each costume grants them once.
class IStatsCostumesService
{
public:
    virtual ~IStatsCostumesService() = default;
    virtual Task<std::optional<StatsCostumesDataChapters>> GetStatsDataByStoryId(int storyId) = 0;
    virtual Task<bool> IsAlreadyHasStatsForCostume(int storyId, int costumeId) = 0;
    virtual Task<> AddStatsForCostume(
        int storyId, int costumeId, int chapterId, int characterId, int characterPoints) = 0;
    virtual Task<> SetStatsDataForStory(int storyId, StatsCostumesDataChapters statsCostumesData) = 0;
    // The story is played again from that chapter on.
    virtual Task<> ClearDataForStory(int storyId, int chapterOrder) = 0;
};

} // namespace Code
