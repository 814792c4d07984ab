#pragma once

#include "outfits/OutfitRecords.h"
#include "story/model/ContentRequests.h"

#include <set>

namespace Code {

// The outfits that are sold, alone or in a pack, and those on the fortune wheel.
std::set<int> FindOffered(const std::vector<ShopWardrobeEntityDto>& sales, const std::vector<WheelBoxDto>& boxes);

// Which outfits players can have: those that are offered, and in open stories those that belong to an open chapter or
// to none. The others are only prepared, and may be unfinished.
class SeenOutfits
{
public:
    // When the server doesn't tell what is sold, players can have all of them.
    static Task<SeenOutfits> Load(
        ContentRequests content, std::set<int> openStories, std::set<int> openChapters, std::stop_token token);

    bool Has(const WardrobeEntityDto& outfit) const
    {
        const int chapter = outfit.chapter.value_or(0);
        return !_offered || _offered->contains(outfit.id) ||
               (_openStories.contains(outfit.story) && (chapter == 0 || _openChapters.contains(chapter)));
    }

private:
    std::optional<std::set<int>> _offered;
    std::set<int> _openStories, _openChapters;
};

} // namespace Code
