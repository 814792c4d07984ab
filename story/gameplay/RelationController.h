/*
 * Declares the keeper of relation points by save slot and chapter: loads fill its tables over
 * time, while the const getters answer at once from what is there.
 */
#pragma once

#include "platform/Container.h"
#include "story/gameplay/IRelationController.h"

#include <map>

namespace Code {

class IAccountService;
class IChapterDataManager;
class ILocalizationManager;
class StatsService;

class RelationController : public IRelationController, public IInitializable, public IDisposable
{
public:
    void Construct(IChapterDataManager& chapterDataManager, StatsService& statsService,
        ILocalizationManager& localization, IAccountService& account);
    void Initialize() override;
    // The watcher holds this object's pointer, so it has to end before the object goes.
    void Dispose() override { _accountChanged.End(); }

    // Callers can compare it with a number they kept to see whether points have changed since.
    int RelationRevision() const override { return _revision; }
    Task<> LoadRelationProgress(std::vector<StoryProgressModel> progress, Progress sink, std::stop_token stop) override;
    Task<> LoadRelationsOfOthers(std::vector<StorySlot> slots_) override;
    void CopyRelationProgress(
        StorySlot slot, const Shared<ChapterModel>& current, const Shared<ChapterModel>& previous) override;
    void AddChapterRelations(StorySlot slot, int chapterId, ChapterRelations relations) override;
    void AddPoints(StorySlot slot, int chapterId, const std::map<int, int>& more) override;
    void GoOn(StorySlot slot) override;
    Task<> ApplyRelationOperationToCharacter(StorySlot slot, Shared<ChapterModel> chapterModel, int slideId,
        int characterId, QString charName, int points, RelationOperation operation, bool needSave,
        IChangeStatPopup* storyScreen) override;

    const ChapterRelations* GetAllCharactersRelations(StorySlot slot, int chapterId) const override;
    const ChapterRelations* GetAllCharactersRelations(int chapterId) const override;
    // The pointer turns into a bool: a chapter with an empty set of relations counts as containing
    // them.
    bool IsChapterContainsRelations(int chapterId) const override { return GetAllCharactersRelations(chapterId); }
    int GetRelationsWithCharacter(int chapterId, int characterId) const override;
    int GetLastSaveSlideId(StorySlot slot, int chapterId) const override;

private:
    // By chapter id, which is unique over all stories.
    struct Table
    {
        std::unordered_map<int, ChapterRelations> relations;
        // From chapter id to the slide that was saved last in it.
        std::unordered_map<int, int> lastSlides;
    };
    struct Answer
    {
        // Empty without an error means that the slot has no save.
        std::optional<ChapterProgressData> progress;
        // Set when the read failed; the progress is empty then.
        std::exception_ptr error;
    };

    Task<Answer> LoadChapterProgress(StorySlot slot);
    Task<> TakeLate(int load, StorySlot slot, Task<Answer> read);
    static Table MakeTable(const Answer& answer);
    Table& TableOf(StorySlot slot);
    int CalculateResultPoints(int storyId, int characterId, int current, RelationOperation operation, int points) const;
    void ShowStatUpdatePopup(
        int storyId, int characterId, int points, RelationOperation operation, IChangeStatPopup& storyScreen) const;

    IChapterDataManager* _chapterDataManager = nullptr;
    StatsService* _statsService = nullptr;
    ILocalizationManager* _localization = nullptr;
    IAccountService* _account = nullptr;
    Subscription _accountChanged;
    // A slot with an empty table is known to have no points; one without a table hasn't been
    // loaded or written to.
    std::map<StorySlot, Table> _tables;
    std::map<int, int> _slots; // of each story the one that counts
    // Reads that nobody waits for any longer, or that fill the tables by themselves. A new load
    // may share them.
    std::map<StorySlot, Task<Answer>> _late;
    // Raised by each full load, by GoOn and by a change of account; an answer that began under
    // another number is dropped.
    int _loads = 0;
    // Only ever goes up, even when another player comes.
    int _revision = 0;
};

} // namespace Code
