#pragma once

#include "outfits/OutfitClothes.h"
#include "platform/Task.h"

namespace Code {

class IAppServerService;
class ILocalizationManager;
class IOutfitAssetBundlesService;
class IRequestService;
struct AppSettingsConfig;

template <class T>
using OutfitRecords = std::optional<std::vector<T>>;

// Reads the lists of outfits, in the language of the game. Nothing when no list that can be read has come within some
// seconds. A single record that can't be read is left out.
class OutfitDtoService
{
public:
    void Construct(IAppServerService& appServerService, IRequestService& requestService,
        ILocalizationManager& localization, IOutfitAssetBundlesService& bundles, const AppSettingsConfig& settings);

    Task<OutfitRecords<WardrobeEntityDto>> GetWardrobeEntitiesDto();
    // What the bundles say of one.
    Task<std::optional<WardrobeEntityDto>> GetPublished(QString address);
    Task<OutfitRecords<PackWardrobeEntityDto>> GetPackEntitiesDto();
    Task<OutfitRecords<ShopWardrobeEntityDto>> GetShopEntitiesDto();
    Task<OutfitRecords<WheelBoxDto>> GetWheelBoxDto(); // the first one counts
    Task<OutfitRecords<int>> GetOwnedOutfits();        // ids
    // A table of that story's wardrobe; an empty one when the server hasn't got it.
    Task<OutfitRecords<ClothesDto>> GetClothes(int storyId, QString table);

private:
    QString ContentUrl(const char* list) const;
    template <class T>
    Task<OutfitRecords<T>> GetContent(const char* list);
    template <class T>
    Task<OutfitRecords<T>> Get(QString url);

    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    ILocalizationManager* _localization = nullptr;
    IOutfitAssetBundlesService* _bundles = nullptr;
    const AppSettingsConfig* _settings = nullptr;
};

} // namespace Code
