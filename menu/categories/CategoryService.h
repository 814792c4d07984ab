#pragma once

#include "menu/cards/StoryCardData.h"

namespace Code {

class ISlotsProgress;
class ICatalogueMemory;
struct AppSettingsConfig;

// Stories that stand in one row of the menu. The name is the key of its text, its colours and its place.
struct Category
{
    QString Name;
    StoryCards Cards;
};

// Decides which rows a story stands in: by what it is, and by how far the player got.
class CategoryService
{
public:
    void Construct(
        ISlotsProgress& slotsService, ICatalogueMemory& catalogueMemory, const AppSettingsConfig& appSettings);

    // Only those with stories to show, in the order in which the stories name them.
    std::vector<Category> GetCategories(const StoryCards& cards) const;

private:
    QStringList GetCategories(const StoryCardData& card) const;
    QString GetProgressCategory(const StoryCardData& card) const;
    void SortByLaunchDate(StoryCards& cards) const;

    ISlotsProgress* _slotsService = nullptr;
    ICatalogueMemory* _catalogueMemory = nullptr;
    const AppSettingsConfig* _appSettings = nullptr;
};

} // namespace Code
