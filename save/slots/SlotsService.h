#pragma once

#include "platform/Container.h"
#include "save/IPlayerMemory.h"
#include "save/slots/SlotsLoading.h"

namespace Code {

class ILocalStoryProgressService;
class IRelationController;
class IResetChaptersEquippedItemsService;
class IStatsCostumesService;

class SlotsService : public SlotsLoading, public IPlayerMemory, public IInitializable
{
public:
    void Construct(ISaverService& saver, IChapterDataManager& chapters, IRelationController& relations,
        SlotPurchaseService& purchases, ISubscriptionsService* subscriptions, ILocalStoryProgressService& localProgress,
        StoryModelCache& cache, SaveLanes& lanes, IResetChaptersEquippedItemsService& equippedItems,
        IStatsCostumesService* statsCostumes);
    void Initialize() override;
    void BeginPlayer() override;

    std::optional<std::vector<int>> GetWardrobeCharactersOrder(int storyId) override;
    std::optional<ChaptersEquippedItemsData> GetChaptersEquippedItemsData(int storyId) override;
    void SetChaptersEquippedItemsData(int storyId, ChaptersEquippedItemsData chaptersEquippedItems) override;

    void SaveSlide(
        int storyId, int chapterId, int slideId, std::optional<int> lastSlideWithZoom, bool needLocalSave) override;
    int GetLastSavedSlide(int storyId, int chapterId) const override;
    std::optional<int> GetLastSlideWithZoom(int storyId, int chapterId) const override;

    Task<Optional<StorySave>> LoadUserStoryGameDataAsync(int storyId) override;
    Task<> SaveStoryAndGameData(int storyId) override;
    Task<> SaveStoryData(std::shared_ptr<SlotViewModel> model) override;
    Task<> SaveHeroNameAsync(int storyId, QString name) override;
    Task<> SaveStatsDataForStoryAsync(int storyId, StatsCostumesDataChapters statsCostumeData) override;
    Task<> SaveWardrobeCharactersOrder(int storyId, std::vector<int> saveData) override;
    Task<> SaveChaptersEquippedItemsData(int storyId, ChaptersEquippedItemsData chaptersEquippedItems) override;

    Task<ChapterSaveResult> SaveNewChapterAsync(
        int storyId, Shared<ChapterModel> currentChapter, Shared<ChapterModel> previousChapter, int slideId) override;
    Task<ChapterSaveResult> SaveCurrentChapterAsync(
        int storyId, Shared<ChapterModel> chapterModel, int currentChoiceSlide) override;
    Task<ChapterSaveResult> SaveLastChapterAsync(
        int storyId, Shared<ChapterModel> currentModel, int slideId, bool isPaid) override;

    Task<std::optional<ChapterRelations>> LoadRemoteChapterDataById(int storyId, int chapterId) override;
    Task<> ApplyRelationOperationToCharacterAsync(int storyId, Shared<ChapterModel> chapterModel,
        int currentChoiceSlide, int charId, QString charName, int points, RelationOperation operation, bool needSave,
        IChangeStatPopup* storyScreen) override;
    Task<> AddRelationProgressAsync(std::vector<int> storiesId, Code::Progress progress) override;
    Task<> AddRelationProgressAsync(int storyId) override;

    Task<> ClearStoryData(int storyId) override;
    Task<> ClearToChapterData(int storyId, Shared<ChapterModel> chapterModel) override;

private:
    void RequireChange(int storyId, const std::function<void(StoryGameData&)>& change);
    int RequireProgress(int storyId) const;
    Task<> UntilRegistered();
    Task<> SaveActiveSlot(int storyId);
    Task<> LoadAndEquip(int storyId, ChaptersEquippedItemsData chaptersEquippedItems);
    Task<> ResetToChapter(int storyId, int chapterOrder);

    IRelationController* _relations = nullptr;
    ILocalStoryProgressService* _localProgress = nullptr;
    IResetChaptersEquippedItemsService* _equippedItems = nullptr;
    IStatsCostumesService* _statsCostumes = nullptr;
    Subscription _statusChanges;
    // Whoever loads the active slot's data meanwhile waits for these.
    std::optional<Task<>> _registration;
    std::map<int, Task<>> _equipping; // by story
};

} // namespace Code
