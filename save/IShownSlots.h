#pragma once

#include "platform/Event.h"
#include "platform/Task.h"
#include "save/SlotViewModel.h"
#include "save/StorySlot.h"
#include "save/slots/SlotPurchaseResult.h"

namespace Code {

enum class SlotsLoadingMode
{
    Default = 0,    // builds the story's slots unless they stand
    ClearCache = 1, // builds them anew
};

// The slots of a story as its page shows them, to choose, name and buy.
class IShownSlots
{
public:
    virtual ~IShownSlots() = default;

    // The subscription has changed: the slots that were on show have to be loaded again.
    Event<> OnSlotModelsCacheCleared;

    virtual Task<> LoadSlotsAsync(int storyId, SlotsLoadingMode mode) = 0;
    // Those that are open and those that rest; empty until they are loaded. As many as the server counts are open: the
    // ones that were read last, then empty ones.
    virtual SlotViewModels GetSlotViewModels(int storyId) const = 0;
    virtual Task<> SelectSlotModelView(StorySlot slot, bool isNeedUpdateProgressFromServer) = 0;
    virtual Task<> SaveStoryData(std::shared_ptr<SlotViewModel> model) = 0;

    // The one that opens with the next place, bought or with a subscription: a save that rests, or else a new one.
    virtual std::optional<int> GetNextSlot(int storyId) const = 0;
    virtual int GetOpenSlotsCount(int storyId) const = 0;
    virtual int GetPurchasedSlotsCount(int storyId) const = 0;
    virtual std::optional<int> GetSlotPrice(int storyId) const = 0;
    // For the price that the button has named.
    virtual Task<SlotPurchaseResult> BuySlotAsync(int storyId, int price) = 0;
    virtual void OpenShop() = 0;
};

} // namespace Code
