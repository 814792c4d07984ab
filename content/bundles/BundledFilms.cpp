/*
 * Fetches the bundles of a story's video clips and unpacks a clip into a file for playing.
 * FindFilm leads from a slide to its bundle's entry; FetchAll loads these ahead, and Unpack gets
 * the one for a slide and writes it out on a worker. An empty path from Unpack means that there is
 * no film to show.
 */
#include "content/bundles/BundledFilms.h"

#include "content/Films.h"
#include "content/bundles/BundleFetcher.h"
#include "platform/DeviceRoom.h"
#include "platform/Log.h"

#include <QFileInfo>

namespace Code {

namespace {

bool IsKept(const QString& path, const QByteArray& bytes)
{
    QFile file(path);
    // The size is compared first, so that memcmp stays within the mapping and a file of another
    // length isn't read.
    const auto* kept = file.open(QFile::ReadOnly) && file.size() == bytes.size() ? file.map(0, file.size()) : nullptr;
    return kept && std::memcmp(kept, bytes.constData(), size_t(bytes.size())) == 0;
}

// Films are played from a file. It lies beside its bundle, and goes with it.
QString UnpackFilm(const FoundAsset& film)
{
    // Takes the bundle's name and the clip's suffix: "/kept/intro" with "clips/a.mp4" gives
    // "/kept/intro.mp4". A name that isn't absolute offers no place beside it.
    const QFileInfo file(film.In->Name() + '.' + QFileInfo(film.Address).suffix());
    if (!file.isAbsolute())
        throw std::runtime_error("the disk is full");
    const auto path = file.filePath();
    const auto bytes = OnlyPictures(film.Read());
    if (!IsKept(path, bytes)) // it may have been damaged since
        DeviceRoom::Shared().WriteDownload(path, bytes);
    return path;
}

// The result points into the story's manifest, so callers must keep the story while they use it.
// Null means that the slide has no clip or the manifest no such bundle.
const AssetBundlesData* FindFilm(const StoryBundles& story, int slideId)
{
    const auto name = story.Configs.VideoClips.find(slideId);
    if (name == story.Configs.VideoClips.end())
        return nullptr;
    const auto& entries = story.Manifest->CommonBundles;
    const auto entry = std::ranges::find(entries, name->second, &AssetBundlesData::BundleName);
    return entry == entries.end() ? nullptr : &*entry;
}

} // namespace

Task<> BundledFilms::FetchAll(
    std::shared_ptr<StoryBundles> story, std::shared_ptr<ChapterBundles> chapter, std::stop_token token)
{
    if (chapter->Configs.Slides)
        for (const auto& slide : *chapter->Configs.Slides)
            if (const auto* film = FindFilm(*story, slide.id); film && _fetcher->HasRoom())
                co_await _fetcher->Download(*film, token, 1);
}

Task<QString> BundledFilms::Unpack(std::shared_ptr<StoryBundles> story, int slideId, std::stop_token token)
{
    const auto* entry = story ? FindFilm(*story, slideId) : nullptr;
    // Without room a film is still played if the device has it already.
    if (!entry || !(_fetcher->HasRoom() || _fetcher->IsOnDevice(*entry))) // it is waited for in the dark
        co_return QString();
    const auto bundle = co_await _fetcher->Download(*entry, token, 3);
    if (!bundle)
        co_return QString();
    const auto& names = bundle->GetAllAssetNames();
    const auto film = std::ranges::find_if(names, [&](const QString& name) {
        // The name alone isn't enough: the bundle must also find a video under exactly that name.
        return name.contains("_video_clip") && bundle->Find(name, AssetKind::Video) == name;
    });
    if (film == names.end()) {
        Log::Error("There is no clip in " + entry->BundleName);
        co_return QString();
    }
    try {
        // The asset holds the bundle, which therefore lives as long as the worker reads from it.
        co_return co_await OnWorker([asset = FoundAsset{bundle, *film}] { return UnpackFilm(asset); });
    } catch (const Cancelled&) {
        // Passed on before the general handler, so that a cancelled wait isn't logged as a broken
        // film.
        throw;
    } catch (const std::exception& error) {
        Log::Error(*film + ": " + error.what());
        co_return QString();
    }
}

} // namespace Code
