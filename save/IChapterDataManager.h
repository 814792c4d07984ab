#pragma once

#include "platform/Task.h"
#include "save/ChapterPlace.h"
#include "save/ChapterSaveResult.h"
#include "save/SaveError.h"
#include "save/StorySlot.h"
#include "story/model/ChapterModel.h"

namespace Code {

// The chapter saves on the server: which chapter each save slot is in, its last slide and its relation points. Loading
// throws SaveError when no good answer came. A save is on the device at once, and its task tells what has become of it
// at the server; it only throws when the points that belong to it can't be loaded.
class IChapterDataManager
{
public:
    virtual ~IChapterDataManager() = default;

    // Carries the points of the previous chapter over into the current one.
    virtual Task<ChapterSaveResult> SaveNewChapter(
        StorySlot slot, Shared<ChapterModel> currentModel, Shared<ChapterModel> previousModel, int slideId) = 0;
    virtual Task<ChapterSaveResult> SaveCurrentChapter(
        StorySlot slot, Shared<ChapterModel> currentModel, int slideId) = 0;
    // The chapter is finished.
    virtual Task<ChapterSaveResult> SaveLastChapter(StorySlot slot, Shared<ChapterModel> currentModel, int slideId) = 0;
    // See ISlotChapters.
    virtual void NoteInSave(StorySlot slot, int chapterId, const std::function<void(ChapterPlace&)>& note) = 0;
    // To be awaited before points are changed: as long as they aren't in memory they are unknown, not zero.
    virtual Task<> LoadRelations(StorySlot slot, int chapterId) = 0;
    // Has the server forget all chapters that were saved under that number (ChapterPlace::SavedAs) or a higher one.
    virtual Task<> ResetChapterData(StorySlot slot, int savedAs) = 0;
    // Saves the slot's last chapter again, under a number above that one, and gives the number.
    virtual Task<int> SaveAbove(StorySlot slot, int savedAs) = 0;
    // Nothing unless a save of it was loaded or sent since the player logged in, or is known from an earlier run.
    virtual std::optional<ChapterPlace> GetChapterPlace(StorySlot slot, int chapterId) const = 0;
    // Loads these chapters' saves, so that GetChapterPlace knows them.
    virtual Task<> LoadPlaces(StorySlot slot, std::vector<int> chapterIds) = 0;
    // The same for the slot's last chapter. To be called in the slot's turn.
    virtual Task<> LoadLastPlace(StorySlot slot, Question question) = 0;
    // Whether it is certain that what was read here counts. If not, SettleReading asks, and where it doesn't, it is
    // void from then on (ChapterSaves::Voided). To be called in the slot's turn.
    virtual bool IsSettled(StorySlot slot) const = 0;
    virtual Task<> SettleReading(StorySlot slot, Question question) = 0;
    // Takes the last chapters' saves that the device has kept, as long as the list of all slots tells of them.
    virtual Task<> RecallPlaces() = 0;
    // Whether what is known of the slot's last chapter is what the list of all slots tells.
    virtual bool IsLastPlaceKnown(StorySlot slot) const = 0;
    // The slot's last chapter, with which the story is opened: later saves build on it. Nothing when the server has
    // none. Where another device has read on or begun anew, this one forgets its own slide, its log, and the chapters
    // that were given up.
    virtual Task<std::optional<ChapterProgressData>> GetRemoteChapterProgress(StorySlot slot) = 0;
    // When the server was asked last and stood where this device has left the slot.
    virtual std::optional<Seconds> AskedAt(StorySlot slot) const = 0;
    virtual Task<std::optional<ChapterRelations>> LoadRemoteChapterDataById(StorySlot slot, int chapterId) = 0;
    // Sends what the server hasn't confirmed yet. True if there was any: its list of chapters is another one now.
    virtual Task<bool> SendUnsent() = 0;
};

} // namespace Code
