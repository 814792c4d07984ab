/*
 * Loads stories and their chapters from the content server and remembers which tables had
 * mistakes. Load connects, reads all stories and replaces the whole memory of broken tables;
 * LoadAgain refreshes a single story and only its share of that memory, and throws if its tables
 * are broken. A table with mistakes shows as an empty chapter list, so TellBrokenLists is what
 * tells it from a story without chapters. The RequireOwnId checks throw when an id or abbreviation
 * is used twice.
 */
#include "builder/story/ServedStories.h"

#include "builder/BuilderSettings.h"
#include "builder/JobLog.h"
#include "builder/checks/TablesReview.h"
#include "builder/checks/TakenIds.h"
#include "builder/common/Explain.h"
#include "builder/common/Required.h"
#include "builder/common/SilenceWatch.h"
#include "core/AppSettingsConfig.h"
#include "server/IConnect.h"
#include "story/model/ContentRequests.h"
#include "story/model/IChaptersServices.h"
#include "story/model/IStoriesServices.h"

namespace Code {

namespace {

bool IsOfStory(const QString& table, int storyId)
{
    // All that follows the first slash must be the id: "Chapters/12" belongs to story 12, while a
    // name without a slash belongs to none.
    return table.section('/', 1) == QString::number(storyId);
}

} // namespace

void ServedStories::Construct(const BuilderSettings& settings, IConnect& connect, const AppSettingsConfig& appSettings,
    IStoriesDtoService& storyRecords, IStoriesModelService& stories, IChaptersModelService& chapters,
    IChaptersDtoService& chapterRecords, TablesReview& tables, SilenceWatch& silence, JobLog& log)
{
    // Just addresses are kept, so all these objects must outlive this one.
    _settings = &settings;
    _connect = &connect;
    _appSettings = &appSettings;
    _storyRecords = &storyRecords;
    _stories = &stories;
    _chapters = &chapters;
    _chapterRecords = &chapterRecords;
    _tables = &tables;
    _silence = &silence;
    _log = &log;
}

Task<> ServedStories::Connect(std::stop_token token) const
{
    // Held by name until the connection stands. Without a variable the result would be destroyed
    // at once, before the waiting begins.
    const auto awaited = _silence->Await("первый ответ");
    co_await Within(_connect->Initialize(_appSettings->UrlType), token);
}

Task<std::vector<StoryData>> ServedStories::Load(bool showHiddenStories, bool showHiddenChapters, std::stop_token token)
{
    for (const auto& remark : _settings->Remarks)
        _log->Remark(remark);
    co_await Connect(token);
    auto models = co_await LoadStories(token);
    QStringList hidden;
    std::erase_if(models, [&](const auto& story) {
        const bool isLeftOut = !story->isEnabled && !showHiddenStories;
        if (isLeftOut)
            hidden += QString("%1, id %2").arg(Quoted(story->name), QString::number(story->id));
        return isLeftOut;
    });
    // The hidden stories are told only when they differ from those of the last load, so loading
    // again doesn't repeat the line. The new list is remembered even if it is empty.
    if (hidden != std::exchange(_hidden, hidden) && !hidden.isEmpty())
        _log->Tell("Скрыты и пропущены истории: " + hidden.join("; ") + ". " + QString(HowStoriesComeOut));
    // This has to come before the chapters are loaded, and its result is read only after the last
    // of them.
    const auto broken = _tables->ReadOn(); // a mistake in one story keeps nobody from the others
    std::vector<StoryData> stories;
    for (const auto& story : models)
        stories.push_back({story, co_await LoadChapters(story->id, showHiddenChapters, token)});
    _brokenLists = *broken;
    co_return stories;
}

Task<StoryData> ServedStories::LoadAgain(int storyId, bool showHiddenChapters, std::stop_token token)
{
    // Hidden stories are among these too, so one that is merely hidden isn't reported as gone.
    // Unlike Load, this doesn't connect first.
    const auto stories = co_await LoadStories(token);
    const auto story = std::ranges::find(stories, storyId, &StoryModel::id);
    if (story == stories.end())
        throw std::runtime_error("Этой истории на сервере больше нет");
    const auto broken = _tables->ReadOn();
    const auto chapters = co_await LoadChapters(storyId, showHiddenChapters, token);
    // What was known of this story's tables is dropped before the new findings go in, so a
    // corrected table no longer counts as broken. Other stories keep their entries.
    std::erase_if(_brokenLists, [&](const QString& table) { return IsOfStory(table, storyId); });
    _brokenLists.insert(broken->begin(), broken->end());
    if (const auto told = TellBrokenLists(storyId); !told.isEmpty())
        throw std::runtime_error(told.join('\n').toStdString());
    co_return {*story, chapters};
}

Task<Stories> ServedStories::LoadStories(std::stop_token token) const
{
    // Hidden stories are always asked for; whether they are shown is for the caller to decide.
    const StoriesModelsServiceArgs args{.Locale = "ru", .NeedToLoadHiddenStories = true, .NeedToLoadImages = false};
    const auto result = co_await _stories->GetStoriesModels(args, nullptr, {}, token);
    // Checked before the result, or else a stopped job would be told as a server that doesn't
    // answer.
    ThrowIfStopped(token);
    if (!result)
        throw std::runtime_error("Сервер не отвечает: истории не загружены");
    co_return result->StoryModels;
}

// None where their table is empty or has mistakes.
Task<Chapters> ServedStories::LoadChapters(int storyId, bool showHidden, std::stop_token token) const
{
    Chapters chapters;
    try {
        if (const auto all = co_await _chapters->GetChaptersModels(storyId, "ru", ContentDelivery::Server, token))
            chapters = *all;
    } catch (const ContentError& error) {
        // Only content that doesn't fit its model passes as no chapters. Other errors go on to the
        // caller, for an empty list would hide them.
        if (error.Why != ContentError::Reason::Misfit)
            throw;
    }
    std::erase_if(chapters, [&](const auto& chapter) { return !showHidden && !chapter->isEnabled; });
    co_return chapters;
}

QStringList ServedStories::TellBrokenLists(int storyId) const
{
    QStringList told;
    // Answers from what the last load found and reads nothing itself.
    for (const auto& table : _brokenLists)
        if (IsOfStory(table, storyId))
            told += "В таблице " + table + " ошибки, они названы выше";
    return told;
}

Task<> ServedStories::RequireOwnId(Shared<StoryModel> story, std::stop_token token) const
{
    const auto stories = co_await IfThere(_storyRecords->GetStoriesDto({}, "ru", token));
    ThrowIfStopped(token);
    // Without the list there is nothing to compare with, and the check passes.
    if (!stories)
        co_return;
    if (const auto taken = TellTakenId(*stories, story->id); !taken.isEmpty())
        throw std::runtime_error(taken.toStdString());
    const auto storyAbb = _settings->GetStoryParam(story->id);
    // Case is ignored, so "Abc" and "abc" count as the same. The story itself is skipped by its
    // id, or it would always clash with itself.
    for (const auto& other : *stories)
        if (other.id != story->id && _settings->GetStoryParam(other.id).compare(storyAbb, Qt::CaseInsensitive) == 0)
            throw std::runtime_error(QString("Abbreviations: «%1» стоит сразу у историй %2 и %3, и одна стёрла бы "
                                             "другую. Дайте им разные, до этого они не публикуются")
                    .arg(storyAbb)
                    .arg(story->id)
                    .arg(other.id)
                    .toStdString());
}

Task<> ServedStories::RequireOwnId(int storyId, int chapterId, std::stop_token token) const
{
    const auto chapters = co_await IfThere(_chapterRecords->GetChaptersDto(storyId, "ru", token));
    ThrowIfStopped(token);
    // Ids are compared within this one story's chapters. If they can't be had, the check passes as
    // well.
    if (const auto taken = chapters ? TellTakenId(*chapters, chapterId) : QString(); !taken.isEmpty())
        throw std::runtime_error(taken.toStdString());
}

Task<Chapters> ServedStories::LoadAllChapters(int storyId, std::stop_token token) const
{
    // Unlike LoadChapters, this keeps hidden chapters and lets content errors through, so a table
    // with mistakes can't be taken for a story without chapters.
    co_return Required(co_await _chapters->GetChaptersModels(storyId, "ru", ContentDelivery::Server, token), "серии");
}

} // namespace Code
