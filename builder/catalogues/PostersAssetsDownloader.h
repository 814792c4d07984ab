/*
 * Declares the catalogue source for the menu's posters, which reads them through ContentRequests
 * and checks them against the list of stories.
 */
#pragma once

#include "builder/catalogues/CatalogueBuilder.h"
#include "story/model/ContentRequests.h"

namespace Code {

class BuildOrder;
class ILocalizationManager;
class IStoriesDtoService;

// The menu's posters, each with a picture of its own in every language.
class PostersAssetsDownloader : public ICatalogueSource
{
public:
    // Keeps addresses of the first three arguments without owning them, so they must outlive this
    // object and its running GetItems.
    void Construct(ILocalizationManager& localizationManager, const BuildOrder& order, IStoriesDtoService& stories,
        const IAppServerService& appServerService, IRequestService& requestService);

    const CatalogueGroup& Group() const override { return PostersGroup; }
    Task<std::vector<CatalogueItem>> GetItems(std::stop_token token) override;

private:
    ILocalizationManager* _localizationManager = nullptr;
    const BuildOrder* _order = nullptr;
    IStoriesDtoService* _stories = nullptr;
    ContentRequests _content;
};

} // namespace Code
