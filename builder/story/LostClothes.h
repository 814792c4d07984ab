#pragma once

#include "builder/story/StoryJob.h"
#include "content/OutfitConfigs.h"

namespace Code {

// Players keep the outfits that they have. Names what the story's wardrobe would take away from one, or leave without a
// picture. `before` are the wardrobe's tables as players have them, `now` those that would replace them.
QStringList FindLostClothes(const std::vector<OutfitSetConfig>& outfits, const TextFiles& before, const TextFiles& now);

} // namespace Code
