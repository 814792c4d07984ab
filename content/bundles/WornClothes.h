#pragma once

#include "content/bundles/BundleRecords.h"
#include "save/StorySlot.h"

#include <set>

namespace Code {

class WardrobeSaves;

// The pictures of the clothes, hairstyles and accessories in which these people are seen in that slot of the story,
// unless a slide forces others.
std::set<QString> PicturesOfWornClothes(
    const StoryRecords& records, StorySlot slot, const std::set<int>& people, WardrobeSaves& slotsService);

} // namespace Code
