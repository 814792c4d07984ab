/*
 * Sends each request either to the bundles or to the separately cached files: with no bundles the
 * files answer, otherwise every bundle source gets the same list. HasRoom and BringNoMore concern
 * both. PathOf notes each path it gives out, and BringAll hands those notes on as part of the
 * chapter being opened.
 */
#include "content/LoadImageFromWebService.h"

namespace Code {

void LoadImageFromWebService::Construct(
    CachedFiles& files, FileCorrections& corrections, std::vector<IAssetSource*> bundles)
{
    _files = &files;
    _corrections = &corrections;
    _bundles = std::move(bundles);
}

bool LoadImageFromWebService::IsThere(const QString& path) const
{
    // With several sources, one that still has the path coming is enough for it not to be there.
    return IsInBundles(_bundles, path)
               ? std::ranges::none_of(_bundles, [&](const auto* bundles) { return bundles->IsComing(path); })
               : _files->IsThere(path);
}

void LoadImageFromWebService::Want(const std::vector<QString>& paths)
{
    if (_bundles.empty())
        return _files->Want(paths);
    for (auto* bundles : _bundles)
        bundles->Want(paths);
}

bool LoadImageFromWebService::HasRoom() const
{
    return _files->HasRoom() && std::ranges::all_of(_bundles, &IAssetSource::HasRoom);
}

void LoadImageFromWebService::BringAhead(const std::vector<QString>& paths)
{
    if (_bundles.empty())
        return _files->BringAhead(paths);
    for (auto* bundles : _bundles)
        bundles->BringAhead(paths);
}

Task<> LoadImageFromWebService::BringAll(
    std::vector<QString> paths, size_t needed, Progress progress, std::stop_token stop)
{
    if (!_bundles.empty()) {
        std::vector<Task<>> bringing;
        for (auto* bundles : _bundles)
            bringing.push_back(bundles->BringAll(paths, needed, progress, stop));
        return WhenAll(std::move(bringing));
    }
    // What its people could wear is the chapter's, too, though its slides may not show it.
    auto open = paths;
    // Takes the noted paths and leaves the set empty, so that the next chapter starts with its
    // own.
    std::ranges::copy(std::exchange(_named, {}), std::back_inserter(open));
    RunOnWorker([open] { DeviceRoom::Shared().OpenChapter(open); });
    _files->BringAll(paths, needed);
    // Only now, after the whole list has been passed on, is it cut to what is waited for. The
    // minimum keeps resize from adding empty paths.
    paths.resize(std::min(needed, paths.size()));
    return _files->AwaitMany(std::move(paths), std::move(progress), std::move(stop));
}

void LoadImageFromWebService::BringNoMore()
{
    _files->BringNoMore();
    for (auto* bundles : _bundles)
        bundles->BringNoMore();
}

void LoadImageFromWebService::KeepLongest(const std::vector<QString>& paths)
{
    if (_bundles.empty())
        RunOnWorker([paths] { DeviceRoom::Shared().KeepLongest(paths); });
    for (auto* bundles : _bundles)
        bundles->KeepLongest(paths);
}

} // namespace Code
