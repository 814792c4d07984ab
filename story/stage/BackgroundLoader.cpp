#include "story/stage/BackgroundLoader.h"

#include "content/IAsyncSpriteCreateService.h"
#include "platform/ContentBudget.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "story/stage/IAnimatedLayerService.h"

namespace Code {

void BackgroundLoader::Construct(IAsyncSpriteCreateService& sprites, IAnimatedLayerService* animatedLayerService)
{
    _sprites = &sprites;
    _animatedLayerService = animatedLayerService;
}

Task<std::vector<BackLayerGroup>> BackgroundLoader::Load(std::vector<SlideBackInfo> layers, std::stop_token stop)
{
    const auto room = std::make_shared<qint64>(ContentBudget::LayersOfOne);
    std::vector<Task<BackLayerData>> loading; // side by side: none uses up the patience for another
    for (const auto& layer : layers) {
        const bool isAnimation = layer.PartType == SlideBackInfo::Animation && _animatedLayerService;
        if (!layer.ResolvedPath.trimmed().isEmpty() &&
            (isAnimation || layer.PartType == 0 || layer.PartType == SlideBackInfo::Picture))
            loading.push_back(LoadLayer(layer, room, stop));
    }
    auto loaded = co_await WhenAll(std::move(loading));
    ThrowIfStopped(stop);
    co_return GroupLayers(std::move(loaded));
}

Task<BackLayerData> BackgroundLoader::LoadLayer(SlideBackInfo layer, std::shared_ptr<qint64> room, std::stop_token stop)
{
    const auto& path = layer.ResolvedPath;
    const bool wasThere = _sprites->IsThere(path);
    BackLayerData data{layer.Z, SlideBackInfo::Picture, {path, {}}};
    if (layer.PartType == SlideBackInfo::Animation) {
        data.PartType = layer.PartType;
        data.SpineData = {co_await _animatedLayerService->GetSkeletonData(path, false, stop), layer.SpineSettings};
    } else {
        data.Sprite.Image = co_await _sprites->CreateSpriteFromPath(path, AssetsGroups::Story, stop);
    }
    const bool isMissing = data.Sprite.Image.isNull() && !data.SpineData.first;
    data.IsLate = isMissing && !(wasThere && _sprites->IsThere(path)); // else it is damaged
    if ((*room -= data.Sprite.Image.sizeInBytes()) < 0 && !data.Sprite.Image.isNull()) {
        Log::Error("One of too many large layers is left out: " + path);
        data.Sprite.Image = {};
    }
    co_return data;
}

Task<> BackgroundLoader::UntilMoreIsThere(const std::vector<BackLayerGroup>& shown, std::stop_token stop) const
{
    std::vector<QString> late;
    for (const auto& group : shown)
        for (const auto& layer : group.Layers)
            if (layer.IsLate)
                late.push_back(layer.Sprite.Path);
    return WaitUntil(
        [=, this] {
            return std::ranges::any_of(late, [this](const QString& path) { return _sprites->IsThere(path); });
        },
        std::move(stop));
}

} // namespace Code
