#pragma once

#include "story/model/OrderedImagePath.h"

#include <array>
#include <vector>

namespace Code {

// What one person is drawn from. Of pictures with the same order those of an earlier kind lie beneath.
struct PersonLayers
{
    std::vector<OrderedImagePath> Body, Costume, Emotion, HairStyle, Accessory;

    std::array<const std::vector<OrderedImagePath>*, 5> Kinds() const
    {
        return {&Body, &Costume, &Emotion, &HairStyle, &Accessory};
    }
    friend bool operator==(const PersonLayers&, const PersonLayers&) = default;
};

} // namespace Code
