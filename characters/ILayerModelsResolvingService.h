#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Task.h"
#include "story/model/LayerTree.h"

namespace Code {

// Builds the trees of pictures that change with the story, and brings the files of their layers to the device.
class ILayerModelsResolvingService
{
public:
    virtual ~ILayerModelsResolvingService() = default;
    // One group for each root. The nodes are only read before this returns.
    virtual Task<std::vector<SlideGroupModel>> BuildModelsAsync(const std::vector<SlideNodeDto>& nodes,
        ContentDelivery contentDelivery, bool needToLoadImages, std::stop_token stop) = 0;
};

} // namespace Code
