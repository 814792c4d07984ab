/*
 * Declares the store of clips by address, which can be emptied by group or as a whole. Construct
 * has to come before the first clip is asked for, as loading uses the pointers it sets.
 */
#pragma once

#include "content/CachedFiles.h"
#include "content/IAsyncAudioClipsCreateService.h"
#include "content/Underway.h"
#include "content/bundles/IAssetSource.h"

namespace Code {

class AsyncAudioClipsCreateService : public IAsyncAudioClipsCreateService
{
public:
    void Construct(
        CachedFiles& files, FileCorrections& corrections, FileCacheService& cache, std::vector<IAssetSource*> bundles);

    Task<std::shared_ptr<const Clip>> CreateAudioClipFromUrlAsync(
        QString url, AssetsGroups group, std::stop_token stop, Progress progress) override;
    Task<> ClearAudioClipsInStorage() override;
    Task<> ClearOnlyGroupsInStorage(std::vector<AssetsGroups> groups) override;

private:
    Task<std::shared_ptr<const Clip>> Load(QString url, AssetsGroups group, std::stop_token stop);
    // From a bundle, or as a file of its own.
    Task<std::shared_ptr<const Clip>> Bring(QString url, std::stop_token stop);
    // False also for an address of which no clip is kept.
    bool IsDamaged(const QString& url) const;

    struct StorageElement
    {
        AssetsGroups Group;
        std::shared_ptr<const Clip> AudioClip;
    };

    CachedFiles* _files = nullptr;
    FileCorrections* _corrections = nullptr;
    std::vector<IAssetSource*> _bundles;
    // One entry for each address: a later load for another group replaces the clip and its group.
    std::map<QString, StorageElement> _audioClipsStorage;
    Underway _loading;
    // Declared after the storage and so destroyed before it, as its handler clears the storage.
    Subscription _cleared;
};

} // namespace Code
