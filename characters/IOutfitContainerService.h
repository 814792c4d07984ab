#pragma once

#include "platform/Event.h"
#include "platform/Json.h"
#include "platform/Task.h"
#include "story/model/CharacterOutfitModel.h"

namespace Code {

// The outfits that the player owns and could get, by story. After a failure all stays as it was last known.
class IOutfitContainerService
{
public:
    using OutfitsByStory = OrderedMap<int, StoreOutfitsModel>;

    virtual ~IOutfitContainerService() = default;

    // What follows was read anew: outfits have come, gone, been bought, have other prices or names.
    Event<> OutfitsUpdated;
    // The player has just got outfits of that story, bought or won.
    Event<int> OnReceivedNewOutfits;

    // False as long as it isn't known what there is, or what of it the player owns: then all is empty.
    virtual bool IsLoaded() const = 0;
    // Owned or not. The stories come in the order of the catalogue, here and below.
    virtual OutfitsByStory GetAllOutfits() const = 0;
    virtual OutfitsByStory GetAllPurchasedOutfits() const = 0;
    // On sale, by themselves or in packs, and not yet owned.
    virtual OutfitsByStory GetAllShopOutfits() const = 0;
    // To be won in the current wheel box.
    virtual OutfitsByStory GetAllBoxOutfits() const = 0;
    // The same in one list, with those that the shop sells, too.
    virtual std::vector<Shared<CharacterOutfitModel>> GetAllRemainingOutfitsFromBox() const = 0;
    // Whether the player owns all that is in it; false as long as that isn't known.
    virtual bool IsBoxWon() const = 0;
    // By their ids, in the order of the server.
    virtual OrderedMap<int, Shared<PackWardrobeEntityModel>> GetAllPackModels() const = 0;
    // Owned or not; none when there is no such outfit.
    virtual Shared<CharacterOutfitModel> GetOutfitModelById(int id) const = 0;

    virtual bool IsPurchased(int outfitId) const = 0;
    virtual bool HasPurchasedOutfitsForStory(int storyId) const = 0;
    virtual bool HasPurchasedOutfitsForCharacter(int storyId, int characterId) const = 0;

    // These don't fail. They wait some seconds for the server, and tell whether it has answered.

    // Reads what isn't known yet.
    virtual Task<bool> Load() = 0;
    // What the player owns.
    virtual Task<bool> RefreshData() = 0;
    // What is sold, and for how much.
    virtual Task<bool> FetchShopData() = 0;
    // What the wheel gives at present.
    virtual Task<bool> LoadWheelBoxAsync() = 0;
    virtual QString GetWheelBoxCharactersIconUrl() const = 0; // its picture; empty when there is none
    // Those of which the story's wardrobe has lost a piece, or its picture: nobody pays for them, or chooses them.
    // Nothing when the server hasn't told.
    virtual Task<std::optional<std::vector<int>>> FindUnwearable(std::vector<int> outfitIds) = 0;

    // For whoever has just given them to the player: they and their pieces count as owned from now on.
    virtual void ReceiveOutfits(std::vector<int> outfitIds) = 0;
};

} // namespace Code
