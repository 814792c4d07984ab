/*
 * Looks up a layered character's part by its layer and, through the part, its images.
 */
#include "story/model/SlideCharacter.h"

#include <algorithm>

namespace Code {

const LayerOptionsModel* SlideCharacterModel::GetBodyPartByLayerOrNull(CharacterLayerEnum layer) const
{
    // If two parts share a layer, the first one wins.
    const auto found = std::ranges::find(bodyParts, layer, &CharacterLayerModel::layer);
    return found == bodyParts.end() ? nullptr : &found->option;
}

const std::vector<OrderedImagePath>* SlideCharacterModel::GetImagesByLayerOrNull(CharacterLayerEnum layer) const
{
    const auto* part = GetBodyPartByLayerOrNull(layer);
    return part ? &part->images : nullptr;
}

} // namespace Code
