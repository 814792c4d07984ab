#pragma once

#include "story/stage/transitions/RenderTexturePool.h"

namespace Code {

// What one layer shows: a picture, or the mixing of two.
struct LayerTexture
{
    QImage Image;
    RenderTexture Target;
};

// The layers of a background, each by itself.
class ILayerMaterialAdapter
{
public:
    virtual ~ILayerMaterialAdapter() = default;
    virtual const LayerTexture& GetLayerTexture(int layerIndex) const = 0;
    virtual void SetLayerTexture(int layerIndex, LayerTexture texture) = 0;
    virtual QSize GetLayerTextureSize(int layerIndex) const = 0;
    virtual int LayerCount() const = 0;
    // Those above are gone.
    virtual void SetLayerCount(int count) = 0;
};

} // namespace Code
