#pragma once

#include "content/IAnimationFilesLoaderService.h"
#include "content/bundles/IAssetSource.h"
#include "story/stage/IAnimatedLayerService.h"

#include <map>

namespace Code {

// Keeps what it has read as long as its scene lives, and there is room.
class AnimatedLayerService : public IAnimatedLayerService
{
public:
    void Construct(IAnimationFilesLoaderService& spineFilesLoaderService, std::vector<IAssetSource*> bundles)
    {
        _spineFilesLoaderService = &spineFilesLoaderService;
        _bundles = std::move(bundles);
    }

    Task<Shared<SkeletonData>> GetSkeletonData(QString path, std::stop_token stop) override;
    Behaviour& CreateSpineAnimation(Shared<SkeletonData> skeletonData,
        const std::optional<SpineSettingsModel>& settings, QQuickItem& parent) override;

private:
    Task<Shared<SkeletonData>> Load(const QString& path) const;
    void MakeRoom();

    IAnimationFilesLoaderService* _spineFilesLoaderService = nullptr;
    std::vector<IAssetSource*> _bundles;
    std::map<QString, Task<Shared<SkeletonData>>> _cachedData; // also those that are damaged
};

} // namespace Code
