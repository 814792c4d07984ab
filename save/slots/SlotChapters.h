#pragma once

#include "platform/Progress.h"
#include "save/ChapterPlace.h"
#include "save/ChapterSaveResult.h"
#include "save/INewChapters.h"
#include "save/IPlayerMemory.h"
#include "story/model/ChapterModel.h"
#include "story/model/Relations.h"

namespace Code {

class ActiveSlots;
class IChangeStatPopup;
class IChapterDataManager;
class ILocalStoryProgressService;
class IRelationController;
class SaveLanes;
class SlotRestart;
class SlotsProgress;
class StoryModelCache;

// The chapters that are read in the slots: how one begins, its slides and its points, and how it ends. See
// ISlotChapters.
//
// Where a reader stands lies in five places:
//   SaverService                the list of all slots, for the menu: gets each slide and save from here
//   ILocalStoryProgressService  the slide shown last: gets it from here and with each save, forgets it with a restart
//   IRelationController         the points: change with each answer, are loaded when a story opens
//   ChapterDataManager          each chapter's last save as a whole: with each save, and as the server tells it
//   ChapterSaves                what the server hasn't taken yet: with each save, and each answer to it
class SlotChapters : public INewChapters, public IPlayerMemory
{
public:
    void Construct(SlotsProgress& progress, ActiveSlots& active, SlotRestart& restart, StoryModelCache& cache,
        IChapterDataManager& chapters, IRelationController& relations, ILocalStoryProgressService& localProgress,
        SaveLanes& lanes);
    void BeginPlayer() override;

    void LoadForNewChapter(StorySlot slot) override;
    Task<> UntilRegistered() override;
    Task<ChapterSaveResult> SaveNewChapterAsync(
        StorySlot slot, Shared<ChapterModel> currentChapter, Shared<ChapterModel> previousChapter, int slideId);
    Task<ChapterSaveResult> SaveCurrentChapterAsync(
        StorySlot slot, Shared<ChapterModel> chapterModel, int currentChoiceSlide);
    Task<ChapterSaveResult> SaveLastChapterAsync(StorySlot slot, Shared<ChapterModel> currentModel, int slideId);
    void NoteInSave(StorySlot slot, int chapterId, const std::function<void(ChapterPlace&)>& note);

    void SaveSlide(StorySlot slot, int chapterId, int slideId, std::optional<int> lastSlideWithZoom);
    int GetLastSavedSlide(StorySlot slot, int chapterId) const;
    std::optional<int> GetLastSlideWithZoom(StorySlot slot, int chapterId) const;

    Task<std::optional<ChapterRelations>> LoadRemoteChapterDataById(StorySlot slot, int chapterId);
    Task<> ApplyRelationOperationToCharacterAsync(StorySlot slot, Shared<ChapterModel> chapterModel,
        int currentChoiceSlide, int charId, QString charName, int points, RelationOperation operation, bool needSave,
        IChangeStatPopup* storyScreen);
    Task<> AddRelationProgressAsync(std::vector<StorySlot> slots_, Progress progress);

private:
    struct BeforeChapter
    {
        StorySlot Slot;
        std::optional<Seconds> AskedAt;
        bool IsBegunElsewhere = false; // though no chapter was known here
    };
    struct MissingRelations
    {
        std::vector<int> NotLoaded; // stories
        // Another device has gone on to the next chapter since the saves were listed: what this one would open is
        // behind that.
        std::vector<int> Outdated;
    };

    void RequireProgress(StorySlot slot) const;
    Task<BeforeChapter> LoadBeforeChapter(StorySlot slot);
    Task<BeforeChapter> TakeBeforeChapter(StorySlot slot);
    Task<MissingRelations> LoadRelations(std::vector<StorySlot> slots_, Progress progress);

    SlotsProgress* _progress = nullptr;
    ActiveSlots* _active = nullptr;
    SlotRestart* _restart = nullptr;
    StoryModelCache* _cache = nullptr;
    IChapterDataManager* _chapters = nullptr;
    IRelationController* _relations = nullptr;
    ILocalStoryProgressService* _localProgress = nullptr;
    SaveLanes* _lanes = nullptr;
    std::optional<Task<>> _registration; // whoever loads a slot's data meanwhile waits for it
    std::optional<Task<BeforeChapter>> _beforeChapter;
};

} // namespace Code
