#include "builder/story/VideoClipsDownloaderService.h"

#include "builder/BuilderSettings.h"
#include "builder/common/Explain.h"
#include "builder/common/Workplace.h"
#include "content/AsyncResourceLoaderService.h"
#include "content/IsFilm.h"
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

Task<> VideoClipsDownloaderService::Download(StoryJob& job, TextFiles& texts, std::stop_token token)
{
    std::map<int, QString> films;
    std::map<QString, QString> known; // by the bundle's name
    for (const auto& row : _settings->VideoClips) {
        if (row.StoryId != job.Param.StoryId)
            continue;
        films[row.SlideId] = row.BundleName;
        const auto& first = known.try_emplace(row.BundleName, row.Film).first->second;
        if (!row.Film.isEmpty() && row.Film != first)
            job.Remarks.AddOnSlide(row.SlideId,
                QString("VideoClips, BundleName: %1 уже у другого фильма, и читатель увидит тот. Дайте %2 своё имя")
                    .arg(row.BundleName, row.Film));
        if (std::ranges::find(job.Ready, row.BundleName, &AssetBundlesData::BundleName) != job.Ready.end())
            continue; // several slides may share one
        job.Ready.push_back({.BundleName = row.BundleName,
            .BundleHierarchy = NameOf(BundleHierarchy::Common),
            .BundlePriority = NameOf(BundlePriority::Required),
            .ContentType = NameOf(ContentType::VideoClip),
            .BundleType = NameOf(BundleType::VideoClipLayer),
            .PriceType = NameOf(PriceType::None),
            .LastVersion = 1,
            .Url = row.BundleUrl()});
        if (!row.Film.isEmpty())
            job.Ready.back().Url = co_await TryFetchFilm(row, job, token);
    }
    texts["video_clips_config.json"] = Json::Write(films);
}

Task<QString> VideoClipsDownloaderService::TryFetchFilm(VideoClipRow row, StoryJob& job, std::stop_token token)
{
    try {
        co_return co_await FetchFilm(row, token);
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        job.Miss(
            {.Source = row.Film + ": " + ExplainFile(error, row.Film), .Whose = QString("слайд %1").arg(row.SlideId)});
    }
    co_return QString();
}

Task<QString> VideoClipsDownloaderService::FetchFilm(VideoClipRow row, std::stop_token token)
{
    if (row.BundleName.isEmpty() || row.Folder.isEmpty())
        throw FileFlaw("укажите в VideoClips его BundleName и Folder");
    const auto bytes =
        co_await _loader->LoadResourceAsync(_connect->CdnAllowed() + row.Film, token, true, true, ContentBudget::Film);
    if (!IsFilm(bytes))
        throw std::runtime_error("not a film");
    if (IsTooLargeFilm(bytes))
        throw FileFlaw("кадр слишком велик для игры");
    const auto keep = [=, output = _workplace->OutputFolder()] {
        const QFileInfo film(row.Film);
        const auto name = film.completeBaseName() + "_video_clip." + film.suffix();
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
