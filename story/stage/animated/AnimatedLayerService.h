#pragma once

#include "content/IAnimationFilesLoaderService.h"
#include "story/stage/IAnimatedLayerService.h"

#include <map>

namespace Code {

// Keeps what it has read as long as its scene lives.
class AnimatedLayerService : public IAnimatedLayerService
{
public:
    void Construct(IAnimationFilesLoaderService& spineFilesLoaderService)
    {
        _spineFilesLoaderService = &spineFilesLoaderService;
    }

    Task<Shared<SkeletonData>> GetSkeletonData(QString path, bool isMenuBundle, std::stop_token stop) override;
    Behaviour& CreateSpineAnimation(Shared<SkeletonData> skeletonData,
        const std::optional<SpineSettingsModel>& settings, QQuickItem& parent) override;

private:
    IAnimationFilesLoaderService* _spineFilesLoaderService = nullptr;
    std::map<QString, Task<Shared<SkeletonData>>> _cachedData; // also those that are damaged
};

} // namespace Code
