/*
 * Turns the progress and the cached saves of a story into views of its slots. A build first moves
 * or repairs old slots, then loads the saves side by side and at last selects the played slot.
 * Loading and building wait for a story's running build, which is kept by story, and a purchase is
 * shared in the same way.
 */
#pragma once

#include "save/ISlotsRenewal.h"
#include "save/slots/SlotsWardrobe.h"

namespace Code {

class IChapterDataManager;
class SaveLanes;
class SlotPurchaseService;

// The part of the slots' service that builds the slots of the stories, selects and buys them.
class SlotsLoading : public SlotsWardrobe, public ISlotsRenewal
{
public:
    Task<> CreateCache(std::map<int, int> chaptersCount, ContextProgress progress) override;
    Task<> RenewCache(std::map<int, int> chaptersCount) override;
    // ClearCache drops the views and outdates the saves before it builds; otherwise a story that
    // has views only reads again the slots without a model.
    Task<> LoadSlotsAsync(int storyId, SlotsLoadingMode mode) override;
    Task<> PrepareSlot(StorySlot slot) override;
    Task<> SelectSlotModelView(StorySlot slot, bool isNeedUpdateProgressFromServer) override;
    // A second call during a purchase gets the running task, whatever price it names.
    Task<SlotPurchaseResult> BuySlotAsync(int storyId, int price) override;
    void OpenShop() override;
    void DeleteStoryDataLocalSaved() override;
    SlotViewModels GetSlotViewModels(int storyId) const override;
    // Returns 0 for a chapter that has neither a known place nor an entry in the slot's progress.
    int GetChapterNumber(StorySlot slot, int chapterId) const override;
    ChapterPlace GetChapterPlace(StorySlot slot, int chapterId) const override;

protected:
    Task<> Refresh();
    Task<StorySave> LoadStoryModelAsync(StorySlot slot);
    void CreateNewSlotViewModel(StorySlot slot, int activeSlot);
    void ClearSlotViewModelsCache();

    IChapterDataManager* _chapters = nullptr;
    SlotPurchaseService* _purchases = nullptr;
    SaveLanes* _lanes = nullptr;
    std::map<int, Task<SlotPurchaseResult>> _purchaseOfStory;
    std::map<int, Task<>> _builds; // by story

private:
    bool IsBeingBuilt(int storyId) const;
    // Checks again after each wait, since another waiter may have begun a new build; throws once
    // the player's token is stopped.
    Task<> UntilBuilt(int storyId);
    Task<> BuildAll(ContextProgress progress);
    Task<> BuildAnew(int storyId);
    Task<> Build(int storyId, bool isNeedUpdateProgressFromServer);
    Task<> CreateSlotViewModelsForStoryAsync(int storyId, bool isNeedUpdateProgressFromServer);
    Task<> LoadReadableSlots(int storyId, SlotsLoadingMode mode);
    Task<> OpenWhenRead(int storyId, std::vector<Task<>> loads);
    bool IsWhole(int storyId) const;
    Task<> ReadNewest(StorySlot slot);
    Task<> ReadOldNotes(StorySlot slot);
    Task<> BeginStory(int storyId);
    // With 2 slots bought before, success needs a refresh that tells of at least 3; a payment that
    // doesn't show there gives Unknown.
    Task<SlotPurchaseResult> BuyNextSlot(int storyId, int price);
    Task<> ReadPrice();
    Task<> MoveOldSubscribersSlot(int storyId);
    std::set<int> SavedSlots(int storyId) const;
    std::optional<qint64> ReadAt(StorySlot slot) const;
    std::vector<int> NewestFirst(int storyId) const;
    void OpenAsManyAsCounted(int storyId);
    StorySlot FindOpenSlot(int storyId) const;
    Task<> LoadSlotViewModelAsync(StorySlot slot);
    void AddView(StorySlot slot, SlotViewModel view);

    std::map<int, SlotViewModels> _viewModels;
    std::map<int, Task<>> _lateSlots; // by story
    // A story that is missing here is shown with 1 chapter in total.
    std::map<int, int> _chaptersCount;
    bool _isCountOutdated = false; // the subscription has changed since the server was asked how many are open
};

} // namespace Code
