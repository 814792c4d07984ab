#pragma once

#include "platform/Container.h"
#include "story/gameplay/IRelationController.h"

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
    void Dispose() override { _accountChanged.End(); }

    int RelationRevision() const override { return _revision; }
    Task<> LoadRelationProgress(std::vector<StoryProgressModel> progress, Progress sink, std::stop_token stop) override;
    void CopyRelationProgress(const Shared<ChapterModel>& current, const Shared<ChapterModel>& previous) override;
    void AddChapterRelations(int chapterId, ChapterRelations relations) override;
    Task<> ApplyRelationOperationToCharacter(StorySlot slot, Shared<ChapterModel> chapterModel, int slideId,
        int characterId, QString charName, int points, RelationOperation operation, bool needSave,
        IChangeStatPopup* storyScreen) override;

    const ChapterRelations* GetAllCharactersRelations(int chapterId) const override;
    bool IsChapterContainsRelations(int chapterId) const override { return GetAllCharactersRelations(chapterId); }
    int GetRelationsWithCharacter(int chapterId, int characterId) const override;
    int GetLastSaveSlideId(int chapterId) const override;
    // A chapter is read on as it was left: what is still being read is older.
    void GoOnWith(int chapterId, ChapterRelations relations);

private:
    // By chapter id, which is unique over all stories.
    struct Tables
    {
        std::unordered_map<int, ChapterRelations> relations;
        std::unordered_map<int, int> lastSlides;

        void Add(const ChapterProgressData& progress);
        void KeepFrom(const Tables& old, const StoryProgressModel& story);
    };
    struct Answer
    {
        std::optional<ChapterProgressData> progress;
        std::exception_ptr error;
    };

    Task<Answer> ReadChapterProgress(StorySlot slot);
    int CalculateResultPoints(int storyId, int characterId, int current, RelationOperation operation, int points) const;
    void ShowStatUpdatePopup(
        int storyId, int characterId, int points, RelationOperation operation, IChangeStatPopup& storyScreen) const;

    IChapterDataManager* _chapterDataManager = nullptr;
    StatsService* _statsService = nullptr;
    ILocalizationManager* _localization = nullptr;
    IAccountService* _account = nullptr;
    Subscription _accountChanged;
    Tables _tables;
    int _loads = 0;
    int _revision = 0;
};

} // namespace Code
