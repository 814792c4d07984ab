#pragma once

#include "builder/catalogues/CatalogueBuilder.h"
#include "story/model/ContentRequests.h"

namespace Code {

class IStoriesDtoService;
class ILocalizationManager;
struct BuilderSettings;

// Outfits, and packs of them. The pictures come from their Russian records.
class OutfitsAssetsDownloader : public ICatalogueSource
{
public:
    void Construct(const BuilderSettings& settings, ILocalizationManager& localizationManager,
        IStoriesDtoService& stories, const IAppServerService& appServerService, IRequestService& requestService);

    const CatalogueGroup& Group() const override { return OutfitsGroup; }
    // Sets, then packs.
    Task<std::vector<CatalogueItem>> GetItems(std::stop_token token) override;

private:
    const BuilderSettings* _settings = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    IStoriesDtoService* _stories = nullptr;
    ContentRequests _content;
};

} // namespace Code
