#pragma once

#include "content/OutfitConfigs.h"

namespace Code {

// What an outfit can't be shown without; empty when nothing is missing.
inline QString FindMissingPart(const OutfitSetConfig& outfit)
{
    const auto hasPictures = [](const OutfitPartConfig& part) { return !part.OrderedAssets.empty(); };
    if (!outfit.CostumeData || !hasPictures(*outfit.CostumeData))
        return "нет костюма";
    if (outfit.BodiesOrderedAssets.empty())
        return "нет фигуры";
    if (outfit.FacesOrderedAssets.empty())
        return "нет лица";
    if (std::ranges::none_of(outfit.HairstylesData, hasPictures))
        return "нет причёски";
    return {};
}

} // namespace Code
