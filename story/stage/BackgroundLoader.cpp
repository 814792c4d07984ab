/*
 * Turns the descriptions of a background's layers into loaded ones. Load sorts out with Choose
 * what can't be shown, then runs LoadLayer for as many layers at once as the remaining bytes
 * allow, round after round, and hands the results to GroupLayers. A layer that yields nothing
 * keeps its place with a null picture, and IsLate says whether waiting for it makes sense.
 * UntilMoreIsThere builds on that mark. Construct has to come first, since the services start as
 * null.
 */
#include "story/stage/BackgroundLoader.h"

#include "content/IAsyncSpriteCreateService.h"
#include "platform/ContentBudget.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "story/stage/BackgroundLayer.h"
#include "story/stage/IAnimatedLayerService.h"

namespace Code {

namespace {
// 32 MiB, set aside for each layer in flight, because its real size is known only once it is
// decoded. With 100 MiB of room three start together (96 MiB), and the fourth waits for the next
// round.
constexpr qint64 LargestLayer = 32 << 20;
}

void BackgroundLoader::Construct(IAsyncSpriteCreateService& sprites, IAnimatedLayerService* animatedLayerService)
{
    _sprites = &sprites;
    // May be null. Choose then drops all animations, which is why LoadLayer can use the pointer
    // without a check.
    _animatedLayerService = animatedLayerService;
}

// Loads the layers side by side, so that a late one doesn't take the time in which others could come, but never more of
// them than the memory has room for.
Task<std::vector<BackLayerGroup>> BackgroundLoader::Load(std::vector<SlideBackInfo> layers, std::stop_token stop)
{
    layers = Choose(std::move(layers));
    qint64 room = ContentBudget::LayersOfOne;
    std::vector<BackLayerData> loaded;
    while (loaded.size() < layers.size()) {
        std::vector<Task<BackLayerData>> loading;
        // Neither the room nor the count changes any more once a layer doesn't fit, so none behind
        // it starts either. A round is thus an unbroken run, and the loaded layers stay in step
        // with the described ones.
        for (auto layer = layers.begin() + loaded.size(); layer != layers.end(); ++layer)
            if (room >= LargestLayer * qint64(loading.size() + 1))
                loading.push_back(LoadLayer(*layer, stop));
        // Without this way out the loop would go round forever, as nothing loaded means nothing
        // changes.
        if (loading.empty()) {
            Log::Error("Some of too many large layers are left out, from " + layers[loaded.size()].ResolvedPath);
            break;
        }
        for (auto& layer : co_await WhenAll(std::move(loading))) {
            // The file was there, yet gave nothing. An animation's picture is null as well, so a
            // loaded one takes nothing from the room here.
            const bool isRefused = layer.Sprite.Image.isNull() && !layer.SpineData.first && !layer.IsLate;
            // A refused one has waited for memory: only a few such layers may hold up the slide.
            room -= isRefused ? LargestLayer : layer.Sprite.Image.sizeInBytes();
            loaded.push_back(std::move(layer));
        }
    }
    ThrowIfStopped(stop);
    co_return GroupLayers(std::move(loaded));
}

// Those that can be shown.
std::vector<SlideBackInfo> BackgroundLoader::Choose(std::vector<SlideBackInfo> layers) const
{
    std::vector<SlideBackInfo> chosen;
    size_t pictures = 0, most = 0; // without a moving one between them: they become one
    for (auto& layer : layers) {
        const bool isAnimation = layer.PartType == SlideBackInfo::Animation;
        const bool isPicture = layer.PartType == 0 || layer.PartType == SlideBackInfo::Picture;
        if (layer.ResolvedPath.trimmed().isEmpty() || !(isPicture || (isAnimation && _animatedLayerService)))
            continue;
        // Only an animation ends a run; layers skipped above don't. Of 18 pictures, an animation
        // and 3 pictures, the 17th and 18th are dropped, the last 3 stay, and 18 is logged.
        pictures = isPicture ? pictures + 1 : 0;
        most = std::max(most, pictures);
        if (pictures <= BackgroundLayer::MAX_LAYERS)
            chosen.push_back(std::move(layer));
    }
    if (most > BackgroundLayer::MAX_LAYERS)
        Log::Error(QString("Too many layers installed! Layers count: %1. Max: %2.")
                .arg(most)
                .arg(BackgroundLayer::MAX_LAYERS));
    return chosen;
}

Task<BackLayerData> BackgroundLoader::LoadLayer(SlideBackInfo layer, std::stop_token stop)
{
    // Refers to the coroutine's own copy of the layer, so it stays valid across the waits below.
    const auto& path = layer.ResolvedPath;
    const bool wasThere = _sprites->IsThere(path);
    // The edition is taken before the file is read. If the file is corrected meanwhile, the layer
    // carries the older edition and differs from what EditionsOf gives afterwards.
    BackLayerData data{layer.Z, SlideBackInfo::Picture, {path, {}, _sprites->EditionOf(path)}};
    if (layer.PartType == SlideBackInfo::Animation) {
        data.PartType = layer.PartType;
        data.SpineData = {co_await _animatedLayerService->GetSkeletonData(path, stop), layer.SpineSettings};
    } else {
        data.Sprite.Image = co_await _sprites->CreateSpriteFromPath(path, AssetsGroups::Story, stop);
    }
    const bool isMissing = data.Sprite.Image.isNull() && !data.SpineData.first;
    // A file that came while this was loading also counts as late: UntilMoreIsThere then ends at
    // once, and the layer can be loaded again.
    data.IsLate = isMissing && !(wasThere && _sprites->IsThere(path)); // else it is damaged
    co_return data;
}

std::vector<QString> BackgroundLoader::EditionsOf(const std::vector<SlideBackInfo>& layers) const
{
    std::vector<QString> editions;
    for (const auto& layer : layers)
        editions.push_back(_sprites->EditionOf(layer.ResolvedPath));
    return editions;
}

Task<> BackgroundLoader::UntilMoreIsThere(const std::vector<BackLayerGroup>& shown, std::stop_token stop) const
{
    // Copied now, because the condition runs long after the call, when the groups may be gone. The
    // loader itself must outlive the wait.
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
