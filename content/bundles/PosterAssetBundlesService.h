#pragma once

#include "content/PosterConfig.h"
#include "content/bundles/BaseAssetBundlesService.h"

namespace Code {

// The posters of the menu.
class PosterAssetBundlesService : public BaseAssetBundlesService
{
public:
    PosterAssetBundlesService()
        : BaseAssetBundlesService("PosterAssetBundlesService", "MenuPosters", "posters_assets_catalog")
    {
    }

    // Something that was asked for in vain can be had now.
    Event<> MissingCame;

    // Nothing without a catalogue, which is then asked for anew the next time.
    Task<std::optional<std::vector<Shared<PosterConfig>>>> GetPosterConfigs()
    {
        co_await CatalogueRead();
        if (!_catalogue) {
            OutdateCatalogue();
            co_return std::nullopt;
        }
        co_return co_await LoadConfigs<PosterConfig>(_catalogue->Configs);
    }

protected:
    Task<> InitializeAsync() override
    {
        const auto catalogue = co_await LoadCatalogue<Catalog>({.IsTold = false}); // the menu is whole without them
        if (!catalogue)
            co_return;
        _catalogue = catalogue;
        SetAssets(catalogue);
    }
    void OnMissingCame() override { MissingCame(); }

private:
    Shared<Catalog> _catalogue;
};

} // namespace Code
