#pragma once

#include "characters/ILookModelServices.h"

namespace Code {

class IAssetBundleService;
class ICharactersDtoService;
class ILoadImageFromWeb;
class LayerModelsResolvingService;

class CharactersModelService : public ICharactersModelService
{
public:
    void Construct(ICharactersDtoService& dtoService, ILoadImageFromWeb& loadImageFromWeb,
        IAssetBundleService& assetBundleService, LayerModelsResolvingService& layerModelsResolvingService);

    Task<Models<CharacterModel>> GetCharactersModels(
        int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString locale) override;

private:
    ICharactersDtoService* _dtoService = nullptr;
    ILoadImageFromWeb* _loadImageFromWeb = nullptr;
    IAssetBundleService* _assetBundleService = nullptr;
    LayerModelsResolvingService* _layerModelsResolvingService = nullptr;
};

} // namespace Code
