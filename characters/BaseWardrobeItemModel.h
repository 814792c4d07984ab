#pragma once

#include "economy/CurrencyType.h"
#include "story/model/Conditions.h"

namespace Code {

enum class WardrobeOutfitSource
{
    Wheel = 0,
    Shop = 1
};

// The whole outfit that an item belongs to. Only IsOutfit tells whether there is one.
struct WardrobeOutfitModel
{
    WardrobeOutfitSource Source = WardrobeOutfitSource::Wheel;
    bool IsOutfit = false;
    bool IsIncluded = false; // the item is already the player's
    int Id = 0;
    int OutfitId = 0; // the costume's id
    int HairId = 0;
    int AccessoryId = 0;
    int MakeupId = 0;
    int Price = 0;
    QString Name;
};

// Anything that the wardrobe offers.
struct BaseWardrobeItemModel
{
    int Id = 0; // unique within its kind and story
    QString Name;
    int Price = 0; // below 1: free
    WardrobeCurrency Currency = WardrobeCurrency::None;
    bool Excluded = false; // never offered, never recorded as included
    bool IsHidden = false; // never offered, but some wear it
    bool IsCanonical = false;
    int Character = 0; // 0: nobody's
    std::vector<ConditionModel> Conditions;
    WardrobeOutfitModel Outfit;
    std::vector<int> OutfitIds; // all that contain it, owned or not
};

} // namespace Code
