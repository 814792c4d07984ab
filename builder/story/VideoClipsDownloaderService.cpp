#include "builder/story/VideoClipsDownloaderService.h"

#include "builder/BuilderSettings.h"
#include "builder/common/Explain.h"
#include "builder/common/Workplace.h"
#include "content/AsyncResourceLoaderService.h"
#include "content/IsFilm.h"
#include "platform/Files.h"
#include "server/IConnect.h"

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
    for (const auto& row : _settings->VideoClips) {
        if (row.StoryId != job.Param.StoryId)
            continue;
        films[row.SlideId] = row.BundleName;
        const AssetBundlesData record{.BundleName = row.BundleName,
            .BundleHierarchy = NameOf(BundleHierarchy::Common),
            .BundlePriority = NameOf(BundlePriority::Required),
            .ContentType = NameOf(ContentType::VideoClip),
            .BundleType = NameOf(BundleType::VideoClipLayer),
            .PriceType = NameOf(PriceType::None),
            .LastVersion = 1,
            .Url = row.BundleUrl()};
        if (std::ranges::find(job.Ready, row.BundleName, &AssetBundlesData::BundleName) != job.Ready.end())
            continue; // several slides may share one
        job.Ready.push_back(record);
        if (!row.Film.isEmpty())
            co_await TryFetchFilm(row, JobFolders::FolderOf(_workplace->OutputFolder(), record), job, token);
    }
    texts["video_clips_config.json"] = Json::Write(films);
}

Task<> VideoClipsDownloaderService::TryFetchFilm(VideoClipRow row, QString folder, StoryJob& job, std::stop_token token)
{
    try {
        co_await FetchFilm(row, folder, token);
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        job.Miss({.Source = row.Film + ": " + ExplainFile(error), .Whose = QString("слайд %1").arg(row.SlideId)});
    }
}

Task<> VideoClipsDownloaderService::FetchFilm(VideoClipRow row, QString folder, std::stop_token token)
{
    const QFileInfo film(row.Film);
    const auto path = folder + '/' + film.completeBaseName() + "_video_clip." + film.suffix();
    if (QFile::exists(path))
        co_return;
    const auto bytes = co_await _loader->LoadResourceAsync(
        _connect->CdnAllowed() + row.Film, token, true, true, AsyncResourceLoaderService::MostOfLargeFile);
    if (!IsFilm(bytes))
        throw std::runtime_error("not a film");
    QDir().mkpath(folder);
    co_await OnWorker([=] { WriteFile(path, bytes); }, token);
}

} // namespace Code
