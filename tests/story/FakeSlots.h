#pragma once

#include "save/ISlotsService.h"
#include "story/gameplay/IRelationController.h"

#include <set>

namespace Code::inline StoryTests {

// One save slot, without a server.
struct FakeSlots : ISlotsService
{
    int activeSlot = 1;
    mutable std::map<int, std::vector<int>> chapters; // story → saved chapters, the last one played last
    std::set<int> done;
    std::optional<CostumesSaveData> costumes, friendsCostumes;
    std::optional<HairStylesSaveData> hairStyles, friendsHairStyles;
    std::optional<AppearancesSaveData> appearances;
    std::optional<AccessoriesSaveData> accessories, friendsAccessories;
    std::optional<MakeupSaveData> makeup;
    StorySave save;
    int savedStats = 0;
    int savedSlide = -1;
    IRelationController* relations = nullptr;
    std::function<Task<ChapterSaveResult>(int, Shared<ChapterModel>, Shared<ChapterModel>)> onNewChapter;
    Task<> relationsLoaded = Finished();
    std::vector<std::pair<int, bool>> saves; // of the chapter: the slide, and whether it was the end
    ChapterSaveResult result = ChapterSaveResult::Taken;

    Task<> CreateCache(std::map<int, int>, ContextProgress) override { NotFaked(); }
    Task<> LoadSlotsAsync(int, SlotsLoadingMode) override { NotFaked(); }
    Task<> SelectSlotModelView(int, int, bool) override { NotFaked(); }
    Task<SlotPurchaseResult> BuySlotAsync(int) override { NotFaked(); }
    void OpenShop() override { NotFaked(); }
    void DeleteStoryDataLocalSaved() override { NotFaked(); }
    int GetActiveSlotIndex(int) const override { return activeSlot; }
    std::optional<StoryProgressModel> GetStoryProgress(int storyId) const override
    {
        StoryProgressModel progress;
        progress.StoryId = storyId;
        for (const int id : chapters[storyId])
            progress.Chapters[id] = {id, {}, done.contains(id)};
        return progress;
    }
    OrderedMap<int, StoryProgressModel> GetStoryProgressModels(int) const override { NotFaked(); }
    int GetOpenSlotsCount(int) const override { NotFaked(); }
    int GetPurchasedSlotsCount(int) const override { NotFaked(); }
    std::optional<int> GetSlotPrice(int) const override { NotFaked(); }
    SlotViewModels GetSlotViewModels(int) const override { NotFaked(); }
    bool IsChapterDone(int, int chapterId) const override { return done.contains(chapterId); }
    bool IsChapterDone(int storyId, int slot, int chapterId) const override
    {
        return slot == activeSlot && done.contains(chapterId) && storyId != 0;
    }
    int GetLastChapter(int storyId) const override { return chapters[storyId].empty() ? 0 : chapters[storyId].back(); }
    int GetLastChapterInSlot(int, int) const override { NotFaked(); }
    OrderedMap<int, int> GetLastChaptersInAllSlots(int storyId) const override
    {
        return {{activeSlot, GetLastChapter(storyId)}};
    }
    bool HasRegisteredChapter(int storyId, int chapterId) const override
    {
        return std::ranges::find(chapters[storyId], chapterId) != chapters[storyId].end();
    }
    int GetNumberOfChaptersCompletedOverTime(int storyId) const override
    {
        return int(std::ranges::count_if(chapters[storyId], [this](int id) { return done.contains(id); }));
    }
    bool HasWardrobeSaveData(int) const override { NotFaked(); }
    std::optional<CostumesSaveData> GetSaveCostumes(int, bool) override { return costumes; }
    std::optional<HairStylesSaveData> GetSaveHairStyles(int, bool) override { return hairStyles; }
    std::optional<AccessoriesSaveData> GetSaveAccessories(int, bool) override { return accessories; }
    std::optional<AppearancesSaveData> GetSaveAppearances(int, bool) override { return appearances; }
    std::optional<MakeupSaveData> GetSaveMakeup(int, bool) override { return makeup; }
    std::optional<CostumesSaveData> GetCharacterSaveCostumes(int, int, bool) override { return friendsCostumes; }
    std::optional<HairStylesSaveData> GetCharacterSaveHairStyles(int, int, bool) override { return friendsHairStyles; }
    std::optional<AccessoriesSaveData> GetCharacterSaveAccessories(int, int, bool) override
    {
        return friendsAccessories;
    }
    std::optional<AppearancesSaveData> GetCharacterSaveAppearances(int, int, bool) override { NotFaked(); }
    std::optional<MakeupSaveData> GetCharacterSaveMakeup(int, int, bool) override { return std::nullopt; }
    void SetCostumesData(int, CostumesSaveData data) override { costumes = data; }
    void SetHairStylesData(int, HairStylesSaveData data) override { hairStyles = data; }
    void SetAccessoriesData(int, AccessoriesSaveData data) override { accessories = data; }
    void SetAppearancesData(int, AppearancesSaveData data) override { appearances = data; }
    void SetMakeupData(int, MakeupSaveData data) override { makeup = data; }
    void SetCharacterCostumesData(int, int, CostumesSaveData data) override { friendsCostumes = data; }
    void SetCharacterHairStylesData(int, int, HairStylesSaveData data) override { friendsHairStyles = data; }
    void SetCharacterAccessoriesData(int, int, AccessoriesSaveData data) override { friendsAccessories = data; }
    void SetCharacterAppearancesData(int, int, AppearancesSaveData) override { NotFaked(); }
    void SetCharacterMakeupData(int, int, MakeupSaveData) override { NotFaked(); }
    std::optional<std::vector<int>> GetWardrobeCharactersOrder(int) override { NotFaked(); }
    std::optional<ChaptersEquippedItemsData> GetChaptersEquippedItemsData(int) override { NotFaked(); }
    void SetChaptersEquippedItemsData(int, ChaptersEquippedItemsData) override { NotFaked(); }
    void SaveSlide(int, int, int slideId, std::optional<int>, bool) override { savedSlide = slideId; }
    int GetLastSavedSlide(int, int) const override { return savedSlide; }
    std::optional<int> GetLastSlideWithZoom(int, int) const override { NotFaked(); }
    Task<Optional<StorySave>> LoadUserStoryGameDataAsync(int) override
    {
        return Finished(save ? Optional<StorySave>(save) : Optional<StorySave>());
    }
    Task<> SaveStoryAndGameData(int) override { return Finished(); }
    Task<> SaveStoryData(std::shared_ptr<SlotViewModel>) override { NotFaked(); }
    Task<> SaveHeroNameAsync(int, QString) override { NotFaked(); }
    Task<> SaveStatsDataForStoryAsync(int, StatsCostumesDataChapters statsCostumeData) override
    {
        const_cast<SaverSystem::StoryModel&>(*save).GameData->statsCostumes = statsCostumeData;
        ++savedStats;
        return Finished();
    }
    Task<> SaveWardrobeCharactersOrder(int, std::vector<int>) override { NotFaked(); }
    Task<> SaveChaptersEquippedItemsData(int, ChaptersEquippedItemsData) override { NotFaked(); }
    Task<ChapterSaveResult> SaveNewChapterAsync(
        int storyId, Shared<ChapterModel> currentChapter, Shared<ChapterModel> previousChapter, int) override
    {
        return onNewChapter ? onNewChapter(storyId, currentChapter, previousChapter)
                            : Finished(ChapterSaveResult::Taken);
    }
    Task<ChapterSaveResult> SaveCurrentChapterAsync(int, Shared<ChapterModel>, int slideId) override
    {
        saves.push_back({slideId, false});
        return Finished(result);
    }
    Task<ChapterSaveResult> SaveLastChapterAsync(int, Shared<ChapterModel>, int slideId, bool) override
    {
        saves.push_back({slideId, true});
        return Finished(result);
    }
    Task<std::optional<ChapterRelations>> LoadRemoteChapterDataById(int, int) override { NotFaked(); }
    Task<> ApplyRelationOperationToCharacterAsync(int storyId, Shared<ChapterModel> chapter, int slideId,
        int characterId, QString name, int points, RelationOperation operation, bool needSave,
        IChangeStatPopup* popup) override
    {
        return relations->ApplyRelationOperationToCharacter(
            storyId, activeSlot, chapter, slideId, characterId, name, points, operation, needSave, popup);
    }
    Task<> AddRelationProgressAsync(std::vector<int>, Progress) override { return relationsLoaded; }
    Task<> AddRelationProgressAsync(int) override { NotFaked(); }
    Task<> ClearStoryData(int) override { NotFaked(); }
    Task<> ClearToChapterData(int, Shared<ChapterModel>) override { NotFaked(); }

private:
    [[noreturn]] static void NotFaked(const char* what = __builtin_FUNCTION())
    {
        throw std::logic_error(std::string("not faked: ") + what);
    }
};

} // namespace Code::inline StoryTests
