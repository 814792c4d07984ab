#pragma once

#include "story/stage/BackgroundPicture.h"

namespace Code {

// What a layer is while it changes: an item of its own, in which two pictures mix.
using RenderTexture = std::shared_ptr<BackgroundPicture>;

// Keeps those that are idle for the next change of pictures of the same size.
class RenderTexturePool
{
public:
    explicit RenderTexturePool(size_t maxPoolSize = 8) : _maxPoolSize(maxPoolSize) {}

    RenderTexture Rent(QSize size);
    void Return(RenderTexture texture);
    void Clear() { _available.clear(); }

private:
    const size_t _maxPoolSize;
    std::vector<RenderTexture> _available;
};

} // namespace Code
