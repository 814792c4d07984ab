#pragma once

#include <QString>

#include <vector>

namespace Code {

// A costume, a hairstyle, an accessory and a makeup that are had together.
struct CharacterOutfitModel
{
    int Id = 0;
    int OutfitId = 0; // the costume's id
    int HairId = 0;
    int AccessoryId = 0;
    int MakeupId = 0;
    int Price = 0;
    bool IsShopEntity = false;
    bool IsVisibleInShop = false;
    QString EntityName;
};

// The outfits of one story.
struct StoreOutfitsModel
{
    int StoryId = 0;
    std::vector<CharacterOutfitModel> Outfits;
    QString Locale;
};

} // namespace Code
