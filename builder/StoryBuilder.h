#pragma once

#include "builder/common/DownloadParam.h"
#include "builder/common/TakeLock.h"
#include "builder/story/StoryJob.h"
#include "platform/Event.h"
#include "platform/Task.h"
#include "story/model/ChapterModel.h"
#include "story/model/StoryModel.h"

namespace Code {

class Attempts;
class BundlesPublisher;
class IChaptersDtoService;
class IChaptersModelService;
class IConnect;
class IStoriesDtoService;
class IStoriesModelService;
class JobLog;
class MenuAssetsDownloader;
class OwnBundles;
class PublishedBundles;
class SilenceWatch;
class StoryChapterFilesDownloaderService;
class StoryCommonFilesDownloaderService;
class StoryLocalizedCommonFilesDownloaderService;
class TablesReview;
class TitlePictures;
class WorkChecker;
class Workplace;
struct AppSettingsConfig;
struct BuilderSettings;

struct StoryData
{
    Shared<StoryModel> Story{};
    Code::Chapters Chapters{};
};

// The jobs that turn a story into bundles, one at a time. Each writes its folders and the story's own list; only
// Publish changes what players have. A job that fails leaves everything as it was.
class StoryBuilder
{
public:
    // The version that a job has taken, before it begins.
    Event<const DownloadParam&> Started;

    void Construct(const BuilderSettings& settings, IConnect& connect, const AppSettingsConfig& appSettings,
        const Workplace& workplace, IStoriesDtoService& storyRecords, IStoriesModelService& stories,
        IChaptersModelService& chapters, IChaptersDtoService& chapterRecords,
        StoryChapterFilesDownloaderService& chapterFiles, StoryCommonFilesDownloaderService& commonFiles,
        StoryLocalizedCommonFilesDownloaderService& localizedFiles, PublishedBundles& published,
        BundlesPublisher& publisher, WorkChecker& checker, TablesReview& tables, SilenceWatch& silence, JobLog& log,
        MenuAssetsDownloader& cards, TitlePictures& titles);

    Task<std::vector<StoryData>> Load(bool showHiddenStories, bool showHiddenChapters, std::stop_token token);
    // One of them, as it is by now.
    Task<StoryData> LoadAgain(int storyId, bool showHiddenChapters, std::stop_token token);

    // Without a version the next one. Gives the one that it took.
    using Version = std::optional<uint32_t>;
    Task<uint32_t> DownloadChapterFiles(Shared<StoryModel> story, Shared<ChapterModel> chapter, DownloadParam param,
        Version version, std::stop_token token);
    // In Russian all that its chapters share, else the names of it.
    Task<uint32_t> DownloadCommonFiles(StoryData story, DownloadParam param, Version version, std::stop_token token);
    // Among what the chapters share. Of one that has only just come out it may be missing, and so may their list.
    Task<bool> HaveTitlePictures(Shared<StoryModel> story, Chapters chapters, std::stop_token token) const;
    bool IsMade(const StoryModel& story) const;
    Task<> Publish(Shared<StoryModel> story, std::stop_token token);
    // A published story without a card in the menu is found by nobody; with an old one its new names aren't. `help`
    // makes the card.
    Task<> TellOldCard(Shared<StoryModel> story, QString help, std::stop_token token) const;

    // All of that, in every language that there is. A chapter comes with each translation that players have, or stays
    // as it was. Hidden chapters may be unfinished: then they are no failure, unless they are needed.
    Task<> Build(StoryData story, std::stop_token token, bool isHiddenNeeded = true);

private:
    Task<Stories> LoadStories(std::stop_token token) const; // hidden ones, too
    Task<Chapters> LoadChapters(int storyId, bool showHidden, std::stop_token token) const;
    Task<> Connect(std::stop_token token) const;
    // Those of the story's chapters and seasons. Nothing is made from them.
    QStringList TellBrokenLists(int storyId) const;
    // With what was made here and isn't published yet.
    Task<StoryBundlesManifest> GetManifest(Shared<StoryModel> story, std::stop_token token) const;
    StoryBundlesManifest WithoutStrays(StoryBundlesManifest manifest) const;
    // Lists from before also have what others had published. Of those counts what lies in the story's own folder and is
    // there; a film that the studio names may lie on the content network alone.
    OwnBundles ReadOwn(const QString& storyAbb) const;
    DownloadParam Begin(
        DownloadParam param, const StoryBundlesManifest& manifest, const QString& suffix, Version version) const;
    Task<> BuildChapter(
        Shared<StoryModel> story, Shared<ChapterModel> chapter, Attempts& attempts, std::stop_token token);
    Task<bool> IsRead(Shared<StoryModel> story, int chapterId, QString locale, std::stop_token token) const;
    Task<> TakeBack(Shared<StoryModel> story, int chapterId, StoryBundlesManifest before, std::stop_token token) const;
    // Checks the work, and writes it into the story's list.
    Task<> Finish(StoryJob& job, StoryBundlesManifest manifest, std::optional<ChapterBundlesData> chapter,
        std::stop_token token) const;
    Task<> WriteTexts(
        StoryJob& job, const std::vector<AssetBundlesData>& before, OwnBundles own, std::stop_token token) const;
    void TellAwaited(const Chapters& chapters, const StoryBundlesManifest& published) const;
    void TellHidden(const StoryModel& story, const Chapters& chapters) const;
    QString ListPath(const QString& storyAbb) const;
    // Throws while another story has it, too, or its folder.
    Task<> RequireOwnId(Shared<StoryModel> story, std::stop_token token) const;
    // Two copies of the tool don't make the same at once.
    std::unique_ptr<QFile> Reserve(const StoryModel& story, const QString& suffix) const;

    const BuilderSettings* _settings = nullptr;
    const Workplace* _workplace = nullptr;
    IConnect* _connect = nullptr;
    MenuAssetsDownloader* _cards = nullptr;
    TitlePictures* _titles = nullptr;
    const AppSettingsConfig* _appSettings = nullptr;
    IStoriesDtoService* _storyRecords = nullptr;
    IChaptersDtoService* _chapterRecords = nullptr;
    IStoriesModelService* _stories = nullptr;
    IChaptersModelService* _chapters = nullptr;
    StoryChapterFilesDownloaderService* _chapterFiles = nullptr;
    StoryCommonFilesDownloaderService* _commonFiles = nullptr;
    StoryLocalizedCommonFilesDownloaderService* _localizedFiles = nullptr;
    PublishedBundles* _published = nullptr;
    BundlesPublisher* _publisher = nullptr;
    WorkChecker* _checker = nullptr;
    TablesReview* _tables = nullptr;
    SilenceWatch* _silence = nullptr;
    JobLog* _log = nullptr;
    std::set<QString> _brokenLists; // as the stories were loaded
};

} // namespace Code
