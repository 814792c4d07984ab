#pragma once

#include "builder/catalogues/CatalogueBuilder.h"
#include "story/model/ContentRequests.h"

#include <set>

namespace Code {

class IChaptersDtoService;
class IStoriesDtoService;
class ILocalizationManager;
struct BuilderSettings;

// Outfits, and packs of them. The pictures come from their Russian records.
class OutfitsAssetsDownloader : public ICatalogueSource
{
public:
    void Construct(const BuilderSettings& settings, ILocalizationManager& localizationManager,
        IStoriesDtoService& stories, IChaptersDtoService& chapters, const IAppServerService& appServerService,
        IRequestService& requestService);

    const CatalogueGroup& Group() const override { return OutfitsGroup; }
    // Sets, then packs.
    Task<std::vector<CatalogueItem>> GetItems(std::stop_token token) override;

private:
    Task<std::set<int>> FindOpenChapters(std::stop_token token) const;

    const BuilderSettings* _settings = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    IStoriesDtoService* _stories = nullptr;
    IChaptersDtoService* _chapters = nullptr;
    ContentRequests _content;
};

} // namespace Code
