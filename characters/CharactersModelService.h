/*
 * Declares the service that joins a story's character records with their layer groups and hands
 * them out as models.
 */
#pragma once

#include "characters/ILookModelsService.h"

namespace Code {

class IAssetBundleService;
class ILoadImageFromWeb;
class LayerModelsResolvingService;
class LookDtoService;

class CharactersModelService : public ICharactersModelService
{
public:
    void Construct(LookDtoService& dtoService, ILoadImageFromWeb& loadImageFromWeb,
        IAssetBundleService& assetBundleService, LayerModelsResolvingService& layerModelsResolvingService);

    Task<Models<CharacterModel>> GetCharactersModels(StoryContent content, Progress progress) override;

private:
    // Borrowed through Construct and null until then, so it must run before GetCharactersModels;
    // what they point to has to outlive this service.
    LookDtoService* _dtoService = nullptr;
    ILoadImageFromWeb* _loadImageFromWeb = nullptr;
    IAssetBundleService* _assetBundleService = nullptr;
    LayerModelsResolvingService* _layerModelsResolvingService = nullptr;
};

} // namespace Code
