#pragma once

#include "content/CachedFiles.h"
#include "content/IAnimationFilesLoaderService.h"

namespace Code {

class AnimationFilesLoaderService : public IAnimationFilesLoaderService
{
public:
    void Construct(AsyncResourceLoaderService& loader, FileCacheService& fileCacheService);
    Task<QString> DownloadAnimationFiles(QString src, std::stop_token stop, Progress progress) override;
    std::optional<SpineData> LoadAnimationFiles(const QString& folder) const override;

private:
    AsyncResourceLoaderService* _loader = nullptr;
    FileCacheService* _fileCacheService = nullptr;
};

} // namespace Code
