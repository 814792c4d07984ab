#pragma once

#include "story/model/StoryModel.h"

namespace Code {

struct OpenStory;
class IRelationController;
class StatsService;

// Whether a price in stat points can be paid, as of now.
struct StatInfo
{
    StatInfo(std::optional<int> characterId, std::optional<int> price, const OpenStory& open,
        const StatsService& statsService, const IRelationController& relationController);

    int StoryId = 0;
    int ChapterId = 0;
    int CharacterId = 0; // whose stat pays
    std::optional<Code::StatModel> StatModel;
    int Price = 0;
    int CurrentPoints = 0;
    int PointsDeducted = 0;
    bool IsCanWrite = false; // paying lowers the stat
    bool IsCanPass = false;  // the stat is high enough and stays as it is
};

} // namespace Code
