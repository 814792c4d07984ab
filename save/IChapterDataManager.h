#pragma once

#include "platform/Task.h"
#include "save/ChapterPlace.h"
#include "save/ChapterSaveResult.h"
#include "save/StorySlot.h"
#include "story/model/ChapterModel.h"

namespace Code {

// The chapter saves on the server: for each save slot of a story which chapter it is in, the last slide and the
// relation points. Loads throw SaveError when no good answer came. So does a save, but only when the points aren't
// known that belong to it; otherwise the device has it at once, and the task ends with the server's answer.
class IChapterDataManager
{
public:
    virtual ~IChapterDataManager() = default;

    // Carries the points of the previous chapter over into the current one.
    virtual Task<ChapterSaveResult> SaveNewChapter(
        StorySlot slot, Shared<ChapterModel> currentModel, Shared<ChapterModel> previousModel, int slideId) = 0;
    virtual Task<ChapterSaveResult> SaveCurrentChapter(
        StorySlot slot, Shared<ChapterModel> currentModel, int slideId, bool isPaid) = 0;
    // The chapter is finished.
    virtual Task<ChapterSaveResult> SaveLastChapter(
        StorySlot slot, Shared<ChapterModel> currentModel, int slideId, bool isPaid) = 0;
    // To be awaited before points are changed: those that aren't in memory aren't nothing.
    virtual Task<> ReadRelations(StorySlot slot, int chapterId) = 0;
    // Forgets the saves from that number on, under which they are saved.
    virtual Task<> ResetChapterData(StorySlot slot, int savedAs) = 0;
    // Saves the slot's last chapter anew, above that number, and tells under which.
    virtual Task<int> SaveAbove(StorySlot slot, int savedAs) = 0;
    // As far as any save of it has been seen since the player came.
    virtual std::optional<ChapterPlace> GetChapterPlace(StorySlot slot, int chapterId) const = 0;
    // Reads the saves of those chapters for it.
    virtual Task<> ReadPlaces(StorySlot slot, std::vector<int> chapterIds) = 0;
    // The order of the slot's last chapter, for show; 1 when there is none.
    virtual Task<int> GetCurrentChapter(StorySlot slot) = 0;
    // The slot's last chapter, with which the story is opened: later saves build on it. Nothing when the server has
    // none.
    virtual Task<std::optional<ChapterProgressData>> GetRemoteChapterProgress(StorySlot slot) = 0;
    // When the server was last found where this device has left the slot.
    virtual std::optional<Seconds> ReadAt(StorySlot slot) const = 0;
    virtual Task<std::optional<ChapterRelations>> LoadRemoteChapterDataById(StorySlot slot, int chapterId) = 0;
    // What the server hasn't confirmed yet. True when there was any: it names other chapters now.
    virtual Task<bool> SendUnsent() = 0;
};

} // namespace Code
