#pragma once

#include "save/slots/SlotsWardrobe.h"

namespace Code {

class IChapterDataManager;
class SaveLanes;
class SlotPurchaseService;

// The part of the slots' service that builds the slots of the stories, selects and buys them.
class SlotsLoading : public SlotsWardrobe
{
public:
    Task<> CreateCache(std::map<int, int> chaptersCount, ContextProgress progress) override;
    Task<> LoadSlotsAsync(int storyId, SlotsLoadingMode mode) override;
    Task<> SelectSlotModelView(int storyId, int selectedSlotIndex, bool isNeedUpdateProgressFromServer) override;
    Task<SlotPurchaseResult> BuySlotAsync(int storyId) override;
    void OpenShop() override;
    void DeleteStoryDataLocalSaved() override;
    SlotViewModels GetSlotViewModels(int storyId) const override;

protected:
    Task<> Refresh();
    Task<StorySave> LoadStoryModelAsync(int storyId, int slotIndex);
    void CreateNewSlotViewModel(int storyId, int slotIndex, int activeSlot);
    void ClearSlotViewModelsCache();

    IChapterDataManager* _chapters = nullptr;
    SlotPurchaseService* _purchases = nullptr;
    SaveLanes* _lanes = nullptr;
    std::map<int, Task<SlotPurchaseResult>> _purchaseOfStory;

private:
    Task<> CreateSlotViewModelsForStoryAsync(int storyId, bool isNeedUpdateProgressFromServer);
    Task<> BeginStory(int storyId);
    Task<SlotPurchaseResult> BuyNextSlot(int storyId);
    Task<> MoveOldSubscribersSlot(int storyId);
    Task<> RepairActiveSlot(int storyId);
    Task<> LoadSlotViewModelAsync(int storyId, int slotIndex);
    void AddView(SlotViewModel view);

    std::map<int, SlotViewModels> _viewModels;
    std::map<int, int> _chaptersCount;
    std::map<int, Task<>> _creating; // by story
};

} // namespace Code
