#pragma once

#include "characters/BaseWardrobeItemModel.h"
#include "story/model/CharacterOutfitModel.h"

#include <algorithm>
#include <memory>

namespace Code {

// Notes with each item which of the outfits contain it.
template <class Item>
void NoteOutfits(const StoreOutfitsModel& model, const std::vector<std::shared_ptr<Item>>& items,
    int CharacterOutfitModel::* itemId)
{
    for (const auto& item : items)
        for (const auto& outfit : model.Outfits)
            if ((*outfit).*itemId == item->Id)
                item->OutfitIds.push_back(outfit->Id);
}

// Marks the items that belong to the outfits; the first that has an outfit's `itemId` counts. Later marks replace
// earlier ones, and outfits that the shop hides mark nothing.
template <class Item>
void ModifyCompositeModelOutfit(const StoreOutfitsModel& model, const std::vector<std::shared_ptr<Item>>& items,
    WardrobeOutfitSource source, int CharacterOutfitModel::* itemId)
{
    for (const auto& outfit : model.Outfits) {
        if (outfit->IsShopEntity && !outfit->IsVisibleInShop)
            continue;
        const auto item = std::ranges::find(items, (*outfit).*itemId, [](auto& one) { return one->Id; });
        if (item != items.end())
            (*item)->Outfit = {source, true, (*item)->Outfit.IsIncluded, outfit->Id, outfit->OutfitId, outfit->HairId,
                outfit->AccessoryId, outfit->MakeupId, outfit->Price, outfit->EntityName};
    }
}

} // namespace Code
