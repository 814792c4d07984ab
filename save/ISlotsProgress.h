#pragma once

#include "platform/Event.h"
#include "save/ChapterPlace.h"
#include "save/StoriesProgress.h"
#include "save/StorySlot.h"

namespace Code {

// How far the stories got in each of their slots, as far as the device knows. Nothing and 0 for what hasn't been
// played.
class ISlotsProgress
{
public:
    static constexpr int MAX_SLOTS = 10;
    static constexpr int DEFAULT_START_SLOT = 1;

    virtual ~ISlotsProgress() = default;

    // Where the story would be opened now. A tap, the end of a subscription or another device change that at any time:
    // ask when something begins, and name that slot from then on. An open story names its own.
    virtual StorySlot GetActiveSlot(int storyId) const = 0;
    // Whether the story can be read there. Other saves rest.
    virtual bool IsOpen(StorySlot slot) const = 0;
    // Another slot of the story has become the active one. Fires at once, as saving that may take long.
    Event<StorySlot> SlotSelected;
    // More is known of the story's saves than the menu has shown: they weren't on this device yet.
    Event<int> StoryLearned;

    virtual std::optional<StoryProgressModel> GetStoryProgress(StorySlot slot) const = 0;
    virtual OrderedMap<int, StoryProgressModel> GetStoryProgressModels(int storyId) const = 0; // by slot
    // In the slot in which most was read.
    virtual int GetNumberOfChaptersCompletedOverTime(int storyId) const = 0;

    virtual int GetLastChapter(StorySlot slot) const = 0;
    virtual bool IsChapterDone(StorySlot slot, int chapterId) const = 0;
    virtual bool HasRegisteredChapter(StorySlot slot, int chapterId) const = 0;
    // The chapter's number when it was saved, which is all that is known of one that the story no longer has.
    virtual int GetChapterNumber(StorySlot slot, int chapterId) const = 0;
    // As it was saved last, with what was read and paid up to then; empty where that isn't known.
    virtual ChapterPlace GetChapterPlace(StorySlot slot, int chapterId) const = 0;
    virtual int GetLastSavedSlide(StorySlot slot, int chapterId) const = 0; // -1 when there is none
    virtual std::optional<int> GetLastSlideWithZoom(StorySlot slot, int chapterId) const = 0;
};

} // namespace Code
