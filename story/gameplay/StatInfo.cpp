/*
 * Works out once, in the constructor, whether the stat covers the price; without a stat or a price
 * both answers stay false.
 */
#include "story/gameplay/StatInfo.h"

#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/StatsService.h"

namespace Code {

// StatModel is looked up with StoryId and CharacterId, so these must stay declared before it.
StatInfo::StatInfo(std::optional<int> characterId, std::optional<int> price, const OpenStory& open,
    const StatsService& statsService, const IRelationController& relationController)
    : StoryId(open.currentStoryId()), ChapterId(open.currentChapterId), CharacterId(characterId.value_or(0)),
      StatModel(statsService.GetStatModel(StoryId, CharacterId))
{
    if (!StatModel || !price)
        return;
    Price = PointsDeducted = *price;
    CurrentPoints = relationController.GetRelationsWithCharacter(ChapterId, CharacterId);
    const bool isEnough = CurrentPoints >= Price;
    if (StatModel->IsPersistent)
        IsCanPass = isEnough;
    else
        IsCanWrite = isEnough || !StatModel->IsNotNegative;
}

} // namespace Code
