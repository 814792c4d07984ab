#pragma once

#include "platform/Task.h"

namespace Code {

// What was bought with currency inside the stories, as the server last told it.
class IInGamePurchasesService
{
public:
    virtual ~IInGamePurchasesService() = default;

    // Fails without an answer that can be read; the last copy stays.
    virtual Task<> FetchPurchases(std::stop_token stop = {}) = 0;
    // Whether the server has told this player's.
    virtual bool IsTold() const = 0;

    virtual bool IsChoicePurchased(int storyId, int choiceId) const = 0;
    virtual bool IsItemChoicePurchased(int storyId, int itemChoiceId) const = 0;
    virtual bool IsOldCostumesPurchased(int storyId, int costumeId) const = 0; // drawn as one picture
    virtual bool IsCostumesPurchased(int storyId, int costumeId) const = 0;    // drawn in layers
    virtual bool IsHairstylesPurchased(int storyId, int hairstyleId) const = 0;
    virtual bool IsAccessoriesPurchased(int storyId, int accessoryId) const = 0;
    virtual bool IsMakeupPurchased(int storyId, int makeupId) const = 0;
    // In any story. All go by this, the shop as well as the wardrobe.
    virtual bool IsOutfitPurchased(int outfitId) const = 0;
    // The player has just got it, or another list of the server tells so: it stays, since answers may be older. True
    // for the first time.
    virtual bool AddOutfit(int outfitId) = 0;
};

} // namespace Code
