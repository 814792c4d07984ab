/*
 * Describes a background as a list, base picture first, and gathers loaded layers into runs of one
 * kind.
 */
#include "story/stage/SlideBackground.h"

#include <stdexcept>

namespace Code {

BackgroundSprites BackLayerGroup::CollectSprites() const
{
    BackgroundSprites sprites;
    std::ranges::transform(Layers, std::back_inserter(sprites), &BackLayerData::Sprite);
    return sprites;
}

BackgroundArgs::BackgroundArgs(BackgroundSprites sprites) : _sprites(std::move(sprites))
{
    // Looks at the member, since the parameter has been moved from.
    if (_sprites.empty())
        throw std::invalid_argument("trying to create ags with empty sprites!");
}

std::vector<SlideBackInfo> DescribeBackground(
    const QString& basePicture, const std::vector<SlideLayerModelPtr>& validLayers)
{
    std::vector<SlideBackInfo> all{{.ResolvedPath = basePicture}};
    for (const auto& layer : validLayers)
        all.push_back({layer->Z, layer->LayerType, layer->ResolvedPath, layer->SpineSettings});
    return all;
}

std::vector<BackLayerGroup> GroupLayers(std::vector<BackLayerData> layers)
{
    std::vector<BackLayerGroup> groups;
    for (auto& layer : layers) {
        // Only neighbours are joined, so the order of the layers stays: picture, picture,
        // animation, picture gives three groups, of 2, 1 and 1.
        if (groups.empty() || groups.back().PartType != layer.PartType)
            groups.push_back({layer.PartType, {}});
        groups.back().Layers.push_back(std::move(layer));
    }
    return groups;
}

} // namespace Code
