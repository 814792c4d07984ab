#pragma once

#include "characters/CharacterModel.h"
#include "characters/ILayerModelsResolvingService.h"

namespace Code {

class IAnimationFilesLoaderService;
class ILoadImageFromWeb;

// The overlays of everything that a character can wear.
struct LayersDefinitionModel
{
    int CharacterId = 0;
    CharacterModel::Groups TorsoGroups, HairGroups, FaceGroups, CostumeGroups, AccessoryGroups;
};

class LayerModelsResolvingService : public ILayerModelsResolvingService
{
public:
    void Construct(ILoadImageFromWeb& loadImageFromWebService, IAnimationFilesLoaderService& animationFilesLoader);

    Task<std::vector<SlideGroupModel>> BuildModelsAsync(const std::vector<SlideNodeDto>& nodes,
        ContentDelivery contentDelivery, bool needToLoadImages, std::stop_token stop) override;
    Task<LayersDefinitionModel> GetLayerDefinitionModelsAsync(
        const CharacterDto& dto, ContentDelivery contentDelivery, std::stop_token stop);

private:
    static constexpr int Downloads = 6; // at once

    using Layers = std::vector<SlideLayerModelPtr>;
    Task<CharacterModel::Groups> BuildModelsAsync(
        const OrderedMap<int, std::vector<SlideNodeDto>>& nodes, ContentDelivery contentDelivery, std::stop_token stop);
    Task<> ResolveLayerPathsAsync(Layers layers, ContentDelivery contentDelivery, std::stop_token stop);
    Task<> ResolveFrom(std::shared_ptr<Layers> waiting, std::stop_token stop);
    Task<> ResolveLayerAsync(SlideLayerModelPtr layer, std::stop_token stop);

    ILoadImageFromWeb* _loadImageFromWebService = nullptr;
    IAnimationFilesLoaderService* _animationFilesLoader = nullptr;
};

} // namespace Code
