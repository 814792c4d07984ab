#pragma once

#include "platform/Task.h"
#include "story/stage/SlideBackground.h"

namespace Code {

class IAnimatedLayerService;
class IAsyncSpriteCreateService;

// Fetches the layers of a background from the device. One that can't be had is a gap, never a failure.
class BackgroundLoader
{
public:
    void Construct(IAsyncSpriteCreateService& sprites, IAnimatedLayerService* animatedLayerService);
    Task<std::vector<BackLayerGroup>> Load(std::vector<SlideBackInfo> layers, std::stop_token stop);

private:
    IAsyncSpriteCreateService* _sprites = nullptr;
    IAnimatedLayerService* _animatedLayerService = nullptr;
};

} // namespace Code
