/*
 * Turns the description of a background into loaded layers, one after another, and groups them at
 * the end. The order given is kept, because GroupLayers joins only neighbours.
 */
#include "story/stage/BackgroundLoader.h"

#include "content/IAsyncSpriteCreateService.h"
#include "story/stage/IAnimatedLayerService.h"

namespace Code {

void BackgroundLoader::Construct(IAsyncSpriteCreateService& sprites, IAnimatedLayerService* animatedLayerService)
{
    _sprites = &sprites;
    _animatedLayerService = animatedLayerService;
}

Task<std::vector<BackLayerGroup>> BackgroundLoader::Load(std::vector<SlideBackInfo> layers, std::stop_token stop)
{
    std::vector<BackLayerData> loaded;
    for (const auto& [z, partType, path, settings] : layers) {
        if (path.trimmed().isEmpty())
            continue;
        // Type 0 counts as a picture too and is stored as Picture, so that neighbours of both
        // types end up in one group.
        if (partType == 0 || partType == SlideBackInfo::Picture) {
            const auto image = co_await _sprites->CreateSpriteFromPath(path, AssetsGroups::Story, stop);
            loaded.push_back({z, SlideBackInfo::Picture, {path, image}, {}});
        } else if (partType == SlideBackInfo::Animation && _animatedLayerService) {
            const auto skeleton = co_await _animatedLayerService->GetSkeletonData(path, false, stop);
            loaded.push_back({z, partType, {}, {skeleton, settings}});
        }
        // A stopped load throws here instead of returning half the layers.
        ThrowIfStopped(stop);
    }
    co_return GroupLayers(std::move(loaded));
}

} // namespace Code
