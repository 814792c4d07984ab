/*
 * Groups cards by tag in a map, then turns the groups into a list sorted by size.
 */
#include "menu/catalogue/CatalogService.h"

#include "core/ILocalizationManager.h"

#include <algorithm>

namespace Code {

QString CatalogService::AllStories() const
{
    return _localizationManager->GetLocalizedValueWithoutAsync("Category.AllStories");
}

std::vector<CatalogTag> CatalogService::GetStoryCardsMapped(const StoryCards& cards) const
{
    const auto all = AllStories();
    OrderedMap<QString, StoryCards> items;
    for (const auto& card : cards) {
        auto tags = card->CardTags;
        tags.push_back(all);
        // A card that names a tag twice is filed once, as its first entry is still the last in
        // that tag's list.
        for (const auto& tag : tags)
            if (auto& stories = items[tag]; stories.empty() || stories.back() != card)
                stories.push_back(card);
    }
    // Without cards the loop has added nothing, not even this tag.
    items.try_emplace(all);

    std::vector<CatalogTag> tags;
    for (const auto& [name, stories] : items)
        if (stories.size() > 1 || name == all)
            tags.push_back({name, stories});
    // Tags with equally many stories keep the map's order.
    std::ranges::stable_sort(tags, std::greater(), [](const auto& tag) { return tag.Cards.size(); });
    return tags;
}

} // namespace Code
