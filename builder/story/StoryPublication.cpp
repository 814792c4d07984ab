#include "builder/story/StoryPublication.h"

#include "builder/BuilderSettings.h"
#include "builder/JobLog.h"
#include "builder/catalogues/MenuAssetsDownloader.h"
#include "builder/catalogues/PublishedCatalogue.h"
#include "builder/checks/ChangedTables.h"
#include "builder/checks/StoryProof.h"
#include "builder/common/Explain.h"
#include "builder/common/SharedFolder.h"
#include "builder/common/Workplace.h"
#include "builder/manifests/BundlesPublisher.h"
#include "builder/manifests/StoryLists.h"
#include "builder/story/JobName.h"
#include "builder/story/ServedStories.h"
#include "platform/Text.h"
#include "story/gameplay/StoryModelsLoader.h"

namespace Code {

void StoryPublication::Construct(const BuilderSettings& settings, const Workplace& workplace,
    const ServedStories& stories, const StoryLists& lists, const ChangedTables& tables, BundlesPublisher& publisher,
    MenuAssetsDownloader& cards, const JobLog& log)
{
    _tables = &tables;
    _settings = &settings;
    _workplace = &workplace;
    _stories = &stories;
    _lists = &lists;
    _publisher = &publisher;
    _cards = &cards;
    _log = &log;
}

// Names the tables that were changed after players' version was built from them, and the buttons that build them.
Task<> StoryPublication::TellChanged(int storyId, StoryBundlesManifest players, std::stop_token token) const
{
    TableHashes before;
    const auto tablesOf = [&](const std::vector<AssetBundlesData>& bundles) {
        TableHashes tables;
        for (const auto& bundle : bundles)
            for (const auto& [address, hash] : _lists->ReadingOf(storyId, bundle).Tables)
                tables[address] = before[address] = hash;
        return tables;
    };
    std::vector<std::pair<int, TableHashes>> parts{{0, tablesOf(players.CommonBundles)}}; // by number
    for (const auto& chapter : players.ChapterBundles)
        parts.emplace_back(chapter.ChapterOrder, tablesOf(chapter.AssetBundles));
    const auto changed = co_await _tables->Find(before, token);
    for (const auto& [order, tables] : parts) {
        Flaws flaws;
        for (const auto& [address, hash] : tables) {
            const auto name = NameTable("/Data/" + address);
            const auto locale = name.contains(" (") ? name.section(" (", 1).chopped(1) : QString("ru");
            const auto button = order > 0        ? QString("Собрать серию %1 (%2)").arg(order).arg(locale)
                                : locale == "ru" ? QString("Общее для истории")
                                                 : QString("Перевод общего (%1)").arg(locale);
            if (changed.contains(address))
                flaws.push_back({name, _workplace->HasWindow() ? button : QString()});
        }
        if (!flaws.empty())
            _log->Fail((order > 0 ? QString("Серия %1").arg(order) : AllTogether) + ": игроки ещё не видят правок в " +
                       Describe(flaws));
    }
}

// Tells of open chapters that aren't published: whoever ends the chapter before can't read on.
void StoryPublication::TellAwaited(const Chapters& chapters, const StoryBundlesManifest& published) const
{
    QStringList awaited;
    for (const auto& chapter : chapters)
        if (chapter->isEnabled && !FindChapter(published, chapter->id))
            awaited += QString::number(chapter->order);
    if (!awaited.isEmpty())
        _log->Fail("Открыты для игроков, но не собраны серии: " + awaited.join(", "));
}

// Tells what is hidden, and how it comes out: a writer who has forgotten that would wait for readers in vain.
void StoryPublication::TellHidden(const StoryModel& story, const Chapters& chapters, const std::set<int>& ready) const
{
    if (!story.isEnabled)
        _log->Tell(
            "История " + Quoted(story.name) + " скрыта, и игроки её не видят. " + ServedStories::HowStoriesComeOut);
    else if (story.status == StoryStatusEnum::Soon)
        _log->Tell("История " + Quoted(story.name) +
                   " только объявлена, и её не открыть. Чтобы она вышла, поставьте ей в Stories \"status\": 1");
    QStringList waiting, unfinished;
    for (const auto& chapter : chapters)
        if (!chapter->isEnabled)
            (ready.contains(chapter->id) ? waiting : unfinished) += QString::number(chapter->order);
    if (!unfinished.isEmpty())
        _log->Tell("Скрыты и ещё не готовы серии: " + unfinished.join(", "));
    if (!waiting.isEmpty())
        _log->Tell(QString("Скрыты серии: %1. Чтобы серия вышла, поставьте ей \"enabled\": true в Chapters/%2 и в "
                           "ChaptersAll")
                .arg(waiting.join(", "), QString::number(story.id)));
}

Task<> StoryPublication::TellOldCard(Shared<StoryModel> story, QString help, std::stop_token token) const
{
    const auto published = _workplace->Published();
    if (!story->isEnabled || !published.Has(_settings->GetStoryParam(story->id) + "/StoryBundlesManifest.json"))
        co_return;
    const PublishedCatalogue menu(published, MainMenuGroup);
    if (!menu.Has(StoryCardKind.List, QString::number(story->id)))
        co_return _log->Fail("Игроки ещё не найдут " + Quoted(story->name) + ": её нет в меню. " + help);
    const auto loading = _cards->GetItems(token); // when it can't be had, the job that builds the menu tells
    co_await Settled(loading);
    ThrowIfStopped(token);
    const auto items = loading.IsFailed() ? std::vector<CatalogueItem>() : loading.Result();
    const auto item = std::ranges::find(items, story->id, &CatalogueItem::Id);
    if (item != items.end() && menu.IsOld(*item))
        _log->Fail(
            "В меню " + Quoted(story->name) + " ещё прежняя: её запись, сезоны или названия серий изменились. " + help);
}

Task<> StoryPublication::Publish(Shared<StoryModel> story, std::set<int> failed, std::stop_token token) const
{
    co_await _stories->RequireOwnId(story, token);
    if (!_lists->IsMade(story->id))
        throw std::runtime_error("Публиковать нечего: из этой истории ещё ничего не собрано");
    const StoryManifest entry{story->name, story->id, _lists->PathOf(story->id)};
    const auto [leftOut, hidden, older, fresh, remarks, chapters] = co_await _publisher->Publish(entry, token);
    for (const auto& remark : remarks.Lines()) // building what chapters share has told them, too, but perhaps long ago
        _log->Remark(AllTogether + ", " + remark);
    for (const auto& what : leftOut + hidden + older)
        _log->Fail(what);
    if (!StoryModelsLoader::HasPeople(story->isCompositeWardrobe, story->migratedFromLegacyHeight))
        _log->Fail("История " + Quoted(story->name) + ": " + HasNobody);
    const auto sentence = _workplace->TellPublished(MarkupToPlain(story->name), !fresh.isEmpty());
    if (token.stop_requested()) // too late: players have it
        _log->Close(sentence);
    ThrowIfStopped(token);
    const auto published = Json::Read<StoryBundlesManifest>(_workplace->Published().Read(entry.Url)).value();
    co_await TellChanged(story->id, published, token);
    if (failed.contains(StoryLists::OfAllChapters) && !published.CommonBundles.empty())
        _log->Fail(AllTogether + ": последняя сборка не удалась, и у игроков прежнее");
    for (const auto& chapter : chapters)
        if (chapter->isEnabled && failed.contains(chapter->id) && FindChapter(published, chapter->id))
            _log->Fail(QString("Серия %1: последняя сборка не удалась, и у игроков прежняя").arg(chapter->order));
    TellAwaited(chapters, published);
    std::set<int> ready;
    for (const auto& chapter : published.ChapterBundles)
        if (!failed.contains(chapter.ChapterId))
            ready.insert(chapter.ChapterId);
    TellHidden(*story, chapters, ready);
    if (!fresh.isEmpty())
        _log->Tell("Новое для игроков: " + fresh.join(", "));
    if (!leftOut.isEmpty())
        throw std::runtime_error((sentence + (fresh.isEmpty() ? "" : ", но не всё")).toStdString());
    _log->Close(sentence);
}

} // namespace Code
