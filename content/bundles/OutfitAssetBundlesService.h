/*
 * Declares the service that lists outfits and packs from one catalogue and loads their configs;
 * these queries pass through HasCatalogue first, so without a catalogue they give nullopt or null,
 * and the next one has it read again.
 */
#pragma once

#include "content/IOutfitAssetBundlesService.h"
#include "content/bundles/BaseAssetBundlesService.h"

namespace Code {

// Outfits and packs of outfits.
class OutfitAssetBundlesService : public BaseAssetBundlesService, public IOutfitAssetBundlesService
{
public:
    OutfitAssetBundlesService()
        : BaseAssetBundlesService("OutfitAssetBundlesService", "Outfits", "outfits_assets_catalog")
    {
    }

    Task<std::optional<std::vector<Shared<OutfitSetConfig>>>> GetOutfitSetConfigs() override;
    Task<std::optional<std::vector<Shared<OutfitPackConfig>>>> GetOutfitPackConfigs() override;
    Task<std::optional<std::map<int, QString>>> GetPublishedSets() override;
    Task<Shared<OutfitSetConfig>> GetSetConfig(QString address) override;
    Task<QImage> LoadAssetAsync(QString key, QSize shown) override
    {
        return LoadPicture(std::move(key), AssetsGroups::None, shown);
    }

protected:
    Task<> InitializeAsync() override;
    void OnMissingCame() override { MissingCame(); }

private:
    Task<bool> HasCatalogue();

    // Null until a catalogue was read. Once set, an empty one doesn't replace it.
    Shared<OutfitsCatalog> _outfitsCatalog;
};

} // namespace Code
