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
    // The editions of the layers' files. One of them changes when its file is corrected.
    std::vector<QString> EditionsOf(const std::vector<SlideBackInfo>& layers) const;
    // Ends when the file of one of the missing layers has come. If none is missing, it never ends.
    Task<> UntilMoreIsThere(const std::vector<BackLayerGroup>& shown, std::stop_token stop) const;

private:
    std::vector<SlideBackInfo> Choose(std::vector<SlideBackInfo> layers) const;
    Task<BackLayerData> LoadLayer(SlideBackInfo layer, std::stop_token stop);

    IAsyncSpriteCreateService* _sprites = nullptr;
    IAnimatedLayerService* _animatedLayerService = nullptr;
};

} // namespace Code
