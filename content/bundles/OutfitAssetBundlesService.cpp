#include "content/bundles/OutfitAssetBundlesService.h"

namespace Code {

// Stories may be published before there are any outfits.
Task<> OutfitAssetBundlesService::InitializeAsync()
{
    const auto catalogue = co_await LoadCatalogue<OutfitsCatalog>({.MayBeUnpublished = true});
    if (!catalogue)
        co_return;
    const bool isEmpty = catalogue->SetsConfigs.empty() && catalogue->PacksConfigs.empty();
    if (isEmpty && _outfitsCatalog) // the last list stays: its bundles are still on the device
        co_return;
    _outfitsCatalog = catalogue;
    SetAssets(catalogue);
}

// Without a catalogue the next call reads it anew: the shop asks until there is one.
Task<bool> OutfitAssetBundlesService::HasCatalogue()
{
    co_await CatalogueRead();
    if (!_outfitsCatalog)
        OutdateCatalogue();
    co_return _outfitsCatalog != nullptr;
}

Task<std::optional<std::vector<Shared<OutfitSetConfig>>>> OutfitAssetBundlesService::GetOutfitSetConfigs()
{
    if (!co_await HasCatalogue())
        co_return std::nullopt;
    co_return co_await LoadConfigs<OutfitSetConfig>(_outfitsCatalog->SetsConfigs);
}

Task<std::optional<std::map<int, QString>>> OutfitAssetBundlesService::GetPublishedSets()
{
    if (!co_await HasCatalogue())
        co_return std::nullopt;
    std::map<int, QString> addresses;
    for (const auto& [id, entry] : _outfitsCatalog->SetsConfigs)
        addresses[id] = entry.AssetAddress;
    co_return addresses;
}

Task<Shared<OutfitSetConfig>> OutfitAssetBundlesService::GetSetConfig(QString address)
{
    if (!co_await HasCatalogue())
        co_return nullptr;
    for (const auto& [id, entry] : _outfitsCatalog->SetsConfigs)
        if (entry.AssetAddress == address)
            co_return co_await LoadConfig<OutfitSetConfig>(entry);
    co_return nullptr;
}

Task<std::optional<std::vector<Shared<OutfitPackConfig>>>> OutfitAssetBundlesService::GetOutfitPackConfigs()
{
    if (!co_await HasCatalogue())
        co_return std::nullopt;
    co_return co_await LoadConfigs<OutfitPackConfig>(_outfitsCatalog->PacksConfigs);
}

} // namespace Code
