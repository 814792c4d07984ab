#pragma once

#include "characters/ILookModelsService.h"
#include "characters/LookDtoService.h"

namespace Code {

class IAssetBundleService;
class ILoadImageFromWeb;
class IOutfitContainerService;

class LookModelsService : public ILookModelsService
{
public:
    void Construct(LookDtoService& dtoService, ILoadImageFromWeb& loadImageFromWeb,
        IAssetBundleService& assetBundleService, IOutfitContainerService* outfitContainerService);

    Task<> PreloadMakeupDto(StoryContent content) override;
    Task<> PreloadHairStylesDto(StoryContent content) override;
    Task<> PreloadAccessoriesDto(StoryContent content) override;
    Task<> PreloadCompositeCostumesDto(StoryContent content) override;

    Task<Models<MakeupModel>> GetMakeupModels(StoryContent content, Progress progress) override;
    Task<Models<CompositeCostumeModel>> GetHairStylesModels(StoryContent content, Progress progress) override;
    Task<Models<AccessoryModel>> GetAccessoriesModels(StoryContent content, Progress progress) override;
    Task<Models<CompositeCostumeModel>> GetCompositeCostumesModels(StoryContent content, Progress progress) override;
    Task<Models<CostumesModel>> GetCostumesModels(StoryContent content, Progress progress) override;
    Task<Models<EmotionModel>> GetEmotionsModels(StoryContent content, Progress progress) override;
    Task<Models<BodyModel>> GetBodiesModels(StoryContent content, Progress progress) override;
    Task<Models<AppearanceModel>> GetAppearancesModels(StoryContent content, Progress progress) override;
    Task<Models<FavoriteWardrobeModel>> GetFavoriteWardrobeModels(
        StoryContent content, std::vector<int> characterIds, std::vector<int> chapterIds) override;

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
