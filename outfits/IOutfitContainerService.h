#pragma once

#include "outfits/CharacterOutfitModel.h"
#include "platform/Event.h"
#include "platform/Json.h"

namespace Code {

// The outfits that the player owns and could get, by story.
class IOutfitContainerService
{
public:
    virtual ~IOutfitContainerService() = default;

    // The player has just got outfits of that story, bought or won.
    Event<int> OnReceivedNewOutfits;

    // On sale and not yet owned.
    virtual OrderedMap<int, StoreOutfitsModel> GetAllShopOutfits() const = 0;
    // To be won in the current wheel box.
    virtual OrderedMap<int, StoreOutfitsModel> GetAllBoxOutfits() const = 0;
    virtual bool HasPurchasedOutfitsForCharacter(int storyId, int characterId) const = 0;
};

} // namespace Code
