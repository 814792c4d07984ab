#pragma once

#include "content/bundles/BundleRecords.h"

#include <set>

namespace Code {

class ISlotsService;

// The pictures of the clothes, hairstyles and accessories in which these people are seen in the story's active slot,
// unless a slide forces others.
std::set<QString> PicturesOfWornClothes(
    const StoryRecords& records, int storyId, const std::set<int>& people, ISlotsService& slotsService);

} // namespace Code
