#pragma once

#include "platform/Container.h"
#include "save/INewChapters.h"
#include "save/IPlayerMemory.h"
#include "save/slots/SlotsLoading.h"

namespace Code {

class ILocalStoryProgressService;
class IRelationController;
class IStatsCostumesService;

class SlotsService : public SlotsLoading, public INewChapters, public IPlayerMemory, public IInitializable
{
public:
    void Construct(ISaverService& saver, IChapterDataManager& chapters, IRelationController& relations,
        SlotPurchaseService& purchases, ISubscriptionsService* subscriptions, ILocalStoryProgressService& localProgress,
        StoryModelCache& cache, SaveLanes& lanes, IStatsCostumesService* statsCostumes);
    void Initialize() override;
    void BeginPlayer() override;

    std::optional<std::vector<int>> GetWardrobeCharactersOrder(StorySlot slot) override;
    std::optional<ChaptersEquippedItemsData> GetChaptersEquippedItemsData(StorySlot slot) override;
    void SetChaptersEquippedItemsData(StorySlot slot, ChaptersEquippedItemsData chaptersEquippedItems) override;

    void SaveSlide(
        StorySlot slot, int chapterId, int slideId, std::optional<int> lastSlideWithZoom, bool needLocalSave) override;
    int GetLastSavedSlide(StorySlot slot, int chapterId) const override;
    std::optional<int> GetLastSlideWithZoom(StorySlot slot, int chapterId) const override;

    Task<Optional<StorySave>> LoadUserStoryGameDataAsync(StorySlot slot) override;
    Task<> SaveStoryAndGameData(StorySlot slot) override;
    Task<> SaveStoryData(std::shared_ptr<SlotViewModel> model) override;
    Task<> SaveHeroNameAsync(StorySlot slot, QString name) override;
    Task<> SaveStatsDataForStoryAsync(StorySlot slot, StatsCostumesDataChapters statsCostumeData) override;
    Task<> SaveWardrobeCharactersOrder(StorySlot slot, std::vector<int> saveData) override;
    Task<> SaveChaptersEquippedItemsData(StorySlot slot, ChaptersEquippedItemsData chaptersEquippedItems) override;

    void ReadForNewChapter(StorySlot slot) override;
    Task<> UntilRegistered() override;
    Task<ChapterSaveResult> SaveNewChapterAsync(StorySlot slot, Shared<ChapterModel> currentChapter,
        Shared<ChapterModel> previousChapter, int slideId) override;
    Task<ChapterSaveResult> SaveCurrentChapterAsync(
        StorySlot slot, Shared<ChapterModel> chapterModel, int currentChoiceSlide) override;
    Task<ChapterSaveResult> SaveLastChapterAsync(
        StorySlot slot, Shared<ChapterModel> currentModel, int slideId, bool isPaid) override;

    Task<std::optional<ChapterRelations>> LoadRemoteChapterDataById(StorySlot slot, int chapterId) override;
    Task<> ApplyRelationOperationToCharacterAsync(StorySlot slot, Shared<ChapterModel> chapterModel,
        int currentChoiceSlide, int charId, QString charName, int points, RelationOperation operation, bool needSave,
        IChangeStatPopup* storyScreen) override;
    Task<> AddRelationProgressAsync(std::vector<StorySlot> slots_, Code::Progress progress) override;

    Task<> ClearStoryData(StorySlot slot) override;
    Task<> ClearToChapterData(StorySlot slot, Shared<ChapterModel> chapterModel) override;

private:
    struct MissingRelations
    {
        std::vector<int> NotRead; // stories
        // Another device has gone on to the next chapter since the saves were listed: what this one would open is
        // behind that.
        std::vector<int> Outdated;
    };
    Task<MissingRelations> ReadRelations(std::vector<StorySlot> slots_, Code::Progress progress);

    struct BeforeChapter
    {
        StorySlot Slot;
        std::optional<Seconds> AskedAt;
        bool IsBegunElsewhere = false; // though no chapter was known here
    };

    void RequireChange(StorySlot slot, const std::function<void(StoryGameData&)>& change);
    void RequireProgress(StorySlot slot) const;
    Task<BeforeChapter> ReadBeforeChapter(StorySlot slot);
    Task<BeforeChapter> TakeReadingBefore(StorySlot slot);
    Task<> SaveSlot(StorySlot slot);
    Task<> LoadAndEquip(StorySlot slot, ChaptersEquippedItemsData chaptersEquippedItems);
    Task<> ReadNumbers(StorySlot slot, std::vector<int> chapterIds);
    Task<> ReadNumbersOfGrants(StorySlot slot);
    Task<std::optional<ChapterPlace>> FindPlaceToReset(StorySlot slot, int chapterId);
    void ForgetLostGrants(StorySlot slot);
    Task<> ResetToChapter(StorySlot slot, int order, int savedAs);
    bool IsBegunAnew(StorySlot slot, int chapterOrder);
    void ForgetFrom(StorySlot slot, int chapterOrder);

    IRelationController* _relations = nullptr;
    ILocalStoryProgressService* _localProgress = nullptr;
    IStatsCostumesService* _statsCostumes = nullptr;
    Subscription _statusChanges;
    // Whoever loads a slot's data meanwhile waits for these.
    std::optional<Task<>> _registration;
    std::map<StorySlot, Task<>> _equipping;
    std::optional<Task<BeforeChapter>> _readingBefore;
};

} // namespace Code
