#pragma once

#include "platform/Event.h"
#include "platform/Progress.h"
#include "platform/Task.h"
#include "save/StorySlot.h"
#include "story/model/ChapterModel.h"
#include "story/model/Relations.h"

#include <stdexcept>

namespace Code {

struct StoryProgressModel;

// The part of the story screen that tells the player of changed points.
class IChangeStatPopup
{
public:
    virtual ~IChangeStatPopup() = default;
    virtual void BuildChangeStatPopup(const QString& text, const QString& imagePath) = 0;
};

// Some stories' points couldn't be loaded. They keep what was known of them.
struct RelationsNotLoaded : std::runtime_error
{
    explicit RelationsNotLoaded(std::vector<int> ids)
        : std::runtime_error("the relation points could not be read"), storyIds(std::move(ids))
    {
    }
    std::vector<int> storyIds;
};

// The player's points with every character, for the running chapter and for the last saved one of every other story. Of
// each story one slot counts. The points of its other slots stay in memory: the player may go back to one of them while
// the server can't be reached.
class IRelationController
{
public:
    virtual ~IRelationController() = default;

    Event<> OnRelationOperationApplied;
    // Grows with every completed operation.
    virtual int RelationRevision() const = 0;

    // Loads the last chapter save of each given slot, which counts from then on. Stories that aren't named lose their
    // entries, and so do slots without a chapter. The first slot is waited for however long it takes. Others that fail
    // or take too long are named by RelationsNotLoaded, which is thrown when all the rest is in place; a late answer
    // counts as soon as it comes.
    virtual Task<> LoadRelationProgress(
        std::vector<StoryProgressModel> progress, Progress sink, std::stop_token stop = {}) = 0;
    // Adds the points of other stories. Waits some seconds for them; a late answer counts as soon as it comes.
    virtual Task<> LoadRelationsOfOthers(std::vector<StorySlot> slots_) = 0;
    // Carries the previous chapter's points over into a new one.
    virtual void CopyRelationProgress(
        StorySlot slot, const Shared<ChapterModel>& current, const Shared<ChapterModel>& previous) = 0;
    // Adds the points of a chapter that LoadRelationProgress hasn't loaded.
    virtual void AddChapterRelations(StorySlot slot, int chapterId, ChapterRelations relations) = 0;
    // Another device has changed them, too: so much comes to a chapter's, by character, if they are in memory.
    virtual void AddPoints(StorySlot slot, int chapterId, const std::map<int, int>& more) = 0;
    // The player goes on in this slot with the points that are in memory. Answers that are still on their way are
    // older, and don't count.
    virtual void GoOn(StorySlot slot) = 0;
    // `points` has its sign whatever the operation: with Sub it is negative. The popup, if any, is only used before
    // this returns.
    virtual Task<> ApplyRelationOperationToCharacter(StorySlot slot, Shared<ChapterModel> chapterModel, int slideId,
        int characterId, QString charName, int points, RelationOperation operation, bool needSave,
        IChangeStatPopup* storyScreen) = 0;

    // Null when the chapter has no entry.
    virtual const ChapterRelations* GetAllCharactersRelations(StorySlot slot, int chapterId) const = 0;
    // In whichever slot counts.
    virtual const ChapterRelations* GetAllCharactersRelations(int chapterId) const = 0;
    virtual bool IsChapterContainsRelations(int chapterId) const = 0;
    virtual int GetRelationsWithCharacter(int chapterId, int characterId) const = 0;
    virtual int GetLastSaveSlideId(StorySlot slot, int chapterId) const = 0; // -1: none
};

} // namespace Code
