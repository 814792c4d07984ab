#pragma once

#include "content/CachedFiles.h"
#include "content/IAnimationFilesLoaderService.h"
#include "content/Underway.h"

namespace Code {

class AnimationFilesLoaderService : public IAnimationFilesLoaderService
{
public:
    void Construct(AsyncResourceLoaderService& loader, FileCacheService& fileCacheService);
    Task<QString> DownloadAnimationFiles(QString src, std::stop_token stop, Progress progress) override;
    Task<QString> FetchAnew(QString folder) override;
    std::optional<SpineData> LoadAnimationFiles(const QString& folder) const override { return FindFiles(folder); }
    static std::optional<SpineData> FindFiles(const QString& folder);

private:
    Task<QString> Fetch(QString src, std::stop_token stop);

    AsyncResourceLoaderService* _loader = nullptr;
    FileCacheService* _fileCacheService = nullptr;
    Underway _downloads;
};

} // namespace Code
