#pragma once

#include "story/model/Models.h"
#include "story/model/OrderedImagePath.h"

#include <QString>

namespace Code {

// What the shop says of an outfit, or of a pack of them. There is one object for each, which all share that show it:
// whatever changes on the server changes in it.
struct IOutfitModel
{
    int Order = 0;
    int Price = 0;                // in stars
    bool IsVisibleInShop = false; // it is sold at present
    bool IsVisibleInNew = false;  // stands among the new arrivals, too
    bool IsVisibleToSubscribers = false;
    QString EntityName{};
};

// A costume, a hairstyle, an accessory and a makeup of one person of one story, which are had together.
struct CharacterOutfitModel : IOutfitModel
{
    int Id = 0;
    int StoryId = 0;
    int ChapterId = 0; // where it is worn; 0: nowhere in particular
    int CharacterId = 0;
    bool IsMain = false; // the hero
    QString CharacterName{};
    int OutfitId = 0; // the costume's id
    int HairId = 0;
    int AccessoryId = 0; // 0: none; so for makeup
    int MakeupId = 0;
    bool IsShopEntity = false; // sold by itself
    bool IsPackEntity = false; // sold only in a pack
    int PackId = 0;
    // The person in it, the lowest layer first: addresses on the content server. With content from bundles there is one
    // address, of the record that names the assets (OutfitModelService::FindImages).
    std::vector<OrderedImagePath> Images{};
};

struct PackWardrobeEntityModel : IOutfitModel
{
    int PackId = 0;
    std::vector<int> EntityIds{}; // its outfits
    // Addresses, as above.
    QString IconPath{};
    QString PreviewPath{};
};

// The outfits of one story.
struct StoreOutfitsModel
{
    int StoryId = 0;
    std::vector<Shared<CharacterOutfitModel>> Outfits{};
};

} // namespace Code
