#include "menu/cards/NovelStatusesService.h"

#include "core/AppSettingsConfig.h"
#include "save/ISlotsService.h"
#include "story/model/ChaptersModelsStorage.h"

namespace Code {

void NovelStatusesService::Construct(
    ISlotsService& slotsService, ChaptersModelsStorage& chapters, const AppSettingsConfig& settings)
{
    _slotsService = &slotsService;
    _chapters = &chapters;
    _settings = &settings;
}

StoryUserStatusEnum NovelStatusesService::GetStatusNovel(const StoryModel& story, StorySlot slot) const
{
    const auto chapters = _chapters->GetStoryChapters(story.id);
    if (!chapters || story.status == StoryStatusEnum::Soon)
        return StoryUserStatusEnum::Soon;

    const int lastId = _slotsService->GetLastChapter(slot);
    const auto last = std::ranges::find(*chapters, lastId, &ChapterModel::id);
    const bool hasBegun = last != chapters->end();
    const int nextOrder = (hasBegun ? (*last)->order : 1) + 1;
    const auto next = std::ranges::find(*chapters, nextOrder, &ChapterModel::order);
    const bool isNextOpen = next != chapters->end() && (_settings->ShowHiddenChapters || (*next)->isEnabled);

    if (isNextOpen || !hasBegun || !_slotsService->IsChapterDone(slot, lastId))
        return StoryUserStatusEnum::Progress;
    return story.status.value_or(StoryStatusEnum::Finish) == StoryStatusEnum::Finish
               ? StoryUserStatusEnum::ReadNoFurther
               : StoryUserStatusEnum::ReadExistFurther;
}

} // namespace Code
