/*
 * Hands what was built of a story to the publisher, then compares what players now have with
 * today's tables, title pictures and translations, and tells the writer what is left to do.
 * Publish is the path through it: the outcome becomes a PublishedStory, the Find methods supply
 * further parts of it, and its Tell methods write to the log. TellMissingCard stands apart and
 * looks at the published menu. Construct has to come first, as the other methods follow the
 * pointers it sets.
 */
#include "builder/story/StoryPublication.h"

#include "builder/BuilderSettings.h"
#include "builder/JobLog.h"
#include "builder/catalogues/PublishedCatalogue.h"
#include "builder/checks/ChangedTables.h"
#include "builder/checks/TranslationChecks.h"
#include "builder/common/EndPublication.h"
#include "builder/common/JobFolders.h"
#include "builder/common/Workplace.h"
#include "builder/manifests/BundlesPublisher.h"
#include "builder/manifests/StoryLists.h"
#include "builder/story/JobName.h"
#include "builder/story/ServedStories.h"
#include "builder/story/TitlePictures.h"
#include "platform/Text.h"
#include "story/gameplay/StoryModelsLoader.h"

namespace Code {

namespace {

// Some tables are only read for what all chapters share, or come with each chapter, too.
bool IsCommonTable(const QString& address)
{
    const auto kind = NameTable("/Data/" + address).section('/', 0, 0);
    return !QStringList{"Chapters", "Seasons", "Bodies", "Emotions"}.contains(kind);
}

} // namespace

void StoryPublication::Construct(const BuilderSettings& settings, const Workplace& workplace,
    const ServedStories& stories, const StoryLists& lists, const ChangedTables& tables, ISlidesDtoService& slides,
    BundlesPublisher& publisher, const JobLog& log)
{
    _tables = &tables;
    _settings = &settings;
    _workplace = &workplace;
    _stories = &stories;
    _lists = &lists;
    _slides = &slides;
    _publisher = &publisher;
    _log = &log;
}

// By part: the tables that were changed after players' version was built from them, and title pictures, with the
// buttons that build them.
Task<std::map<int, Flaws>> StoryPublication::FindCorrected(PublishedStory known, std::stop_token token) const
{
    const auto dates = _lists->ReadDates(known.Now.StoryId);
    // Visits each table of each bundle, those of common bundles with a null chapter and without
    // the kinds that IsCommonTable refuses. A table read for several bundles is visited several
    // times.
    const auto forEachTable = [&](const StoryBundlesManifest& list, const auto& visit) {
        const auto read = [&](const ChapterBundlesData* chapter, const std::vector<AssetBundlesData>& bundles) {
            for (const auto& bundle : bundles) {
                const auto reading = dates.Of(bundle);
                for (const auto& [address, hash] : reading.Tables)
                    if (chapter || IsCommonTable(address))
                        visit(chapter, address, reading);
            }
        };
        read(nullptr, list.CommonBundles);
        for (const auto& chapter : list.ChapterBundles)
            read(&chapter, chapter.AssetBundles);
    };
    TableHashes before, built;
    forEachTable(known.Now,
        [&](auto, const auto& address, const Reading& reading) { before[address] = reading.Tables.at(address); });
    auto changed = co_await _tables->Find(before, token);
    // What was built from a table as it is now, and stays out, another build doesn't bring to players either.
    forEachTable(known.Made, [&](auto, const auto& address, const Reading& reading) {
        // Asks about changed tables alone, this time by the hashes in the Made list.
        if (changed.contains(address))
            built[address] = reading.Tables.at(address);
    });
    const auto old = co_await _tables->Find(built, token);
    // Say a table was published with hash A, built again with B and stays out. If it is still B,
    // the second search doesn't return it and it is dropped here; if it is C by now, or wasn't in
    // the Made list at all, it remains.
    std::erase_if(changed, [&](const QString& address) { return built.contains(address) && !old.contains(address); });

    const QString common = "Общее для истории";
    std::map<int, Flaws> corrected;
    forEachTable(known.Now, [&](const ChapterBundlesData* chapter, const QString& address, const Reading& reading) {
        if (!changed.contains(address))
            return;
        const auto name = NameTable("/Data/" + address);
        // A name ending in " (en)" gives "en": the text after " (" loses its closing bracket. A
        // name without one counts as "ru".
        const auto locale = name.contains(" (") ? name.section(" (", 1).chopped(1) : QString("ru");
        const auto button = chapter          ? QString("Собрать серию %1 (%2)").arg(chapter->ChapterOrder).arg(locale)
                            : locale == "ru" ? common
                                             : QString("Перевод общего (%1)").arg(locale);
        auto& flaws = corrected[chapter ? chapter->ChapterId : StoryLists::OfAllChapters];
        for (const auto& off : reading.Off)
            flaws.push_back({name, off});
        flaws.push_back({name, button});
    });
    for (const auto& chapter : FindOldTitles(known))
        corrected[StoryLists::OfAllChapters].push_back(
            {QString("Chapters/%1, background серии %2").arg(known.Now.StoryId).arg(chapter->order), common});
    co_return corrected;
}

std::set<int> StoryPublication::FindFailed(
    const std::vector<FailedBuild>& failed, const StoryBundlesManifest& now) const
{
    const auto dates = _lists->ReadDates(now.StoryId);
    std::set<int> parts;
    // A failure counts while the published list has no texts of that part and language, or has
    // texts whose build began no later. With a failure at 7, texts begun at 5 or 7 leave the part
    // failed, and those begun at 8 clear it.
    for (const auto& build : failed)
        if (const auto* texts = StoryLists::FindTexts(now, build.Part, build.Locale);
            !texts || dates.Of(*texts).Begun <= build.When)
            parts.insert(build.Part);
    return parts;
}

Chapters StoryPublication::FindOldTitles(const PublishedStory& known) const
{
    auto published = known.Chapters;
    // Without this, an open chapter that isn't published yet could count as old, when the table
    // names no picture for it.
    std::erase_if(published, [&](const auto& chapter) { return !FindChapter(known.Now, chapter->id); });
    for (const auto& bundle : known.Now.CommonBundles)
        if (TitlePictures::IsTable(bundle))
            return TitlePictures::FindOld(
                published, OwnBundles({}, {}).ReadOwnOrPublished(bundle, _workplace->Published()));
    return {};
}

// By language: published chapters whose translation is finished, but was never built.
Task<std::map<QString, Chapters>> StoryPublication::FindUnbuilt(PublishedStory known, std::stop_token token) const
{
    // Of one that was built it was told why it stays out, or fails.
    const auto mayBeForgotten = [&](int id, const QString& locale) {
        // A failure in one language rules out the chapter in the others as well, since Failed
        // holds ids without languages.
        return FindChapter(known.Now, id) && !known.Failed.contains(id) &&
               !StoryLists::FindTexts(known.Now, id, locale) && !StoryLists::FindTexts(known.Made, id, locale);
    };
    std::vector<std::tuple<QString, Shared<ChapterModel>, Task<bool>>> asking;
    for (const auto& locale : _settings->Translations)
        for (const auto& chapter : known.Chapters)
            if (mayBeForgotten(chapter->id, locale))
                asking.emplace_back(locale, chapter, IsTranslated(*_slides, chapter->id, locale, token));
    std::map<QString, Chapters> unbuilt;
    // Answers are awaited in the order they were asked, so the chapters of a language keep their
    // order whichever answer comes first.
    for (const auto& [locale, chapter, isTranslated] : asking)
        if (co_await isTranslated)
            unbuilt[locale].push_back(chapter);
    co_return unbuilt;
}

void StoryPublication::TellHidden(const StoryModel& story) const
{
    if (!story.isEnabled)
        _log->Tell(
            "История " + Quoted(story.name) + " скрыта, и игроки её не видят. " + ServedStories::HowStoriesComeOut);
    else if (story.status == StoryStatusEnum::Soon)
        _log->Tell("История " + Quoted(story.name) +
                   " только объявлена, и её не открыть. Чтобы она вышла, поставьте ей в Stories \"status\": 1");
}

void StoryPublication::TellMissingCard(const StoryModel& story, const QString& help) const
{
    const auto published = _workplace->Published();
    // The menu is looked at only for an open story whose list is published; for others a missing
    // card isn't told.
    const bool isRead = story.isEnabled && published.Has(_lists->PathOf(story.id));
    if (isRead && !PublishedCatalogue(published, MainMenuGroup).Has(StoryCardKind.List, QString::number(story.id)))
        _log->Fail("Игроки ещё не найдут " + Quoted(story.name) + ": её нет в меню. " + help);
}

Task<> StoryPublication::Publish(Shared<StoryModel> story, std::vector<FailedBuild> failed, std::stop_token token) const
{
    co_await _stories->RequireOwnId(story, token);
    // Stops before the publisher is asked, so nothing changes for players.
    if (!_lists->IsMade(story->id))
        throw std::runtime_error("Публиковать нечего: из этой истории ещё ничего не собрано");
    const StoryManifest entry{story->name, story->id, _lists->PathOf(story->id)};
    const auto outcome = co_await _publisher->Publish(entry, token);
    // Corrected and Unbuilt aren't known yet and get filled further down. Failed is judged by the
    // list as it is after publishing, so that a newer build by somebody else counts.
    PublishedStory known{.HasButtons = _workplace->HasWindow(),
        .IsOpen = story->isEnabled && story->status != StoryStatusEnum::Soon,
        .Chapters = outcome.Chapters,
        .Before = outcome.Before,
        .Now = outcome.Now,
        .Made = outcome.Made,
        .Untranslated = outcome.Untranslated,
        .Failed = FindFailed(failed, outcome.Now)};
    // Refers to known instead of copying it, so it works with what has been filled in by the time
    // it is called.
    const auto end = [&] {
        EndPublication(MarkupToPlain(story->name), known.HasNews(), outcome.LeftOut.isEmpty(), *_workplace, *_log);
    };
    known.TellNews(*_log);
    // Building what chapters share has told them, too, but perhaps long ago.
    for (const auto& remark : outcome.Remarks.Lines())
        _log->Remark(AllTogether + ", " + remark);
    for (const auto& what : outcome.LeftOut + outcome.Hidden + outcome.Older)
        _log->Fail(what);
    if (!StoryModelsLoader::HasPeople(story->isCompositeWardrobe, story->migratedFromLegacyHeight))
        _log->Fail("История " + Quoted(story->name) + ": " + HasNobody);
    // ThrowIfStopped would leave before the call at the bottom, so the ending is told here first.
    if (token.stop_requested()) // too late: players have it
        end();
    ThrowIfStopped(token);
    // Each gets its own copy of known, so that setting Corrected below doesn't touch what the
    // other may still be reading.
    const auto corrected = FindCorrected(known, token);
    const auto unbuilt = FindUnbuilt(known, token);
    known.Corrected = co_await corrected;
    known.Unbuilt = co_await unbuilt;
    TellHidden(*story);
    known.TellLeft(*_log);
    end();
}

} // namespace Code
