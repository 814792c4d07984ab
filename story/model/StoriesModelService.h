/*
 * Declares the service that makes story models out of story records, either for a whole list in
 * one request or for a single record. Behind both calls stand two private builders that give the
 * same kind of model, one working from the record alone, the other from the record together with a
 * card config.
 */
#pragma once

#include "platform/FrameLoop.h"
#include "story/model/IStoriesServices.h"

namespace Code {

class ILayerModelsResolvingService;
class ILoadImageFromWeb;
class IMenuAssetBundlesService;
struct LayerData;

class StoriesModelService : public IStoriesModelService
{
public:
    void Construct(IStoriesDtoService& dtoService, IMenuAssetBundlesService& menuAssetBundlesService,
        ILayerModelsResolvingService& layerModelsResolvingService, ILoadImageFromWeb& loadImageFromWeb);

    Task<std::optional<StoriesModelsServiceResult>> GetStoriesModels(StoriesModelsServiceArgs args,
        Shared<std::vector<StoryDto>> storiesDto, ContextProgress progress, std::stop_token token) override;
    Task<Shared<StoryModel>> GetWhole(Shared<StoryDto> record, std::stop_token token) override;

private:
    Task<Shared<StoryModel>> BuildFromRecord(Shared<StoryDto> record, bool needToLoadImages, std::stop_token token);
    Task<Shared<StoryModel>> BuildFromConfig(
        Shared<StoryDto> record, Shared<StoryCardConfig> config, std::stop_token token);

    // The four services are borrowed, not owned. They are null until Construct has run, so it has
    // to come before the first request.
    IStoriesDtoService* _dtoService = nullptr;
    IMenuAssetBundlesService* _menuAssetBundlesService = nullptr;
    ILayerModelsResolvingService* _layerModelsResolvingService = nullptr;
    ILoadImageFromWeb* _loadImageFromWeb = nullptr;
};

// The layers of a story card as the content server would describe them; only two levels of them.
std::vector<SlideNodeDto> ConvertLayerToNode(const std::vector<LayerData>& layers);

} // namespace Code
