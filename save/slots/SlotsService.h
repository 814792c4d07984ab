#pragma once

#include "platform/Container.h"
#include "save/ISaverService.h"
#include "save/ISlotsService.h"
#include "save/slots/ActiveSlots.h"
#include "save/slots/ShownSlots.h"
#include "save/slots/SlotChapters.h"
#include "save/slots/SlotPurchaseService.h"
#include "save/slots/SlotsProgress.h"
#include "save/slots/SlotsWardrobe.h"
#include "save/slots/StoryModelCache.h"

namespace Code {

// The door through which other folders reach the slots. What is asked goes to the class that owns it; itself it only
// writes the hero's name and what a player puts in order.
class SlotsService : public ISlotsService, public IInitializable
{
public:
    void Construct(SlotsProgress& progress, const ActiveSlots& active, ShownSlots& shown,
        SlotPurchaseService& purchases, SlotsWardrobe& wardrobe, SlotChapters& chapters, StoryModelCache& cache,
        ISaverService& saver);
    void Initialize() override;

    StorySlot GetActiveSlot(int storyId) const override { return _active->Get(storyId); }
    bool IsOpen(StorySlot slot) const override { return _active->IsOpen(slot); }
    Task<> CreateCache(std::map<int, int> chaptersCount, ContextProgress progress) override
    {
        return _shown->CreateCache(std::move(chaptersCount), std::move(progress));
    }
    Task<> RenewCache(std::map<int, int> chaptersCount) override
    {
        return _shown->RenewCache(std::move(chaptersCount));
    }
    Task<> LoadSlotsAsync(int storyId, SlotsLoadingMode mode) override { return _shown->LoadSlotsAsync(storyId, mode); }
    Task<StorySlot> PrepareSlot(StorySlot slot) override { return _shown->PrepareSlot(slot); }
    Task<> SelectSlotModelView(StorySlot slot, bool isNeedUpdateProgressFromServer) override
    {
        return _shown->SelectSlotModelView(slot, isNeedUpdateProgressFromServer);
    }
    Task<SlotPurchaseResult> BuySlotAsync(int storyId, int price) override
    {
        return _purchases->BuySlotAsync(storyId, price);
    }
    void OpenShop() override { _purchases->OpenShop(); }
    void DeleteStoryDataLocalSaved() override { _cache->Outdate(); }

    std::optional<StoryProgressModel> GetStoryProgress(StorySlot slot) const override
    {
        return _progress->GetStoryProgress(slot);
    }
    OrderedMap<int, StoryProgressModel> GetStoryProgressModels(int storyId) const override
    {
        return _progress->GetStoryProgressModels(storyId);
    }
    std::optional<int> GetNextSlot(int storyId) const override { return _active->GetNext(storyId); }
    int GetOpenSlotsCount(int storyId) const override { return _progress->GetOpenSlotsCount(storyId); }
    int GetPurchasedSlotsCount(int storyId) const override { return _progress->GetPurchasedSlotsCount(storyId); }
    std::optional<int> GetSlotPrice(int storyId) const override { return _progress->GetSlotPrice(storyId); }
    SlotViewModels GetSlotViewModels(int storyId) const override { return _shown->GetSlotViewModels(storyId); }
    bool IsChapterDone(StorySlot slot, int chapterId) const override
    {
        return _progress->IsChapterDone(slot, chapterId);
    }
    int GetLastChapter(StorySlot slot) const override { return _progress->GetLastChapter(slot); }
    bool HasRegisteredChapter(StorySlot slot, int chapterId) const override
    {
        return _progress->HasRegisteredChapter(slot, chapterId);
    }
    int GetChapterNumber(StorySlot slot, int chapterId) const override
    {
        return _progress->GetChapterNumber(slot, chapterId);
    }
    ChapterPlace GetChapterPlace(StorySlot slot, int chapterId) const override
    {
        return _progress->GetChapterPlace(slot, chapterId);
    }
    int GetNumberOfChaptersCompletedOverTime(int storyId) const override
    {
        return _progress->GetNumberOfChaptersCompletedOverTime(storyId);
    }

    bool HasWardrobeSaveData(int storyId) const override { return _saver->HasWardrobeSaveData(storyId); }
    void Choose(StorySlot slot, int itemId, const std::function<void(int)>& wear) override
    {
        _cache->Choose(slot, itemId, wear);
    }
    std::optional<std::vector<int>> GetWardrobeCharactersOrder(StorySlot slot) override
    {
        return _cache->Get(slot)->GameData->wardrobeCharactersOrder;
    }
    std::optional<ChaptersEquippedItemsData> GetChaptersEquippedItemsData(StorySlot slot) override
    {
        return _cache->Get(slot)->GameData->chaptersEquippedItems;
    }
    void SetChaptersEquippedItemsData(StorySlot slot, ChaptersEquippedItemsData chaptersEquippedItems) override
    {
        _cache->Equip(slot, std::move(chaptersEquippedItems));
    }

    void SaveSlide(StorySlot slot, int chapterId, int slideId, std::optional<int> lastSlideWithZoom) override
    {
        _chapters->SaveSlide(slot, chapterId, slideId, lastSlideWithZoom);
    }
    int GetLastSavedSlide(StorySlot slot, int chapterId) const override
    {
        return _chapters->GetLastSavedSlide(slot, chapterId);
    }
    std::optional<int> GetLastSlideWithZoom(StorySlot slot, int chapterId) const override
    {
        return _chapters->GetLastSlideWithZoom(slot, chapterId);
    }

    Task<Optional<StorySave>> LoadUserStoryGameDataAsync(StorySlot slot) override;
    Task<> SaveStoryAndGameData(StorySlot slot) override;
    Task<> SaveStoryData(std::shared_ptr<SlotViewModel> model) override { return _shown->SaveNames(model); }
    QString GetHeroName(StorySlot slot) override;
    Task<> SaveHeroNameAsync(StorySlot slot, QString name) override;
    Task<> SaveStatsDataForStoryAsync(StorySlot slot, StatsCostumesDataChapters statsCostumeData) override;
    Task<> SaveWardrobeCharactersOrder(StorySlot slot, std::vector<int> saveData) override;
    Task<> SaveChaptersEquippedItemsData(StorySlot slot, ChaptersEquippedItemsData chaptersEquippedItems) override;

    Task<ChapterSaveResult> SaveNewChapterAsync(
        StorySlot slot, Shared<ChapterModel> currentChapter, Shared<ChapterModel> previousChapter, int slideId) override
    {
        return _chapters->SaveNewChapterAsync(slot, std::move(currentChapter), std::move(previousChapter), slideId);
    }
    Task<ChapterSaveResult> SaveCurrentChapterAsync(
        StorySlot slot, Shared<ChapterModel> chapterModel, int currentChoiceSlide) override
    {
        return _chapters->SaveCurrentChapterAsync(slot, std::move(chapterModel), currentChoiceSlide);
    }
    Task<ChapterSaveResult> SaveLastChapterAsync(
        StorySlot slot, Shared<ChapterModel> currentModel, int slideId) override
    {
        return _chapters->SaveLastChapterAsync(slot, std::move(currentModel), slideId);
    }
    void NoteInSave(StorySlot slot, int chapterId, const std::function<void(ChapterPlace&)>& note) override
    {
        _chapters->NoteInSave(slot, chapterId, note);
    }

    Task<std::optional<ChapterRelations>> LoadRemoteChapterDataById(StorySlot slot, int chapterId) override
    {
        return _chapters->LoadRemoteChapterDataById(slot, chapterId);
    }
    Task<> ApplyRelationOperationToCharacterAsync(StorySlot slot, Shared<ChapterModel> chapterModel,
        int currentChoiceSlide, int charId, QString charName, int points, RelationOperation operation, bool needSave,
        IChangeStatPopup* storyScreen) override
    {
        return _chapters->ApplyRelationOperationToCharacterAsync(slot, std::move(chapterModel), currentChoiceSlide,
            charId, std::move(charName), points, operation, needSave, storyScreen);
    }
    Task<> AddRelationProgressAsync(std::vector<StorySlot> slots_, Progress progress) override
    {
        return _chapters->AddRelationProgressAsync(std::move(slots_), std::move(progress));
    }

protected:
    WardrobeRecord GetRecord(StorySlot slot, int characterId, WardrobeRecord kind, bool ignoreSlots) override
    {
        return _wardrobe->GetRecord(slot, characterId, std::move(kind), ignoreSlots);
    }
    void SetRecord(StorySlot slot, int characterId, WardrobeRecord record) override
    {
        _wardrobe->SetRecord(slot, characterId, std::move(record));
    }

private:
    SlotsProgress* _progress = nullptr;
    const ActiveSlots* _active = nullptr;
    ShownSlots* _shown = nullptr;
    SlotPurchaseService* _purchases = nullptr;
    SlotsWardrobe* _wardrobe = nullptr;
    SlotChapters* _chapters = nullptr;
    StoryModelCache* _cache = nullptr;
    ISaverService* _saver = nullptr;
    Subscription _countChanges, _selections, _learning;
};

} // namespace Code
