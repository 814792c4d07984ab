#pragma once

#include "platform/Progress.h"
#include "platform/Task.h"
#include "save/ChapterSaveResult.h"
#include "save/ISlotsProgress.h"
#include "story/model/ChapterModel.h"

namespace Code {

class IChangeStatPopup;

// For whoever reads on: the place and the points of a slot's chapters. Saving throws only when a save can't be made at
// all: the points aren't known, or a new chapter can't be begun without the server's word.
class ISlotChapters : public ISlotsProgress
{
public:
    // The slide that is on the screen. It also goes to the device's store, every five seconds.
    virtual void SaveSlide(StorySlot slot, int chapterId, int slideId, std::optional<int> lastSlideWithZoom) = 0;
    virtual Task<ChapterSaveResult> SaveNewChapterAsync(
        StorySlot slot, Shared<ChapterModel> currentChapter, Shared<ChapterModel> previousChapter, int slideId) = 0;
    virtual Task<ChapterSaveResult> SaveCurrentChapterAsync(
        StorySlot slot, Shared<ChapterModel> chapterModel, int currentChoiceSlide) = 0;
    virtual Task<ChapterSaveResult> SaveLastChapterAsync(
        StorySlot slot, Shared<ChapterModel> currentModel, int slideId) = 0;
    // What the chapter's next save tells beside the place and the points.
    virtual void NoteInSave(StorySlot slot, int chapterId, const std::function<void(ChapterPlace&)>& note) = 0;

    virtual Task<std::optional<ChapterRelations>> LoadRemoteChapterDataById(StorySlot slot, int chapterId) = 0;
    virtual Task<> ApplyRelationOperationToCharacterAsync(StorySlot slot, Shared<ChapterModel> chapterModel,
        int currentChoiceSlide, int charId, QString charName, int points, RelationOperation operation, bool needSave,
        IChangeStatPopup* storyScreen) = 0;
    // Replaces all points that are in memory by those of these slots.
    virtual Task<> AddRelationProgressAsync(std::vector<StorySlot> slots_, Progress progress) = 0;
};

} // namespace Code
