#pragma once

#include "menu/cards/StoryCardData.h"

namespace Code {

class ILocalizationManager;

// The stories of one tag.
struct CatalogTag
{
    QString Name;
    StoryCards Cards;
};

// Files the stories under their tags.
class CatalogService
{
public:
    void Construct(const ILocalizationManager& localizationManager) { _localizationManager = &localizationManager; }

    // Tags with one story only are left out, the fullest come first. The one for all stories is always there.
    std::vector<CatalogTag> GetStoryCardsMapped(const StoryCards& cards) const;
    QString AllStories() const;

private:
    const ILocalizationManager* _localizationManager = nullptr;
};

} // namespace Code
