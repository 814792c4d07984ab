/*
 * Turns the address of a sound into a clip and keeps it in memory with the group it was asked for.
 * A request waits for a running one for the same address, then takes the kept clip or loads it
 * from a bundle or a file. Clearing drops just the storage's share: whoever still holds a clip can
 * go on using it.
 */
#include "content/AsyncAudioClipsCreateService.h"

namespace Code {

void AsyncAudioClipsCreateService::Construct(
    CachedFiles& files, FileCorrections& corrections, FileCacheService& cache, std::vector<IAssetSource*> bundles)
{
    _corrections = &corrections;
    _files = &files;
    _bundles = std::move(bundles);
    _cleared = cache.Cleared.Subscribe([this] { _audioClipsStorage.clear(); });
}

Task<std::shared_ptr<const Clip>> AsyncAudioClipsCreateService::Bring(QString url, std::stop_token stop)
{
    if (IsInBundles(_bundles, url)) {
        const auto asset = co_await FindInBundles(_bundles, url, AssetKind::Sound);
        if (!asset)
            throw SoundError(url, "no bundle has it");
        co_return co_await OnWorker([=] { return OpenSound(asset.Open(), url); }, stop);
    }
    const auto path = co_await _files->Fetch(url, stop);
    // The kept clip is the one from the previous load, as Load replaces it only after Bring has
    // returned. If it was damaged, its file is fetched anew before it is read again.
    if (IsDamaged(url) && !_files->FetchAnew(path))
        throw SoundError(url, "it is damaged at the server, too");
    const auto name = _corrections->EditionOf(url);
    co_return co_await _files->Read(path, [name](const FileBytes& file) { return OpenSound(file, name); }, stop);
}

Task<std::shared_ptr<const Clip>> AsyncAudioClipsCreateService::CreateAudioClipFromUrlAsync(
    QString url, AssetsGroups group, std::stop_token stop, Progress progress)
{
    if (url.isEmpty())
        co_return nullptr;
    co_await _loading.UntilEnded(url, stop);
    const auto found = _audioClipsStorage.find(url);
    // A clip read from a file bears the edition as its name, so after a correction the names
    // differ and it is loaded again.
    const bool isKept = found != _audioClipsStorage.end() && !IsDamaged(url) &&
                        found->second.AudioClip->name == _corrections->EditionOf(url);
    const auto clip = isKept ? found->second.AudioClip : co_await _loading.Begin(url, Load(url, group, stop));
    Report(progress, 1);
    co_return clip;
}

bool AsyncAudioClipsCreateService::IsDamaged(const QString& url) const
{
    const auto found = _audioClipsStorage.find(url);
    return found != _audioClipsStorage.end() && found->second.AudioClip->IsDamaged();
}

Task<std::shared_ptr<const Clip>> AsyncAudioClipsCreateService::Load(
    QString url, AssetsGroups group, std::stop_token stop)
{
    const auto clip = co_await Bring(url, stop);
    _audioClipsStorage.insert_or_assign(url, StorageElement{group, clip});
    co_return clip;
}

Task<> AsyncAudioClipsCreateService::ClearAudioClipsInStorage()
{
    _audioClipsStorage.clear();
    return Finished();
}

Task<> AsyncAudioClipsCreateService::ClearOnlyGroupsInStorage(std::vector<AssetsGroups> groups)
{
    std::erase_if(_audioClipsStorage, [&](auto& entry) { return std::ranges::count(groups, entry.second.Group) > 0; });
    return Finished();
}

} // namespace Code
