/*
 * Brings in the films that a story's slides show. Download goes through the story's rows, takes an
 * address from the settings or has the film fetched, and adds one ready bundle for each name; last
 * it writes which slide plays which bundle. FetchFilm loads a film, refuses what players shouldn't
 * get, and stores it in the output folder, while TryFetchFilm turns its failures into notes on the
 * job.
 */
#include "builder/story/VideoClipsDownloaderService.h"

#include "builder/BuilderSettings.h"
#include "builder/checks/SeenParts.h"
#include "builder/common/Explain.h"
#include "builder/common/Workplace.h"
#include "content/AsyncResourceLoaderService.h"
#include "content/Films.h"
#include "platform/Files.h"
#include "server/IConnect.h"

#include <QCryptographicHash>
#include <QDir>
#include <QFileInfo>

namespace Code {

void VideoClipsDownloaderService::Construct(
    AsyncResourceLoaderService& loader, IConnect& connect, const BuilderSettings& settings, const Workplace& workplace)
{
    _workplace = &workplace;
    _loader = &loader;
    _connect = &connect;
    _settings = &settings;
}

Task<> VideoClipsDownloaderService::Download(
    const SeenParts& seen, StoryJob& job, TextFiles& texts, std::stop_token token)
{
    auto rows = _settings->VideoClips;
    std::erase_if(rows, [&](const VideoClipRow& row) { return row.StoryId != job.Param.StoryId; });
    // A film shared by slides 5 and 9 is spare only when neither is seen.
    const auto isSpare = [&](const QString& bundle) {
        return std::ranges::none_of(rows, [&](const VideoClipRow& row) {
            return row.BundleName == bundle && seen.Has(SeenParts::Kind::Slide, row.SlideId);
        });
    };
    std::map<int, QString> films;
    std::map<QString, QString> known; // by the bundle's name
    std::set<QString> missing;
    for (const auto& row : rows) {
        films[row.SlideId] = row.BundleName;
        // The first row of a bundle decides its film. If slide 5 gives a bundle the film x and
        // slide 9 gives the same bundle y, both show x and slide 9 gets the remark.
        const auto [first, isNew] = known.try_emplace(row.BundleName, row.Film);
        if (!row.Film.isEmpty() && row.Film != first->second)
            job.Remarks.AddOnSlide(row.SlideId,
                QString("VideoClips, BundleName: %1 уже у другого фильма, и читатель увидит тот. Дайте %2 своё имя")
                    .arg(row.BundleName, row.Film));
        if (!isNew)
            continue; // several slides may share one
        const auto url =
            row.Film.isEmpty() ? row.BundleUrl() : co_await TryFetchFilm(row, isSpare(row.BundleName), job, token);
        if (url.isEmpty()) {
            missing.insert(row.BundleName);
            continue;
        }
        job.Ready.push_back({.BundleName = row.BundleName,
            .BundleHierarchy = NameOf(BundleHierarchy::Common),
            .BundlePriority = NameOf(BundlePriority::Required),
            .ContentType = NameOf(ContentType::VideoClip),
            .BundleType = NameOf(BundleType::VideoClipLayer),
            .PriceType = NameOf(PriceType::None),
            .LastVersion = 1,
            .Url = url});
    }
    // Waits for the end of the loop, as missing goes by bundle: every slide that shares a failed
    // film must go, or the list would name a bundle that this job doesn't have.
    std::erase_if(films, [&](const auto& film) { return missing.contains(film.second); });
    texts["video_clips_config.json"] = Json::Write(films);
}

Task<QString> VideoClipsDownloaderService::TryFetchFilm(
    VideoClipRow row, bool isSpare, StoryJob& job, std::stop_token token)
{
    try {
        co_return co_await FetchFilm(row, token);
    } catch (const Cancelled&) {
        // A stop must end the job and not count as a missing film.
        throw;
    } catch (const std::exception& error) {
        job.Miss({.Source = row.Film + ": " + ExplainFile(error, row.Film),
            .Whose = QString("слайд %1").arg(row.SlideId),
            .IsSpare = isSpare});
    }
    co_return QString();
}

Task<QString> VideoClipsDownloaderService::FetchFilm(VideoClipRow row, std::stop_token token)
{
    if (row.BundleName.isEmpty() || row.Folder.isEmpty())
        throw FileFlaw("укажите в VideoClips его BundleName и Folder");
    const auto bytes =
        co_await _loader->LoadResourceAsync(_connect->CdnAllowed() + row.Film, token, true, true, ContentBudget::Film);
    OnlyPictures(bytes); // throws for what players wouldn't see
    if (IsSpliced(bytes))
        throw FileFlaw(
            "вырезанная середина фильма осталась в файле, и игрок её увидит. Сохраните фильм с перекодированием");
    // Works on copies, with the output folder asked beforehand, so the worker uses neither this
    // object nor the frame of the coroutine.
    const auto keep = [=, output = _workplace->OutputFolder()] {
        // Games find films by this ending, and go by what is in them.
        const auto name = QFileInfo(row.Film).completeBaseName() + "_video_clip.webm";
        // Name and content both make the edition: a changed film or a renamed one gets another
        // address, while the same film keeps its own.
        QCryptographicHash edition(QCryptographicHash::Md5);
        edition.addData(name.toUtf8() + '/');
        edition.addData(bytes);
        const AssetBundlesData bundle{.Url = row.BundleUrl(edition.result().toHex())};
        const auto folder = JobFolders::FolderOf(output, bundle);
        QDir().mkpath(folder);
        WriteFile(folder + '/' + name, bytes);
        return bundle.Url;
    };
    co_return co_await OnWorker(keep, token);
}

} // namespace Code
