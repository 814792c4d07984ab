#pragma once

#include "builder/catalogues/CatalogueBuilder.h"
#include "story/model/IStoriesServices.h"

namespace Code {

class BuildOrder;
class ILocalizationManager;

// The cards of the stories. The Russian record gives a card its pictures, its music and what moves behind it, the
// others only their texts and title art.
class MenuAssetsDownloader : public ICatalogueSource
{
public:
    void Construct(ILocalizationManager& localizationManager, const BuildOrder& order, IStoriesDtoService& stories,
        ISeasonsDtoService& seasons, IChaptersDtoService& chapters);

    const CatalogueGroup& Group() const override { return MainMenuGroup; }
    Task<std::vector<CatalogueItem>> GetItems(std::stop_token token) override;

private:
    ILocalizationManager* _localizationManager = nullptr;
    const BuildOrder* _order = nullptr;
    IStoriesDtoService* _stories = nullptr;
    ISeasonsDtoService* _seasons = nullptr;
    IChaptersDtoService* _chapters = nullptr;
};

} // namespace Code
