/*
 * Declares the builder of layer trees, which serves single lists of nodes through its interface
 * and whole characters through the class itself.
 */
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
    // Unlike BuildModelsAsync it returns the result itself and not a task, and it resolves the
    // paths in every case; CharactersModelService moves the groups out.
    LayersDefinitionModel GetLayerDefinitionModels(const CharacterDto& dto, ContentDelivery contentDelivery);

private:
    using Layers = std::vector<SlideLayerModelPtr>;
    void ResolvePaths(const Layers& layers, ContentDelivery contentDelivery);

    // Borrowed through Construct; ResolvePaths goes through them only for content from the server.
    ILoadImageFromWeb* _loadImageFromWebService = nullptr;
    IAnimationFilesLoaderService* _animationFilesLoader = nullptr;
};

} // namespace Code
