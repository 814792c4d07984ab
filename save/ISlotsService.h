#pragma once

#include "core/Optional.h"
#include "platform/Event.h"
#include "platform/Progress.h"
#include "save/ChapterPlace.h"
#include "save/ChapterSaveResult.h"
#include "save/SlotViewModel.h"
#include "save/StoriesProgress.h"
#include "save/UserGameData.h"
#include "save/WardrobeSaves.h"
#include "save/slots/SlotPurchaseResult.h"
#include "story/model/ChapterModel.h"

namespace Code {

class IChangeStatPopup;

enum class SlotsLoadingMode
{
    Default = 0,    // builds the story's slots unless they stand
    ClearCache = 1, // builds them anew
};

// The save slots of every story, numbered from 1. Asynchronous operations throw SaveError when the server didn't
// confirm them, and std::invalid_argument when the slot's save couldn't be read; they run to their end even when nobody
// waits any more.
class ISlotsService : public WardrobeSaves
{
public:
    static constexpr int MAX_SLOTS = 10;
    static constexpr int DEFAULT_START_SLOT = 1;

    // The subscription has changed: the slots that were on show have to be loaded again.
    Event<> OnSlotModelsCacheCleared;
    // The story has another active slot, at once: its saves may take long.
    Event<StorySlot> SlotSelected;

    // Where the story would be opened now. A tap, the end of a subscription or another device change that at any time:
    // ask when something begins, and name that slot from then on. An open story names its own.
    virtual StorySlot GetActiveSlot(int storyId) const = 0;

    // At each start of the main menu; chaptersCount by story id.
    virtual Task<> CreateCache(std::map<int, int> chaptersCount, ContextProgress progress) = 0;
    virtual Task<> LoadSlotsAsync(int storyId, SlotsLoadingMode mode) = 0;
    // To open the story in that slot: what other devices have saved since the menu opened counts too.
    virtual Task<> PrepareSlot(StorySlot slot) = 0;
    virtual Task<> SelectSlotModelView(StorySlot slot, bool isNeedUpdateProgressFromServer) = 0;
    // For the price that the button has named.
    virtual Task<SlotPurchaseResult> BuySlotAsync(int storyId, int price) = 0;
    virtual void OpenShop() = 0;
    // Log-out, deletion of the profile, clearing of the device's caches.
    virtual void DeleteStoryDataLocalSaved() = 0;

    // How far the stories got. Nothing and 0 for what hasn't been played.
    virtual std::optional<StoryProgressModel> GetStoryProgress(StorySlot slot) const = 0;
    virtual OrderedMap<int, StoryProgressModel> GetStoryProgressModels(int storyId) const = 0; // by slot
    virtual int GetOpenSlotsCount(int storyId) const = 0;
    virtual int GetPurchasedSlotsCount(int storyId) const = 0;
    virtual std::optional<int> GetSlotPrice(int storyId) const = 0;
    // Those that are open and those that rest; empty until they are loaded. As many as the server counts are open: the
    // ones that were read last, then empty ones.
    virtual SlotViewModels GetSlotViewModels(int storyId) const = 0;
    virtual bool IsChapterDone(StorySlot slot, int chapterId) const = 0;
    virtual int GetLastChapter(StorySlot slot) const = 0;
    virtual bool HasRegisteredChapter(StorySlot slot, int chapterId) const = 0;
    // Its order when it was saved: all that is known of one that the story no longer has.
    virtual int GetChapterNumber(StorySlot slot, int chapterId) const = 0;
    // As it was saved last, with what was read and paid up to then; empty where that isn't known.
    virtual ChapterPlace GetChapterPlace(StorySlot slot, int chapterId) const = 0;
    virtual int GetNumberOfChaptersCompletedOverTime(StorySlot slot) const = 0;

    virtual bool HasWardrobeSaveData(int storyId) const = 0;
    // What the player chooses holds, also where it is worn already and another device has put on something else since.
    // `wear` sets the item; it is called with another one first.
    virtual void Choose(StorySlot slot, int itemId, const std::function<void(int)>& wear) = 0;
    virtual std::optional<std::vector<int>> GetWardrobeCharactersOrder(StorySlot slot) = 0;
    virtual std::optional<ChaptersEquippedItemsData> GetChaptersEquippedItemsData(StorySlot slot) = 0;
    // Saved with the next SaveStoryAndGameData.
    virtual void SetChaptersEquippedItemsData(StorySlot slot, ChaptersEquippedItemsData chaptersEquippedItems) = 0;

    // The slide that is on the screen. With needLocalSave it also goes to the device's store, every five seconds.
    virtual void SaveSlide(
        StorySlot slot, int chapterId, int slideId, std::optional<int> lastSlideWithZoom, bool needLocalSave) = 0;
    virtual int GetLastSavedSlide(StorySlot slot, int chapterId) const = 0; // -1 when there is none
    virtual std::optional<int> GetLastSlideWithZoom(StorySlot slot, int chapterId) const = 0;

    // The slot's save, with what other devices have changed. Whoever holds it sees every later change too.
    virtual Task<Optional<StorySave>> LoadUserStoryGameDataAsync(StorySlot slot) = 0;
    virtual Task<> SaveStoryAndGameData(StorySlot slot) = 0;
    virtual Task<> SaveStoryData(std::shared_ptr<SlotViewModel> model) = 0;
    virtual Task<> SaveHeroNameAsync(StorySlot slot, QString name) = 0;
    virtual Task<> SaveStatsDataForStoryAsync(StorySlot slot, StatsCostumesDataChapters statsCostumeData) = 0;
    virtual Task<> SaveWardrobeCharactersOrder(StorySlot slot, std::vector<int> saveData) = 0;
    virtual Task<> SaveChaptersEquippedItemsData(StorySlot slot, ChaptersEquippedItemsData chaptersEquippedItems) = 0;

    // The slot's chapters. These throw only when a save can't be made at all: the points aren't known, or a new
    // chapter can't be begun without the server's word.
    virtual Task<ChapterSaveResult> SaveNewChapterAsync(
        StorySlot slot, Shared<ChapterModel> currentChapter, Shared<ChapterModel> previousChapter, int slideId) = 0;
    virtual Task<ChapterSaveResult> SaveCurrentChapterAsync(
        StorySlot slot, Shared<ChapterModel> chapterModel, int currentChoiceSlide) = 0;
    virtual Task<ChapterSaveResult> SaveLastChapterAsync(
        StorySlot slot, Shared<ChapterModel> currentModel, int slideId, bool isPaid) = 0;

    virtual Task<std::optional<ChapterRelations>> LoadRemoteChapterDataById(StorySlot slot, int chapterId) = 0;
    virtual Task<> ApplyRelationOperationToCharacterAsync(StorySlot slot, Shared<ChapterModel> chapterModel,
        int currentChoiceSlide, int charId, QString charName, int points, RelationOperation operation, bool needSave,
        IChangeStatPopup* storyScreen) = 0;
    // Replaces all points that are in memory by those of these slots.
    virtual Task<> AddRelationProgressAsync(std::vector<StorySlot> slots_, Progress progress) = 0;

    // Back to the beginning of the story, or of a chapter.
    virtual Task<> ClearStoryData(StorySlot slot) = 0;
    virtual Task<> ClearToChapterData(StorySlot slot, Shared<ChapterModel> chapterModel) = 0;
};

} // namespace Code
