#include "save/StoriesProgress.h"

#include <ranges>

namespace Code {

void UserStoriesProgressCache::AddStoryProgressModel(int storyId, int slotIndex, StoryProgressModel model)
{
    auto& story = _stories[storyId];
    story.ActiveSlot = model.ActiveSlot;
    story.SlotsCount = model.SlotsCount;
    story.SlotPrices = model.SlotPrices;
    if (!story.Slots.emplace(slotIndex, std::move(model)).second)
        throw std::invalid_argument(
            "the progress names slot " + std::to_string(slotIndex) + " of story " + std::to_string(storyId) + " twice");
}

int UserStoriesProgressCache::GetActiveSlot(int storyId) const
{
    const auto* story = Find(storyId);
    return story ? story->ActiveSlot : 1;
}

const UserStoriesProgressCache::StoryProgress* UserStoriesProgressCache::Find(int storyId) const
{
    const auto found = _stories.find(storyId);
    return found == _stories.end() ? nullptr : &found->second;
}

const StoryProgressModel* UserStoriesProgressCache::Find(int storyId, int slotIndex) const
{
    const auto* story = Find(storyId);
    if (!story)
        return nullptr;
    const auto found = story->Slots.find(slotIndex);
    return found == story->Slots.end() ? nullptr : &found->second;
}

void UserStoriesProgressCache::SetSlide(int storyId, int slotIndex, int chapterId, int slideId)
{
    const auto* slot = Find(storyId, slotIndex);
    if (slot && slot->Chapters.contains(chapterId))
        _stories[storyId].Slots[slotIndex].Chapters[chapterId].slideID = slideId;
}

std::vector<int> UserStoriesProgressCache::GetStoryIds() const
{
    const auto ids = _stories | std::views::keys;
    return {ids.begin(), ids.end()};
}

UserStoriesProgressCache BuildStoriesProgress(const ProgressDto& answer)
{
    UserStoriesProgressCache progress;
    if (!answer.slots_)
        return progress;
    for (const auto& [_, slot] : *answer.slots_)
        for (const auto& [storyId, story] : slot.stories.value())
            progress.AddStoryProgressModel(storyId, slot.saveSlot,
                {
                    .StoryId = storyId,
                    .SaveSlot = slot.saveSlot,
                    .SlotsCount = story.slotsCount,
                    .ActiveSlot = story.activeSlot,
                    .ChaptersCompleted = story.chaptersCompleted,
                    .ChaptersCompletedOverTime = story.maxChapter,
                    .ChaptersTotal = story.chaptersTotal,
                    .IsDone = story.done,
                    .SlotPrices = slot.slotsPrice,
                    .Chapters = story.chapters.value(),
                });
    return progress;
}

} // namespace Code
