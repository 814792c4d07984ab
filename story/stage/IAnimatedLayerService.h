#pragma once

#include "platform/Task.h"
#include "story/model/LayerTree.h"
#include "story/model/Models.h"

class QQuickItem;

namespace Code {

class Behaviour;
struct SkeletonData;

// Layers of a background that move by themselves.
class IAnimatedLayerService
{
public:
    virtual ~IAnimatedLayerService() = default;
    // Empty when there is none.
    virtual Task<Shared<SkeletonData>> GetSkeletonData(QString path, std::stop_token stop = {}) = 0;
    // On top of what `parent` shows. Whoever asked for it destroys it.
    virtual Behaviour& CreateSpineAnimation(
        Shared<SkeletonData> skeletonData, const std::optional<SpineSettingsModel>& settings, QQuickItem& parent) = 0;
};

} // namespace Code
