/*
 * Derives a story's status from the player's place among its chapters and from the status in its
 * model.
 */
#include "menu/cards/NovelStatusesService.h"

#include "story/model/ChaptersModelsStorage.h"

namespace Code {

StoryUserStatusEnum NovelStatusesService::GetStatusNovel(const StoryModel& story, StorySlot slot) const
{
    const auto place = _chapters->FindPlace(slot);
    if (!place.Next || story.status == StoryStatusEnum::Soon)
        return StoryUserStatusEnum::Soon;
    if (!place.IsAllRead)
        return StoryUserStatusEnum::Progress;
    // A story without a status counts as finished, so once all is read it shows as ended.
    return story.status.value_or(StoryStatusEnum::Finish) == StoryStatusEnum::Finish
               ? StoryUserStatusEnum::ReadNoFurther
               : StoryUserStatusEnum::ReadExistFurther;
}

} // namespace Code
