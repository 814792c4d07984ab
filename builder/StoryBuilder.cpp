/*
 * Runs the jobs that build a story's chapters and common files, and publishes the outcome. A job
 * takes its lock, draws a number from the build order, reads the story's lists, picks a folder and
 * version, and then lets the downloading services fill a StoryJob that JobCompletion finishes.
 * Build strings these jobs together for a whole story: first the common files, then the chapters,
 * in Russian before the translations, and publishing last. The jobs share `_failed`, where Note
 * keeps those whose last run failed, and Publish hands them on.
 */
#include "builder/StoryBuilder.h"

#include "builder/BuilderSettings.h"
#include "builder/JobLog.h"
#include "builder/checks/TablesReview.h"
#include "builder/common/Attempts.h"
#include "builder/common/Explain.h"
#include "builder/common/Workplace.h"
#include "builder/manifests/BuildOrder.h"
#include "builder/manifests/ManifestManager.h"
#include "builder/manifests/StoryLists.h"
#include "builder/story/JobCompletion.h"
#include "builder/story/JobName.h"
#include "builder/story/StoryChapterFilesDownloaderService.h"
#include "builder/story/StoryCommonFilesDownloaderService.h"
#include "builder/story/StoryLocalizedCommonFilesDownloaderService.h"
#include "builder/story/StoryPublication.h"
#include "builder/story/TitlePictures.h"

namespace Code {

namespace {

// The number in the name of the chapter's folder. That is its own, unless another one has it; and there it stays
// whatever number the chapter gets, so that readers keep its bundles.
int FolderNumber(const StoryBundlesManifest& manifest, const ChapterModel& chapter, const QString& storyAbb)
{
    // With the abbreviation "ABC", the place "ABC/ABC_7" yields number 7. Bundles that lie in
    // another story's folder don't begin like this and take no number here.
    const auto start = storyAbb + '/' + storyAbb + '_';
    std::map<int, int> chapters; // by number
    for (const auto& one : manifest.ChapterBundles)
        if (const auto place = ManifestManager::PlaceOf(one.AssetBundles); place.startsWith(start))
            chapters.emplace(place.mid(start.size()).toInt(), one.ChapterId);
    // The map goes from number to chapter, so the chapter's id is looked for among the values.
    const auto known = std::ranges::find(chapters, chapter.id, &std::pair<const int, int>::second);
    if (known != chapters.end())
        return known->first;
    // A new chapter with order 3 gets folder 5 if other chapters already lie in 3 and 4.
    auto number = chapter.order;
    while (chapters.contains(number))
        ++number;
    return number;
}

} // namespace

void StoryBuilder::Construct(const BuilderSettings& settings, const Workplace& workplace, ServedStories& stories,
    const StoryLists& lists, StoryChapterFilesDownloaderService& chapterFiles,
    StoryCommonFilesDownloaderService& commonFiles, StoryLocalizedCommonFilesDownloaderService& localizedFiles,
    const TitlePictures& titles, const BuildOrder& order, TablesReview& tables, const JobCompletion& completion,
    const StoryPublication& publication, JobLog& log)
{
    _settings = &settings;
    _workplace = &workplace;
    _stories = &stories;
    _lists = &lists;
    _chapterFiles = &chapterFiles;
    _commonFiles = &commonFiles;
    _localizedFiles = &localizedFiles;
    _titles = &titles;
    _order = &order;
    _tables = &tables;
    _completion = &completion;
    _publication = &publication;
    _log = &log;
}

Task<std::vector<StoryData>> StoryBuilder::Load(bool showHiddenStories, bool showHiddenChapters, std::stop_token token)
{
    return _stories->Load(showHiddenStories, showHiddenChapters, std::move(token));
}

Task<StoryData> StoryBuilder::LoadAgain(int storyId, bool showHiddenChapters, std::stop_token token)
{
    return _stories->LoadAgain(storyId, showHiddenChapters, std::move(token));
}

std::unique_ptr<QFile> StoryBuilder::Reserve(const StoryModel& story, const QString& part) const
{
    // Part "7" of story "ABC" is locked as "ABC/ABC_7" in the output folder. The caller has to
    // keep the returned file for as long as it works on that part.
    const auto storyAbb = _settings->GetStoryParam(story.id);
    return TakeLock(_workplace->OutputFolder() + '/' + storyAbb + '/' + storyAbb + '_' + part,
        "Историю " + Quoted(story.name) + " сейчас собирает другая копия сборщика");
}

DownloadParam StoryBuilder::Begin(
    DownloadParam param, const StoryBundlesManifest& manifest, const QString& suffix, Version version) const
{
    param.StoryId = manifest.StoryId;
    param.StoryAbb = _settings->GetStoryParam(manifest.StoryId);
    param.BundlesFolder = param.StoryAbb + '_' + suffix;
    const auto place = param.StoryAbb + '/' + param.BundlesFolder;
    // A given version is taken as it is, which lets a translation share the number of its Russian
    // build. Otherwise the next one is worked out from the workplace and the newest version that
    // the manifest knows for this place.
    param.FolderVersion =
        version ? *version : _workplace->NextVersion(place, ManifestManager::NewestVersion(manifest, place));
    _log->Tell(QString("%1, версия %2").arg(NameOf(param)).arg(param.FolderVersion));
    // Sent only now, when folder and version are filled in, because listeners get the finished
    // parameters.
    Started(param);
    return param;
}

// Awaits a job and keeps `_failed` up to date with how it ended. Result and exception both pass
// through unchanged, so callers see the job as if they had awaited it themselves.
Task<uint32_t> StoryBuilder::Note(Job job, Task<uint32_t> making)
{
    try {
        const auto version = co_await making;
        // One success wipes out the earlier failure of the same job, and Publish no longer hears
        // of it. A cancelled job leaves the entry as it was.
        _failed.erase(job);
        co_return version;
    } catch (const Cancelled&) { // whether it would have failed, nobody knows
        throw;
    } catch (const std::exception&) {
        _failed[job] = _order->Last();
        throw;
    }
}

Task<uint32_t> StoryBuilder::DownloadChapterFiles(
    Shared<StoryModel> story, Shared<ChapterModel> chapter, DownloadParam param, Version version, std::stop_token token)
{
    // The content deployment is part of the key, so a failure with one deployment's content isn't
    // held against the same chapter from another.
    return Note({_workplace->Content(), story->id, chapter->id, param.Locale},
        MakeChapter(story, chapter, param, version, std::move(token)));
}

Task<uint32_t> StoryBuilder::DownloadCommonFiles(
    StoryData data, DownloadParam param, Version version, std::stop_token token)
{
    return Note({_workplace->Content(), data.Story->id, StoryLists::OfAllChapters, param.Locale},
        MakeCommon(data, param, version, std::move(token)));
}

Task<uint32_t> StoryBuilder::MakeChapter(
    Shared<StoryModel> story, Shared<ChapterModel> chapter, DownloadParam param, Version version, std::stop_token token)
{
    // Two locks are needed. The folder's number is known only after the lists are read, so the
    // chapter is first locked by its id, as "id12". The second lock, by number, stops another copy
    // from filling the same folder for a different chapter.
    const auto lock = Reserve(*story, "id" + QString::number(chapter->id));
    // Drawn before the lists, tables and slides are read, so that the job's number is no later
    // than anything it contains.
    const auto begun = co_await _order->NextAfterPublished(_lists->PathOf(story->id), token);
    co_await _stories->RequireOwnId(story, token);
    co_await _stories->RequireOwnId(story->id, chapter->id, token);
    const auto manifest = co_await _lists->ReadAll(story, token);
    const auto number = QString::number(FolderNumber(manifest, *chapter, _settings->GetStoryParam(story->id)));
    const auto folderLock = Reserve(*story, number);
    param.ChapterOrder = chapter->order;
    param = Begin(param, manifest, number, version);
    StoryJob job(_workplace->OutputFolder(), param, BundleHierarchy::Chapter);
    job.Begun = begun;
    // One whose bundles lie elsewhere is made anew as a whole.
    const auto* known = FindChapter(manifest, chapter->id);
    // For a new chapter `known` is null, and `Before` stays unset just as for one that has moved.
    if (known && ManifestManager::PlaceOf(known->AssetBundles) == param.StoryAbb + '/' + param.BundlesFolder)
        job.Before = known->AssetBundles;
    job.Broken = _tables->ReadOn();
    job.Tables = _tables->Note();
    // Russian is the source language, so only other languages have a former translation to look
    // up.
    if (!param.IsRussian())
        job.Former = co_await _lists->ReadTranslation(manifest, chapter->id, param.Locale, token);
    const auto data = co_await _chapterFiles->DownloadChapterFiles(story, chapter, job, token);
    // There are three ways out. A translated chapter is finished; one whose translation has
    // vanished, though an earlier one exists, is an error; one that never had a translation is
    // merely mentioned in the log.
    if (!job.IsUntranslated)
        co_await _completion->Finish(job, manifest, data, token);
    else if (!job.Former.IsEmpty())
        throw std::runtime_error(QString("В таблице Slides/%1 (%2) больше нет перевода, и у читателей остаётся "
                                         "прежний. Верните её")
                .arg(chapter->id)
                .arg(param.Locale)
                .toStdString());
    else
        _log->Tell(NameOf(param) + ": перевода ещё нет");
    // The version is returned even if there was no translation yet. For Note that counts as a
    // success, so an untranslated chapter doesn't hold up the others.
    co_return param.FolderVersion;
}

// Needs a single lock, since the folder's suffix is "Common" for every language and known from the
// start. Only the story is taken from `data`; its chapters are loaded below.
Task<uint32_t> StoryBuilder::MakeCommon(StoryData data, DownloadParam param, Version version, std::stop_token token)
{
    const auto story = data.Story;
    const auto lock = Reserve(*story, "Common");
    const auto begun = co_await _order->NextAfterPublished(_lists->PathOf(story->id), token);
    co_await _stories->RequireOwnId(story, token);
    const auto manifest = co_await _lists->ReadAll(story, token);
    param = Begin(param, manifest, "Common", version);
    StoryJob job(_workplace->OutputFolder(), param, BundleHierarchy::Common);
    job.Begun = begun;
    job.Before = manifest.CommonBundles;
    job.Broken = _tables->ReadOn();
    job.Tables = _tables->Note();
    // All chapters are loaded anew, because `data` may have been loaded without the hidden ones.
    const auto chapters = co_await _stories->LoadAllChapters(story->id, token);
    if (param.IsRussian()) {
        co_await _commonFiles->DownloadCommonFiles(story, chapters, job, token);
        co_await _titles->KeepThoseOfHidden(chapters, manifest.CommonBundles, _lists->ReadOwn(story->id), job, token);
    } else {
        // Read before the localized files are made, so that the job has the former texts at hand.
        job.Former = co_await _lists->ReadTranslation(manifest, StoryLists::OfAllChapters, param.Locale, token);
        co_await _localizedFiles->DownloadLocalizedCommonFiles(story, chapters, job, token);
    }
    // There is no chapter data to pass on for common files.
    co_await _completion->Finish(job, manifest, std::nullopt, token);
    co_return param.FolderVersion;
}

Task<bool> StoryBuilder::HaveTitlePictures(Shared<StoryModel> story, Chapters chapters, std::stop_token token) const
{
    const auto manifest = co_await _lists->ReadAll(story, token);
    co_return co_await _titles->HaveAll(chapters, manifest.CommonBundles, _lists->ReadOwn(story->id), token);
}

bool StoryBuilder::IsMade(const StoryModel& story) const
{
    return _lists->IsMade(story.id);
}

Task<> StoryBuilder::Publish(Shared<StoryModel> story, std::stop_token token)
{
    // Picks the failures of this story that belong to the present content deployment. They go
    // along so that publishing knows which parts failed and which number was drawn last at that
    // time.
    std::vector<FailedBuild> failed;
    for (const auto& [job, when] : _failed)
        if (const auto& [content, id, chapter, locale] = job; content == _workplace->Content() && id == story->id)
            failed.push_back({chapter, locale, when});
    return _publication->Publish(std::move(story), std::move(failed), std::move(token));
}

void StoryBuilder::TellMissingCard(const StoryModel& story, const QString& help) const
{
    _publication->TellMissingCard(story, help);
}

// Builds a chapter and then its translations, all from the same slides. If a translation that players have fails, the
// whole chapter stays as it was: the old translation wouldn't fit the new slides.
Task<> StoryBuilder::BuildChapter(
    Shared<StoryModel> story, Shared<ChapterModel> chapter, Attempts& attempts, std::stop_token token)
{
    // Taken before the first job changes the story's list, as this is the state that TakeBack
    // returns to.
    const auto before = _lists->ReadOwn(story->id).List();
    const auto attempt = [&](const QString& locale, Version version) {
        return attempts.Try(QString("серия %1, %2").arg(chapter->order).arg(locale),
            DownloadChapterFiles(story, chapter, {.Locale = locale}, version, token));
    };
    // Russian gets no version and takes a free one. If that is 7, each translation is built as 7,
    // too. If Russian fails, the loop has no languages to go through.
    const auto version = co_await attempt("ru", {});
    for (const auto& locale : version ? _settings->Translations : std::vector<QString>())
        if (!co_await attempt(locale, version) && co_await _lists->IsRead(story->id, chapter->id, locale, token)) {
            co_await _lists->TakeBack(story->id, chapter->id, before, token);
            co_return _log->Fail(
                QString("Серия %1 остаётся как была: её перевод (%2) не собран").arg(chapter->order).arg(locale));
        }
}

Task<> StoryBuilder::Build(StoryData story, std::stop_token token, bool isHiddenNeeded)
{
    co_await _stories->RequireOwnId(story.Story, token);
    // Lists that couldn't be read are a better explanation for a story without chapters than the
    // plain sentence below, so they are told first. If there are some chapters, the build goes on.
    if (const auto broken = _stories->TellBrokenLists(story.Story->id); story.Chapters.empty() && !broken.isEmpty())
        throw std::runtime_error(broken.join('\n').toStdString());
    if (const auto none = QString("У истории %1 ещё нет серий. Их список: Chapters/%2")
            .arg(Quoted(story.Story->name), QString::number(story.Story->id));
        story.Chapters.empty())
    {
        // Only a story announced as coming soon may lack chapters. It ends here quietly, with
        // nothing built or published.
        if (story.Story->status != StoryStatusEnum::Soon)
            throw std::runtime_error(none.toStdString());
        co_return _log->Tell(none);
    }
    _log->Tell("История " + Quoted(story.Story->name));
    // Failures of hidden chapters are gathered in `unfinished`, which is never asked to Finish, so
    // they don't decide how the build ends.
    Attempts attempts(*_log), unfinished(*_log);
    // Hidden chapters that are built now need their title pictures, too: they may come out without another build.
    const bool areHiddenMade =
        std::ranges::any_of(story.Chapters, [](const auto& chapter) { return !chapter->isEnabled; });
    const auto buildCommon = [&](const QString& locale, Version version) {
        return attempts.Try("общее, " + locale,
            DownloadCommonFiles(story, {.IncludeHiddenChapters = areHiddenMade, .Locale = locale}, version, token));
    };
    // Works as in BuildChapter, except that a failed translation only ends the loop: the chapters
    // and the publication still follow.
    const auto before = _lists->ReadOwn(story.Story->id).List();
    const auto version = co_await buildCommon("ru", {});
    for (const auto& locale : version ? _settings->Translations : std::vector<QString>())
        if (!co_await buildCommon(locale, version) &&
            co_await _lists->IsRead(story.Story->id, StoryLists::OfAllChapters, locale, token))
        {
            co_await _lists->TakeBack(story.Story->id, StoryLists::OfAllChapters, before, token);
            _log->Fail(QString("Общее остаётся как было: его перевод (%1) не собран").arg(locale));
            break;
        }
    for (const auto& chapter : story.Chapters)
        co_await BuildChapter(
            story.Story, chapter, isHiddenNeeded || chapter->isEnabled ? attempts : unfinished, token);
    // Tried even if some jobs failed, since Publish passes these on. Finish comes last, so that it
    // covers the publication, too.
    co_await attempts.Try("публикация", Publish(story.Story, token));
    attempts.Finish();
}

} // namespace Code
