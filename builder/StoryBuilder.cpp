#include "builder/StoryBuilder.h"

#include "builder/BuilderSettings.h"
#include "builder/JobLog.h"
#include "builder/catalogues/LocalizedRecords.h"
#include "builder/manifests/BundlesPublisher.h"
#include "builder/manifests/ManifestManager.h"
#include "builder/manifests/PublishedBundles.h"
#include "builder/story/StoryChapterFilesDownloaderService.h"
#include "builder/story/StoryCommonFilesDownloaderService.h"
#include "builder/story/StoryLocalizedCommonFilesDownloaderService.h"
#include "builder/story/WorkChecker.h"
#include "platform/Files.h"
#include "platform/FrameLoop.h"
#include "server/IConnect.h"
#include "story/model/IChaptersServices.h"
#include "story/model/IStoriesServices.h"

#include <QDir>

namespace Code {

namespace {

QString NameOf(const DownloadParam& param)
{
    const auto what = param.BundlesFolder.section('_', -1);
    return (what == "Common" ? QString("Общее") : "Серия " + what) + (param.IsRussian() ? "" : ", " + param.Locale);
}

} // namespace

void StoryBuilder::Construct(const BuilderSettings& settings, IConnect& connect, const AppSettingsConfig& appSettings,
    ILocalizationManager& localizationManager, IStoriesModelService& stories, IChaptersModelService& chapters,
    StoryChapterFilesDownloaderService& chapterFiles, StoryCommonFilesDownloaderService& commonFiles,
    StoryLocalizedCommonFilesDownloaderService& localizedFiles, PublishedBundles& published,
    BundlesPublisher& publisher, WorkChecker& checker, JobLog& log)
{
    _settings = &settings;
    _connect = &connect;
    _appSettings = &appSettings;
    _localizationManager = &localizationManager;
    _stories = &stories;
    _chapters = &chapters;
    _chapterFiles = &chapterFiles;
    _commonFiles = &commonFiles;
    _localizedFiles = &localizedFiles;
    _published = &published;
    _publisher = &publisher;
    _checker = &checker;
    _log = &log;
}

Task<std::vector<StoryData>> StoryBuilder::Load(bool showHiddenStories, bool showHiddenChapters, std::stop_token token)
{
    co_await Within(_connect->Initialize(_appSettings->UrlType), token);
    const StoriesModelsServiceArgs args{
        .Locale = "ru", .NeedToLoadHiddenStories = showHiddenStories, .NeedToLoadImages = false};
    const auto result = co_await _stories->GetStoriesModels(args, nullptr, {}, token);
    if (!result)
        throw std::runtime_error("[StoriesDataService] Failed to load stories models!");
    std::vector<StoryData> stories;
    for (const auto& story : result->StoryModels) {
        const auto chapters = co_await _chapters->GetChaptersModels(story->id, "ru", ContentDelivery::Server, token);
        auto& data = stories.emplace_back(story);
        if (chapters)
            std::ranges::copy_if(*chapters, std::back_inserter(data.Chapters),
                [&](const auto& chapter) { return showHiddenChapters || chapter->isEnabled; });
    }
    co_return stories;
}

QString StoryBuilder::ListPath(const StoryModel& story) const
{
    return _settings->OutputFolder + '/' + _settings->GetStoryParam(story.id) + "/StoryBundlesManifest.json";
}

Task<StoryBundlesManifest> StoryBuilder::GetManifest(Shared<StoryModel> story, std::stop_token token) const
{
    auto manifest = co_await _published->GetStoryManifest(_settings->GetStoryParam(story->id), token);
    auto all = manifest.value_or(StoryBundlesManifest());
    all.StoryId = story->id;
    all.IsSlicedCharacter = story->isNewWardorbe;
    const auto path = ListPath(*story);
    if (QFile::exists(path))
        if (const auto mine = Json::Read<StoryBundlesManifest>(ReadFile(path)))
            all = ManifestManager::Merge(std::move(all), *mine);
    co_return all;
}

DownloadParam StoryBuilder::Complete(DownloadParam param, const StoryModel& story, const QString& suffix) const
{
    param.StoryId = story.id;
    param.StoryAbb = _settings->GetStoryParam(story.id);
    param.BundlesFolder = param.StoryAbb + '_' + suffix;
    return param;
}

Task<uint32_t> StoryBuilder::DownloadChapterFiles(
    Shared<StoryModel> story, Shared<ChapterModel> chapter, DownloadParam param, Version version, std::stop_token token)
{
    const auto manifest = co_await GetManifest(story, token);
    const auto* known = FindChapter(manifest, chapter->id);
    param = Complete(param, *story, QString::number(chapter->order));
    param.FolderVersion = version.value_or(known ? known->FolderVersion + 1 : 1);
    _log->Tell(QString("%1, версия %2").arg(NameOf(param)).arg(param.FolderVersion));
    StoryJob job(_settings->OutputFolder, param, BundleHierarchy::Chapter);
    const auto data = co_await _chapterFiles->DownloadChapterFiles(chapter, job, token);
    co_await Finish(job, manifest, data, token);
    co_return param.FolderVersion;
}

Task<uint32_t> StoryBuilder::DownloadCommonFiles(
    StoryData story, DownloadParam param, Version version, std::stop_token token)
{
    const auto manifest = co_await GetManifest(story.Story, token);
    param = Complete(param, *story.Story, "Common");
    param.FolderVersion = version.value_or(manifest.CommonFolderVersion + 1);
    _log->Tell(QString("%1, версия %2").arg(NameOf(param)).arg(param.FolderVersion));
    StoryJob job(_settings->OutputFolder, param, BundleHierarchy::Common);
    if (param.IsRussian())
        co_await _commonFiles->DownloadCommonFiles(story.Story, story.Chapters, job, token);
    else
        co_await _localizedFiles->DownloadLocalizedCommonFiles(story.Story, job, token);
    co_await Finish(job, manifest, std::nullopt, token);
    co_return param.FolderVersion;
}

// Players get such a bundle as a whole: what this job didn't write is taken over from the one before.
Task<> StoryBuilder::WriteTexts(StoryJob& job, const std::vector<AssetBundlesData>& before, std::stop_token token) const
{
    for (auto& [folder, files] : job.Texts) {
        const auto known = std::ranges::find(before, folder->Record.BundleName, &AssetBundlesData::BundleName);
        if (known != before.end()) {
            const auto local = JobFolders::FolderOf(_settings->OutputFolder, *known);
            if (QDir(local).exists()) {
                for (const auto& name : QDir(local).entryList(QDir::Files))
                    files.try_emplace(name, ReadFile(local + '/' + name));
            } else {
                const auto bundle = co_await _published->Open(*known, token);
                for (const auto& name : bundle->GetAllAssetNames())
                    files.try_emplace(name.section('/', -1), bundle->Read(name));
            }
        }
        const auto path = job.Folders.PathOf(*folder);
        QDir().mkpath(path);
        for (const auto& [name, content] : files)
            WriteFile(path + '/' + name, content);
    }
}

Task<> StoryBuilder::Finish(StoryJob& job, StoryBundlesManifest manifest, std::optional<ChapterBundlesData> chapter,
    std::stop_token token) const
{
    const auto& param = job.Param;
    const auto* known = chapter ? FindChapter(manifest, chapter->ChapterId) : nullptr;
    const auto before =
        chapter ? (known ? known->AssetBundles : std::vector<AssetBundlesData>()) : manifest.CommonBundles;
    co_await WriteTexts(job, before, token);
    auto missing = job.Missing + co_await _checker->FindMissingFiles(job, before, _settings->OutputFolder, token);
    if (chapter && param.IsRussian())
        missing += WorkChecker::FindMissingTexts(job.Texts.begin()->second);
    if (!missing.isEmpty()) {
        for (const auto& line : missing)
            _log->Fail("Не хватает: " + line);
        throw std::runtime_error(
            (NameOf(param) + ": не собрано, не хватает " + QString::number(missing.size()) + ". Всё осталось как было")
                .toStdString());
    }

    auto records = job.Folders.Keep();
    records.insert(records.end(), job.Ready.begin(), job.Ready.end());
    if (chapter)
        chapter->AssetBundles = records;
    ManifestManager::UpdateStoryBundlesManifest(manifest, chapter ? std::vector<AssetBundlesData>() : records, chapter);
    ManifestManager::UpdateFolderVersions(manifest);
    const auto path = _settings->OutputFolder + '/' + param.StoryAbb + "/StoryBundlesManifest.json";
    WriteFile(path, Json::Write(manifest));
    _log->Close(QString("%1: собрано, бандлов %2. Всё на месте.").arg(NameOf(param)).arg(records.size()));
}

bool StoryBuilder::IsMade(const StoryModel& story) const
{
    return QFile::exists(ListPath(story));
}

Task<> StoryBuilder::Publish(Shared<StoryModel> story, std::stop_token token)
{
    const auto manifest = Json::Read<StoryBundlesManifest>(ReadFile(ListPath(*story)));
    if (!manifest)
        throw std::runtime_error("There is nothing to publish.");
    const auto url = _settings->GetStoryParam(story->id) + "/StoryBundlesManifest.json";
    co_await _publisher->Publish(*manifest, {story->name, story->id, url}, token);
    _log->Close("Опубликовано: " + story->name);
}

Task<> StoryBuilder::Build(StoryData story, std::stop_token token)
{
    for (const auto& locale : LocaleCodes(*_localizationManager)) {
        const DownloadParam param{.Locale = locale};
        co_await DownloadCommonFiles(story, param, {}, token);
        for (const auto& chapter : story.Chapters)
            co_await DownloadChapterFiles(story.Story, chapter, param, {}, token);
    }
    co_await Publish(story.Story, token);
}

} // namespace Code
