#include "characters/LayerModelsResolvingService.h"

#include "content/IAnimationFilesLoaderService.h"
#include "content/ILoadImageFromWeb.h"
#include "platform/Log.h"

namespace Code {

void LayerModelsResolvingService::Construct(
    ILoadImageFromWeb& loadImageFromWebService, IAnimationFilesLoaderService& animationFilesLoader)
{
    _loadImageFromWebService = &loadImageFromWebService;
    _animationFilesLoader = &animationFilesLoader;
}

Task<std::vector<SlideGroupModel>> LayerModelsResolvingService::BuildModelsAsync(const std::vector<SlideNodeDto>& nodes,
    ContentDelivery contentDelivery, bool needToLoadImages, std::stop_token stop)
{
    Layers layers;
    auto groups = SlideNodesDtoExtensions::BuildFromNodes(nodes, layers);
    if (needToLoadImages)
        co_await ResolveLayerPathsAsync(std::move(layers), contentDelivery, stop);
    co_return groups;
}

Task<CharacterModel::Groups> LayerModelsResolvingService::BuildModelsAsync(
    const OrderedMap<int, std::vector<SlideNodeDto>>& nodes, ContentDelivery contentDelivery, std::stop_token stop)
{
    Layers layers;
    auto groups = SlideNodesDtoExtensions::BuildFromNodes(nodes, layers);
    co_await ResolveLayerPathsAsync(std::move(layers), contentDelivery, stop);
    co_return groups;
}

Task<LayersDefinitionModel> LayerModelsResolvingService::GetLayerDefinitionModelsAsync(
    const CharacterDto& dto, ContentDelivery contentDelivery, std::stop_token stop)
{
    LayersDefinitionModel model;
    model.CharacterId = dto.id;
    model.TorsoGroups = co_await BuildModelsAsync(dto.torso_node, contentDelivery, stop);
    model.FaceGroups = co_await BuildModelsAsync(dto.face_node, contentDelivery, stop);
    model.CostumeGroups = co_await BuildModelsAsync(dto.outfit_node, contentDelivery, stop);
    model.HairGroups = co_await BuildModelsAsync(dto.hair_node, contentDelivery, stop);
    model.AccessoryGroups = co_await BuildModelsAsync(dto.accessory_node, contentDelivery, stop);
    co_return model;
}

Task<> LayerModelsResolvingService::ResolveLayerPathsAsync(
    Layers layers, ContentDelivery contentDelivery, std::stop_token stop)
{
    if (contentDelivery != ContentDelivery::Server) {
        for (const auto& layer : layers)
            layer->SetResolved(layer->SourcePath);
        return Finished();
    }
    std::ranges::reverse(layers);
    const auto waiting = std::make_shared<Layers>(std::move(layers));
    std::vector<Task<>> downloads;
    for (int i = 0; i < Downloads; ++i)
        downloads.push_back(ResolveFrom(waiting, stop));
    return WhenAll(std::move(downloads));
}

Task<> LayerModelsResolvingService::ResolveFrom(std::shared_ptr<Layers> waiting, std::stop_token stop)
{
    while (!waiting->empty()) {
        ThrowIfStopped(stop);
        const auto layer = waiting->back();
        waiting->pop_back();
        co_await ResolveLayerAsync(layer, stop);
    }
}

Task<> LayerModelsResolvingService::ResolveLayerAsync(SlideLayerModelPtr layer, std::stop_token stop)
{
    if (layer->SourcePath.trimmed().isEmpty())
        co_return;
    try {
        if (layer->LayerType == 0 || layer->LayerType == 1)
            layer->SetResolved(co_await _loadImageFromWebService->LoadImageFromUrl(layer->SourcePath, stop));
        else if (layer->LayerType == 2)
            layer->SetResolved(co_await _animationFilesLoader->DownloadAnimationFiles(layer->SourcePath, stop));
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("unable to process operation %1, %2").arg(layer->Name, error.what()));
    }
}

} // namespace Code
