#include "content/bundles/OutfitAssetBundlesService.h"

namespace Code {

Task<> OutfitAssetBundlesService::InitializeAsync()
{
    auto catalogue = co_await LoadCatalogue<OutfitsCatalog>();
    if (!catalogue)
        co_return;
    _outfitsCatalog = std::move(catalogue);
    SetAssets(_outfitsCatalog->Assets, {&_outfitsCatalog->SetsConfigs, &_outfitsCatalog->PacksConfigs});
}

Task<std::optional<std::vector<Shared<OutfitSetConfig>>>> OutfitAssetBundlesService::GetOutfitSetConfigs()
{
    co_await CatalogueRead();
    if (!_outfitsCatalog)
        co_return std::nullopt;
    co_return co_await LoadConfigs<OutfitSetConfig>(_outfitsCatalog->SetsConfigs);
}

Task<std::optional<std::vector<Shared<OutfitPackConfig>>>> OutfitAssetBundlesService::GetOutfitPackConfigs()
{
    co_await CatalogueRead();
    if (!_outfitsCatalog)
        co_return std::nullopt;
    co_return co_await LoadConfigs<OutfitPackConfig>(_outfitsCatalog->PacksConfigs);
}

} // namespace Code
