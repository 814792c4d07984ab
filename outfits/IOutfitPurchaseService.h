#pragma once

#include "outfits/OutfitShop.h"
#include "platform/Task.h"

namespace Code {

class SimpleLoadingScreen;

class IOutfitPurchaseService
{
public:
    virtual ~IOutfitPurchaseService() = default;

    virtual bool IsEnoughStars(int price) const = 0;

    // All that follows a tap on an outfit's or a pack's button, on its card or in its preview: asks, pays, gives, or
    // says why not and where to go instead. `cover` hides what waits meanwhile; it may close before the end.
    // True: here is nothing more to buy, a preview can close. False: the player may try again.
    virtual Task<bool> PurchaseOutfitAsync(OutfitEntry entry, SimpleLoadingScreen& cover) = 0;
};

} // namespace Code
