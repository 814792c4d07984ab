#pragma once

#include "characters/ILookDtoServices.h"
#include "characters/ILookModelServices.h"

namespace Code {

class IAssetBundleService;
class ILoadImageFromWeb;
class IOutfitContainerService;
class LookDtoService;

class LookModelsService : public IMakeupModelService,
                          public IHairStylesModelService,
                          public IEmotionsModelService,
                          public IBodiesModelService,
                          public IAppearancesModelService,
                          public IAccessoriesModelService,
                          public ICostumesModelService
{
public:
    void Construct(LookDtoService& dtoService, ILoadImageFromWeb& loadImageFromWeb,
        IAssetBundleService& assetBundleService, IOutfitContainerService* outfitContainerService);

    Task<> PreloadMakeupDto(int storyId, QString locale) override;
    Task<> PreloadHairStylesDto(int storyId, QString locale) override;
    Task<> PreloadAccessoriesDto(int storyId, QString locale) override;
    Task<> PreloadNewCostumesDto(int storyId, QString locale) override;

    Task<Models<MakeupModel>> GetMakeupModels(
        int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString locale) override;
    Task<Models<CompositeCostumeModel>> GetHairStylesModels(
        int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString locale) override;
    Task<Models<EmotionModel>> GetEmotionsModels(
        int storyId, int chapterId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress) override;
    Task<Models<BodyModel>> GetBodiesModels(
        int storyId, int chapterId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress) override;
    Task<Models<AppearanceModel>> GetAppearancesModels(
        int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString locale) override;
    Task<Models<AccessoryModel>> GetAccessoriesModels(
        int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString locale) override;
    Task<Models<CostumesModel>> GetCostumesModels(
        int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString locale) override;
    Task<Models<CompositeCostumeModel>> GetNewCostumesModels(
        int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString locale) override;

private:
    LookDtoService* _dtoService = nullptr;
    ILoadImageFromWeb* _loadImageFromWeb = nullptr;
    IAssetBundleService* _assetBundleService = nullptr;
    IOutfitContainerService* _outfitContainerService = nullptr; // none while outfits can't be had

    // Of the last preload, whichever story it was for.
    LookRecords<MakeupDto> _makeupDtoFromServer;
    LookRecords<HairStylesDto> _hairStylesDtoFromServer;
    LookRecords<AccessoryDto> _accessoriesFromServerDto;
    LookRecords<CompositePartCharacterDto> _costumesDtoFromServer;
};

} // namespace Code
