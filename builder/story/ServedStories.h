#pragma once

#include "platform/Task.h"
#include "story/model/ChapterModel.h"
#include "story/model/StoryModel.h"

#include <QStringList>

#include <set>

namespace Code {

class IChaptersDtoService;
class IChaptersModelService;
class IConnect;
class IStoriesDtoService;
class IStoriesModelService;
class JobLog;
class SilenceWatch;
class TablesReview;
struct AppSettingsConfig;
struct BuilderSettings;

struct StoryData
{
    Shared<StoryModel> Story{};
    Code::Chapters Chapters{};
};

// The stories and their chapters as the content server has them by now, and which of their lists have mistakes.
class ServedStories
{
public:
    static constexpr auto HowStoriesComeOut = "Чтобы история вышла, поставьте ей в Stories \"enabled\": true";

    void Construct(const BuilderSettings& settings, IConnect& connect, const AppSettingsConfig& appSettings,
        IStoriesDtoService& storyRecords, IStoriesModelService& stories, IChaptersModelService& chapters,
        IChaptersDtoService& chapterRecords, TablesReview& tables, SilenceWatch& silence, JobLog& log);

    Task<std::vector<StoryData>> Load(bool showHiddenStories, bool showHiddenChapters, std::stop_token token);
    Task<StoryData> LoadAgain(int storyId, bool showHiddenChapters, std::stop_token token);
    // Hidden ones, too. Throws when they can't be had.
    Task<Chapters> LoadAllChapters(int storyId, std::stop_token token) const;

    // Throws while another story has the same id or the same folder.
    Task<> RequireOwnId(Shared<StoryModel> story, std::stop_token token) const;
    // The same of a chapter.
    Task<> RequireOwnId(int storyId, int chapterId, std::stop_token token) const;

    // Names the lists of the story's chapters or seasons that have mistakes: nothing is built from such.
    QStringList TellBrokenLists(int storyId) const;
    bool IsBrokenList(const QString& table) const { return _brokenLists.contains(table); }

private:
    Task<> Connect(std::stop_token token) const;
    Task<Stories> LoadStories(std::stop_token token) const; // hidden ones, too
    Task<Chapters> LoadChapters(int storyId, bool showHidden, std::stop_token token) const;

    const BuilderSettings* _settings = nullptr;
    IConnect* _connect = nullptr;
    const AppSettingsConfig* _appSettings = nullptr;
    IStoriesDtoService* _storyRecords = nullptr;
    IStoriesModelService* _stories = nullptr;
    IChaptersModelService* _chapters = nullptr;
    IChaptersDtoService* _chapterRecords = nullptr;
    TablesReview* _tables = nullptr;
    SilenceWatch* _silence = nullptr;
    JobLog* _log = nullptr;
    std::set<QString> _brokenLists; // as the stories were loaded
    QStringList _hidden;            // and those that were left out
};

} // namespace Code
