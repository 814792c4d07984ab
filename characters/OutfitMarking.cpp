/*
 * Rewrites the outfit notes on the pieces of one story. Mark first collects for each piece the ids
 * of the outfits that use it, then lays on the shop's mark and after it the wheel's, so the wheel
 * wins where both have the piece. Until the outfits are loaded nothing is touched.
 */
#include "characters/OutfitMarking.h"

#include "characters/IOutfitContainerService.h"

#include <algorithm>

namespace Code {

namespace {

std::vector<Shared<CharacterOutfitModel>> OutfitsOf(int storyId, const IOutfitContainerService::OutfitsByStory& byStory)
{
    const auto story = byStory.find(storyId);
    return story == byStory.end() ? std::vector<Shared<CharacterOutfitModel>>() : story->second.Outfits;
}

// Later marks replace earlier ones, and what the shop hides marks nothing, whether it is an outfit or the pack that it
// is sold in.
void ModifyCompositeModelOutfit(
    const OutfitPieces& pieces, const std::vector<Shared<CharacterOutfitModel>>& outfits, WardrobeOutfitSource source)
{
    for (const auto& outfit : outfits) {
        if ((outfit->IsShopEntity || outfit->IsPackEntity) && !outfit->IsVisibleInShop)
            continue;
        const auto item = std::ranges::find(pieces.Items, (*outfit).*pieces.ItemId, [](auto& one) { return one->Id; });
        // The new mark is built before it is assigned, so IsIncluded is carried over from the old
        // one, while the rest comes from this outfit and its source.
        if (item != pieces.Items.end())
            (*item)->Outfit = {source, true, (*item)->Outfit.IsIncluded, outfit->Id, outfit->OutfitId, outfit->HairId,
                outfit->AccessoryId, outfit->MakeupId, outfit->Price, outfit->EntityName};
    }
}

} // namespace

void OutfitPieces::Mark(const IOutfitContainerService& outfits) const
{
    if (!outfits.IsLoaded())
        return; // what was known last stays
    const auto all = OutfitsOf(StoryId, outfits.GetAllOutfits());
    for (const auto& item : Items) {
        // Without this, marking a second time would list the same ids twice.
        item->OutfitIds.clear();
        for (const auto& outfit : all)
            if ((*outfit).*ItemId == item->Id)
                item->OutfitIds.push_back(outfit->Id);
    }
    ModifyCompositeModelOutfit(*this, OutfitsOf(StoryId, outfits.GetAllShopOutfits()), WardrobeOutfitSource::Shop);
    ModifyCompositeModelOutfit(*this, OutfitsOf(StoryId, outfits.GetAllBoxOutfits()), WardrobeOutfitSource::Wheel);
}

} // namespace Code
