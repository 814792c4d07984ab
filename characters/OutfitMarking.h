#pragma once

#include "characters/BaseWardrobeItemModel.h"

#include <memory>

namespace Code {

class IOutfitContainerService;
struct CharacterOutfitModel;

// All pieces of one kind and one story, of which some belong to outfits.
struct OutfitPieces
{
    int StoryId = 0;
    int CharacterOutfitModel::* ItemId{}; // what outfits call a piece of the kind by
    std::vector<std::shared_ptr<BaseWardrobeItemModel>> Items{};

    // Notes with each piece which outfits contain it, and where the one that counts is had. What isn't sold any more
    // keeps its mark: nobody gets it for nothing while the story is open.
    void Mark(const IOutfitContainerService& outfits) const;
};

} // namespace Code
