#pragma once

#include "content/CachedFiles.h"
#include "content/IAsyncAudioClipsCreateService.h"
#include "content/Underway.h"

namespace Code {

class AsyncAudioClipsCreateService : public IAsyncAudioClipsCreateService
{
public:
    void Construct(CachedFiles& files) { _files = &files; }

    Task<std::shared_ptr<const Clip>> CreateAudioClipFromUrlAsync(
        QString url, AssetsGroups group, std::stop_token stop, Progress progress) override;
    Task<> ClearAudioClipsInStorage() override;
    Task<> ClearOnlyGroupsInStorage(std::vector<AssetsGroups> groups) override;

private:
    Task<std::shared_ptr<const Clip>> Load(QString url, AssetsGroups group, std::stop_token stop);

    struct StorageElement
    {
        AssetsGroups Group;
        std::shared_ptr<const Clip> AudioClip;
    };

    CachedFiles* _files = nullptr;
    std::map<QString, StorageElement> _audioClipsStorage;
    Underway _loading;
};

} // namespace Code
