#pragma once

#include "builder/common/DownloadParam.h"
#include "builder/common/TakeLock.h"
#include "builder/story/ServedStories.h"
#include "content/bundles/BundleManifests.h"
#include "platform/Event.h"
#include "platform/Task.h"

#include <map>
#include <set>

namespace Code {

class Attempts;
class BuildOrder;
class JobCompletion;
class JobLog;
class StoryChapterFilesDownloaderService;
class StoryCommonFilesDownloaderService;
class StoryLists;
class StoryLocalizedCommonFilesDownloaderService;
class StoryPublication;
class TablesReview;
class TitlePictures;
class Workplace;
struct BuilderSettings;

// The jobs that turn a story into bundles, one at a time. Each writes its folders and the story's own list; only
// Publish changes what players have. A job that fails leaves everything as it was.
class StoryBuilder
{
public:
    // Tells when a job begins, with the version that it makes.
    Event<const DownloadParam&> Started;

    void Construct(const BuilderSettings& settings, const Workplace& workplace, ServedStories& stories,
        const StoryLists& lists, StoryChapterFilesDownloaderService& chapterFiles,
        StoryCommonFilesDownloaderService& commonFiles, StoryLocalizedCommonFilesDownloaderService& localizedFiles,
        const TitlePictures& titles, const BuildOrder& order, TablesReview& tables, const JobCompletion& completion,
        const StoryPublication& publication, JobLog& log);

    Task<std::vector<StoryData>> Load(bool showHiddenStories, bool showHiddenChapters, std::stop_token token);
    // One story again, as the content server has it by now.
    Task<StoryData> LoadAgain(int storyId, bool showHiddenChapters, std::stop_token token);

    // Without a version, a job takes the next free one. Returns the one that it took.
    using Version = std::optional<uint32_t>;
    Task<uint32_t> DownloadChapterFiles(Shared<StoryModel> story, Shared<ChapterModel> chapter, DownloadParam param,
        Version version, std::stop_token token);
    // In Russian: everything that the story's chapters share. In other languages: its names and texts.
    Task<uint32_t> DownloadCommonFiles(StoryData story, DownloadParam param, Version version, std::stop_token token);
    // Whether all open chapters have their title pictures in the common bundles. One that has only just come out may
    // lack it.
    Task<bool> HaveTitlePictures(Shared<StoryModel> story, Chapters chapters, std::stop_token token) const;
    bool IsMade(const StoryModel& story) const;
    Task<> Publish(Shared<StoryModel> story, std::stop_token token);
    // See StoryPublication.
    void TellMissingCard(const StoryModel& story, const QString& help) const;

    // Builds and publishes the whole story in every language. If a translation that players have can't be built, its
    // chapter stays as it was. Hidden chapters may be unfinished and fail, unless `isHiddenNeeded`.
    Task<> Build(StoryData story, std::stop_token token, bool isHiddenNeeded = false);

private:
    DownloadParam Begin(
        DownloadParam param, const StoryBundlesManifest& manifest, const QString& suffix, Version version) const;
    Task<uint32_t> MakeChapter(Shared<StoryModel> story, Shared<ChapterModel> chapter, DownloadParam param,
        Version version, std::stop_token token);
    Task<uint32_t> MakeCommon(StoryData story, DownloadParam param, Version version, std::stop_token token);
    Task<> BuildChapter(
        Shared<StoryModel> story, Shared<ChapterModel> chapter, Attempts& attempts, std::stop_token token);
    // Locks the part of the story that is about to be built, before anything is read for it. Throws when another copy
    // of the tool is building it.
    std::unique_ptr<QFile> Reserve(const StoryModel& story, const QString& part) const;

    // Jobs of which the last one has failed, with the number that was drawn last then (see BuildOrder).
    using Job = std::tuple<QString, int, int, QString>; // deployment of the content, story, chapter, language
    Task<uint32_t> Note(Job job, Task<uint32_t> making);
    std::map<Job, uint32_t> _failed;

    const BuilderSettings* _settings = nullptr;
    const Workplace* _workplace = nullptr;
    ServedStories* _stories = nullptr;
    const StoryLists* _lists = nullptr;
    StoryChapterFilesDownloaderService* _chapterFiles = nullptr;
    StoryCommonFilesDownloaderService* _commonFiles = nullptr;
    StoryLocalizedCommonFilesDownloaderService* _localizedFiles = nullptr;
    const TitlePictures* _titles = nullptr;
    const BuildOrder* _order = nullptr;
    TablesReview* _tables = nullptr;
    const JobCompletion* _completion = nullptr;
    const StoryPublication* _publication = nullptr;
    JobLog* _log = nullptr;
};

} // namespace Code
