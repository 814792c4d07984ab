#pragma once

#include "core/Optional.h"
#include "platform/Event.h"
#include "platform/Progress.h"
#include "save/ChapterSaveResult.h"
#include "save/SlotViewModel.h"
#include "save/StoriesProgress.h"
#include "save/UserGameData.h"
#include "save/slots/SlotPurchaseResult.h"
#include "story/model/ChapterModel.h"
#include "story/model/Relations.h"

namespace Code {

class IChangeStatPopup;

enum class SlotsLoadingMode
{
    Default = 0,    // builds the story's slots unless they stand
    ClearCache = 1, // builds them anew
    Newest = 2,     // to open the story: what other devices have saved since the menu opened counts too
};

// The save slots of every story, numbered from 1. One of them is active: whatever is read or written here about a story
// is that slot's. Asynchronous operations throw SaveError when the server didn't confirm them, and
// std::invalid_argument when the story has no active slot that could be read; they run to their end even when nobody
// waits any more.
class ISlotsService
{
public:
    static constexpr int MAX_SLOTS = 10;
    static constexpr int DEFAULT_START_SLOT = 1;

    virtual ~ISlotsService() = default;

    // The subscription has changed: the slots that were on show have to be loaded again.
    Event<> OnSlotModelsCacheCleared;

    // At each start of the main menu; chaptersCount by story id.
    virtual Task<> CreateCache(std::map<int, int> chaptersCount, ContextProgress progress) = 0;
    virtual Task<> LoadSlotsAsync(int storyId, SlotsLoadingMode mode) = 0;
    virtual Task<> SelectSlotModelView(int storyId, int selectedSlotIndex, bool isNeedUpdateProgressFromServer) = 0;
    virtual Task<SlotPurchaseResult> BuySlotAsync(int storyId) = 0;
    virtual void OpenShop() = 0;
    // Log-out, deletion of the profile, clearing of the device's caches.
    virtual void DeleteStoryDataLocalSaved() = 0;

    // How far the stories got. Nothing and 0 for a story that hasn't been played.
    virtual int GetActiveSlotIndex(int storyId) const = 0; // 1 for a story that hasn't been played
    virtual std::optional<StoryProgressModel> GetStoryProgress(int storyId) const = 0;
    virtual OrderedMap<int, StoryProgressModel> GetStoryProgressModels(int storyId) const = 0; // by slot
    virtual int GetOpenSlotsCount(int storyId) const = 0;
    virtual int GetPurchasedSlotsCount(int storyId) const = 0;
    virtual std::optional<int> GetSlotPrice(int storyId) const = 0;
    virtual SlotViewModels GetSlotViewModels(int storyId) const = 0; // empty until they are loaded
    virtual bool IsChapterDone(int storyId, int chapterId) const = 0;
    virtual bool IsChapterDone(int storyId, int slot, int chapterId) const = 0;
    virtual int GetLastChapter(int storyId) const = 0;
    virtual int GetLastChapterInSlot(int storyId, int slot) const = 0;
    virtual OrderedMap<int, int> GetLastChaptersInAllSlots(int storyId) const = 0; // by slot
    virtual bool HasRegisteredChapter(int storyId, int chapterId) const = 0;
    virtual int GetNumberOfChaptersCompletedOverTime(int storyId) const = 0;

    // What everybody owns, with what they wear in the active slot. With ignoreSlots as last worn in any slot.
    virtual bool HasWardrobeSaveData(int storyId) const = 0;
    virtual std::optional<CostumesSaveData> GetSaveCostumes(int storyId, bool ignoreSlots) = 0;
    virtual std::optional<HairStylesSaveData> GetSaveHairStyles(int storyId, bool ignoreSlots) = 0;
    virtual std::optional<AccessoriesSaveData> GetSaveAccessories(int storyId, bool ignoreSlots) = 0;
    virtual std::optional<AppearancesSaveData> GetSaveAppearances(int storyId, bool ignoreSlots) = 0;
    virtual std::optional<MakeupSaveData> GetSaveMakeup(int storyId, bool ignoreSlots) = 0;
    virtual std::optional<CostumesSaveData> GetCharacterSaveCostumes(
        int storyId, int characterId, bool ignoreSlots) = 0;
    virtual std::optional<HairStylesSaveData> GetCharacterSaveHairStyles(
        int storyId, int characterId, bool ignoreSlots) = 0;
    virtual std::optional<AccessoriesSaveData> GetCharacterSaveAccessories(
        int storyId, int characterId, bool ignoreSlots) = 0;
    virtual std::optional<AppearancesSaveData> GetCharacterSaveAppearances(
        int storyId, int characterId, bool ignoreSlots) = 0;
    virtual std::optional<MakeupSaveData> GetCharacterSaveMakeup(int storyId, int characterId, bool ignoreSlots) = 0;
    // Kept on the device until SaveStoryAndGameData.
    virtual void SetCostumesData(int storyId, CostumesSaveData saveData) = 0;
    virtual void SetHairStylesData(int storyId, HairStylesSaveData saveData) = 0;
    virtual void SetAccessoriesData(int storyId, AccessoriesSaveData saveData) = 0;
    virtual void SetAppearancesData(int storyId, AppearancesSaveData saveData) = 0;
    virtual void SetMakeupData(int storyId, MakeupSaveData saveData) = 0;
    virtual void SetCharacterCostumesData(int storyId, int characterId, CostumesSaveData saveData) = 0;
    virtual void SetCharacterHairStylesData(int storyId, int characterId, HairStylesSaveData saveData) = 0;
    virtual void SetCharacterAccessoriesData(int storyId, int characterId, AccessoriesSaveData saveData) = 0;
    virtual void SetCharacterAppearancesData(int storyId, int characterId, AppearancesSaveData saveData) = 0;
    virtual void SetCharacterMakeupData(int storyId, int characterId, MakeupSaveData saveData) = 0;
    virtual std::optional<std::vector<int>> GetWardrobeCharactersOrder(int storyId) = 0;
    virtual std::optional<ChaptersEquippedItemsData> GetChaptersEquippedItemsData(int storyId) = 0;
    // Saved with the next SaveStoryAndGameData.
    virtual void SetChaptersEquippedItemsData(int storyId, ChaptersEquippedItemsData chaptersEquippedItems) = 0;

    // The slide that is on the screen. With needLocalSave it also goes to the device's store, every five seconds.
    virtual void SaveSlide(
        int storyId, int chapterId, int slideId, std::optional<int> lastSlideWithZoom, bool needLocalSave) = 0;
    virtual int GetLastSavedSlide(int storyId, int chapterId) const = 0; // -1 when there is none
    virtual std::optional<int> GetLastSlideWithZoom(int storyId, int chapterId) const = 0;

    // The active slot's save, with what other devices have changed. Whoever holds it sees every later change too.
    virtual Task<Optional<StorySave>> LoadUserStoryGameDataAsync(int storyId) = 0;
    virtual Task<> SaveStoryAndGameData(int storyId) = 0;
    virtual Task<> SaveStoryData(std::shared_ptr<SlotViewModel> model) = 0;
    virtual Task<> SaveHeroNameAsync(int storyId, QString name) = 0;
    virtual Task<> SaveStatsDataForStoryAsync(int storyId, StatsCostumesDataChapters statsCostumeData) = 0;
    virtual Task<> SaveWardrobeCharactersOrder(int storyId, std::vector<int> saveData) = 0;
    virtual Task<> SaveChaptersEquippedItemsData(int storyId, ChaptersEquippedItemsData chaptersEquippedItems) = 0;

    // The active slot's chapters. These throw only when a save can't be made at all: the points aren't known, or a new
    // chapter can't be begun without the server's word.
    virtual Task<ChapterSaveResult> SaveNewChapterAsync(
        int storyId, Shared<ChapterModel> currentChapter, Shared<ChapterModel> previousChapter, int slideId) = 0;
    virtual Task<ChapterSaveResult> SaveCurrentChapterAsync(
        int storyId, Shared<ChapterModel> chapterModel, int currentChoiceSlide) = 0;
    virtual Task<ChapterSaveResult> SaveLastChapterAsync(
        int storyId, Shared<ChapterModel> currentModel, int slideId, bool isPaid) = 0;

    virtual Task<std::optional<ChapterRelations>> LoadRemoteChapterDataById(int storyId, int chapterId) = 0;
    virtual Task<> ApplyRelationOperationToCharacterAsync(int storyId, Shared<ChapterModel> chapterModel,
        int currentChoiceSlide, int charId, QString charName, int points, RelationOperation operation, bool needSave,
        IChangeStatPopup* storyScreen) = 0;
    // Replaces the points of all stories by those of the given ones.
    virtual Task<> AddRelationProgressAsync(std::vector<int> storiesId, Progress progress) = 0;
    virtual Task<> AddRelationProgressAsync(int storyId) = 0;

    // Back to the beginning of the story, or of a chapter.
    virtual Task<> ClearStoryData(int storyId) = 0;
    virtual Task<> ClearToChapterData(int storyId, Shared<ChapterModel> chapterModel) = 0;
};

} // namespace Code
