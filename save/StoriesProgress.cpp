/*
 * Turns the server's answer about progress into a cache by story and slot, and looks things up and
 * changes them there. BuildStoriesProgress walks the slots and their stories: a record that
 * BuildStoryProgress can convert goes to AddStoryProgressModel, one that throws goes to
 * AddUnreadableSlot. An answer without slots gives an empty cache. SetChapter and SetSlide later
 * change the same entries in place.
 */
#include "save/StoriesProgress.h"

#include "platform/LoggedGaps.h"
#include "save/ISlotsProgress.h"

#include <ranges>

namespace Code {

void UserStoriesProgressCache::AddStoryProgressModel(StorySlot slot, StoryProgressModel model)
{
    auto& story = _stories[slot.StoryId];
    story.ActiveSlot = model.ActiveSlot;
    story.SlotsCount = model.SlotsCount;
    story.SlotPrices = model.SlotPrices;
    // Moved last, because the lines above still read the model. A second model for the same slot
    // replaces the first.
    story.Slots.insert_or_assign(slot.Index, std::move(model));
}

void UserStoriesProgressCache::AddUnreadableSlot(StorySlot slot)
{
    auto& story = _stories[slot.StoryId];
    story.UnreadableSlots.insert(slot.Index);
    // With slots 1 and 3 unreadable and none readable the count is 2. A readable slot that comes
    // later overwrites it, and one that came earlier keeps its own.
    if (story.Slots.empty()) // only a readable slot tells the number
        story.SlotsCount = int(story.UnreadableSlots.size());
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

const StoryProgressModel* UserStoriesProgressCache::Find(StorySlot slot) const
{
    const auto* story = Find(slot.StoryId);
    if (!story)
        return nullptr;
    const auto found = story->Slots.find(slot.Index);
    return found == story->Slots.end() ? nullptr : &found->second;
}

void UserStoriesProgressCache::SetChapter(StorySlot slot, ChapterProgressDto chapter)
{
    auto& story = _stories[slot.StoryId];
    // A story that has just been created here has the count 0, yet this slot is in use.
    story.SlotsCount = std::max(story.SlotsCount, 1);
    const StoryProgressModel unknown{.StoryId = slot.StoryId,
        .SaveSlot = slot.Index,
        .SlotsCount = story.SlotsCount,
        .ActiveSlot = story.ActiveSlot};
    // The blank model goes in just where the slot has none; an existing one keeps everything but
    // this chapter.
    story.Slots.try_emplace(slot.Index, unknown).first.value().Chapters[chapter.chapterID] = chapter;
}

void UserStoriesProgressCache::SetSlide(StorySlot slot, int chapterId, int slideId)
{
    // Looked up first, since the chain of [] below would create whatever is missing.
    const auto* progress = Find(slot);
    if (progress && progress->Chapters.contains(chapterId))
        _stories[slot.StoryId].Slots[slot.Index].Chapters[chapterId].slideID = slideId;
}

std::vector<int> UserStoriesProgressCache::GetStoryIds() const
{
    const auto ids = _stories | std::views::keys;
    return {ids.begin(), ids.end()};
}

static StoryProgressModel BuildStoryProgress(int storyId, const UserStoryProgressDto& slot, const Json::Value& record)
{
    // Thrown as a JsonError so that the caller marks the slot as unreadable, instead of taking it
    // for a story without chapters.
    if (!record["chapters"].IsObject())
        throw JsonError("not there", "chapters");
    const auto story = *Json::Read<StoryProgressDto>(Json::Write(record));
    return {
        .StoryId = storyId,
        .SaveSlot = slot.saveSlot,
        .SlotsCount = story.slotsCount,
        .ActiveSlot = story.activeSlot,
        .ChaptersCompleted = story.chaptersCompleted,
        .ChaptersCompletedOverTime = story.maxChapter,
        .ChaptersTotal = story.chaptersTotal,
        .IsDone = story.done,
        .SlotPrices = slot.slotsPrice,
        .Chapters = story.chapters,
    };
}

UserStoriesProgressCache BuildStoriesProgress(const QByteArray& answer)
{
    UserStoriesProgressCache progress;
    const auto slots_ = Json::Read<ProgressDto>(answer).value_or(ProgressDto()).slots_;
    if (!slots_) {
        Log::Error("No progress on slots.");
        return progress;
    }
    LoggedGaps beyond;
    for (const auto& [_, slot] : *slots_) {
        // Goes by the number inside the record, not by the map's key. Both ends of the range are
        // let through.
        if (slot.saveSlot < 0 || slot.saveSlot > ISlotsProgress::MAX_SLOTS) {
            beyond.Add(QString("There is no slot %1").arg(slot.saveSlot));
            continue;
        }
        for (const auto& [storyId, record] : slot.stories) {
            // Caught for each story by itself: one bad record costs neither the slot's other
            // stories nor the other slots.
            try {
                progress.AddStoryProgressModel({storyId, slot.saveSlot}, BuildStoryProgress(storyId, slot, record));
            } catch (const JsonError& error) {
                Log::Error(QString("Progress of story %1 in slot %2 can't be read: %3")
                        .arg(storyId)
                        .arg(slot.saveSlot)
                        .arg(error.what()));
                progress.AddUnreadableSlot({storyId, slot.saveSlot});
            }
        }
    }
    return progress;
}

} // namespace Code
