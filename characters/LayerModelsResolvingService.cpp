/*
 * Builds layer trees from slide nodes and sets the paths of their layers. BuildFromNodes returns
 * the groups and also gathers their layers in a flat vector; ResolvePaths goes through that vector
 * and so reaches the layers inside the groups. BuildModelsAsync takes one list of nodes and can
 * skip the paths, while GetLayerDefinitionModels does all five parts of a character.
 */
#include "characters/LayerModelsResolvingService.h"

#include "content/IAnimationFilesLoaderService.h"
#include "content/ILoadImageFromWeb.h"

namespace Code {

void LayerModelsResolvingService::Construct(
    ILoadImageFromWeb& loadImageFromWebService, IAnimationFilesLoaderService& animationFilesLoader)
{
    _loadImageFromWebService = &loadImageFromWebService;
    _animationFilesLoader = &animationFilesLoader;
}

Task<std::vector<SlideGroupModel>> LayerModelsResolvingService::BuildModelsAsync(
    const std::vector<SlideNodeDto>& nodes, ContentDelivery contentDelivery, bool needToLoadImages, std::stop_token)
{
    Layers layers;
    auto groups = SlideNodesDtoExtensions::BuildFromNodes(nodes, layers);
    if (needToLoadImages)
        ResolvePaths(layers, contentDelivery);
    // Nothing above waits, so the task is finished from the start and the stop token isn't looked
    // at.
    return Finished(std::move(groups));
}

LayersDefinitionModel LayerModelsResolvingService::GetLayerDefinitionModels(
    const CharacterDto& dto, ContentDelivery contentDelivery)
{
    const auto build = [&](const OrderedMap<int, std::vector<SlideNodeDto>>& nodes) {
        Layers layers;
        auto groups = SlideNodesDtoExtensions::BuildFromNodes(nodes, layers);
        ResolvePaths(layers, contentDelivery);
        return groups;
    };
    // The braces fill LayersDefinitionModel by position, hair before face; the groups share one
    // type, so a swap would compile and mix them up.
    return {dto.id, build(dto.torso_node), build(dto.hair_node), build(dto.face_node), build(dto.outfit_node),
        build(dto.accessory_node)};
}

void LayerModelsResolvingService::ResolvePaths(const Layers& layers, ContentDelivery contentDelivery)
{
    // Content that doesn't come from the server keeps its source path. For the server's, the layer
    // type decides between an image's path and an animation's folder.
    for (const auto& layer : layers)
        if (contentDelivery != ContentDelivery::Server)
            layer->SetResolved(layer->SourcePath);
        else if (layer->LayerType == 0 || layer->LayerType == 1)
            layer->SetResolved(_loadImageFromWebService->PathOf(layer->SourcePath));
        else if (layer->LayerType == 2)
            layer->SetResolved(_animationFilesLoader->FolderOf(layer->SourcePath));
}

} // namespace Code
