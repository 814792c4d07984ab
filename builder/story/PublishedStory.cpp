/*
 * Compares players' list before and after a publication and tells the log what came, what went and
 * what is still to do. FindNew goes by bundle URLs and FindGone by chapter ids; HasNews and
 * TellNews rest on both. TellLeft sorts the open chapters by whether players have them, whether
 * they were built and whether their last build failed, and leaves the hidden ones to TellHidden.
 * Nothing here changes the story, so the calls may come in any order.
 */
#include "builder/story/PublishedStory.h"

#include "builder/JobLog.h"
#include "builder/common/JobFolders.h"
#include "builder/manifests/ManifestManager.h"
#include "builder/manifests/StoryLists.h"
#include "builder/story/JobName.h"

#include <QStringList>

namespace Code {

namespace {

// Gives the chapters' order numbers, which writers know them by, and not their ids.
QString NumbersOf(const Chapters& chapters)
{
    QStringList numbers;
    for (const auto& chapter : chapters)
        numbers += QString::number(chapter->order);
    return numbers.join(", ");
}

} // namespace

std::map<int, QString> PublishedStory::FindNew() const
{
    // A bundle is new when its URL wasn't in the former list, wherever in the story it stood
    // there.
    const auto known = ManifestManager::UrlsIn(Before);
    std::map<int, QString> found;
    const auto look = [&](int part, std::vector<AssetBundlesData> bundles) {
        std::erase_if(bundles, [&](const auto& bundle) { return known.contains(bundle.Url); });
        QStringList translations;
        for (const auto& bundle : bundles)
            if (Is(bundle.ContentType, ContentType::LocalizedText))
                translations += TranslationOf(bundle);
        // A part without new bundles gets no entry. Two new bundles of which one is a translation
        // give an empty text; if both are, it is " (en, de)".
        if (!bundles.empty())
            found[part] = translations.size() < ssize(bundles) ? QString() : " (" + translations.join(", ") + ')';
    };
    look(StoryLists::OfAllChapters, Now.CommonBundles);
    for (const auto& chapter : Now.ChapterBundles)
        look(chapter.ChapterId, chapter.AssetBundles);
    return found;
}

std::vector<ChapterBundlesData> PublishedStory::FindGone() const
{
    auto gone = Before.ChapterBundles;
    // Only whole chapters count as gone. One that has merely lost a bundle is still found in the
    // new list.
    std::erase_if(gone, [this](const auto& chapter) { return FindChapter(Now, chapter.ChapterId); });
    return gone;
}

bool PublishedStory::HasNews() const
{
    return !FindNew().empty() || !FindGone().empty();
}

void PublishedStory::TellNews(const JobLog& log) const
{
    const auto fresh = FindNew();
    QStringList seen, gone;
    // Parts whose last build failed are left out of the good news; TellLeft tells of their new
    // version together with the failure.
    if (fresh.contains(StoryLists::OfAllChapters) && !Failed.contains(StoryLists::OfAllChapters))
        seen += fresh.at(StoryLists::OfAllChapters).isEmpty() ? AllTogether.toLower() : "перевод общего";
    for (const auto& chapter : Chapters)
        if (chapter->isEnabled && fresh.contains(chapter->id) && !Failed.contains(chapter->id))
            seen += QString("серия %1").arg(chapter->order) + fresh.at(chapter->id);
    if (!seen.isEmpty())
        log.Tell((IsOpen ? "Новое для игроков: " : "Готово заранее: ") + seen.join(", "));
    // The number comes from the former list, as the chapter may no longer be among the story's
    // chapters.
    for (const auto& chapter : FindGone())
        gone += QString("серия %1, id %2").arg(chapter.ChapterOrder).arg(chapter.ChapterId);
    if (!gone.isEmpty())
        log.Tell("Больше нет ни в истории, ни у игроков: " + gone.join("; "));
}

void PublishedStory::TellLeft(const JobLog& log) const
{
    const auto common = Corrected.find(StoryLists::OfAllChapters);
    // The flaws are copied, since ForgetButtons changes them and the story has to stay as it is.
    for (auto [table, flaws] : Untranslated) {
        // A thing that is gone from its Russian table no translation meets, however often it is built.
        if (common != Corrected.end() && std::ranges::count(common->second, table.section(" (", 0, 0), &Flaw::Missing))
            ForgetButtons(flaws);
        log.Remark(AllTogether + ", " + table + ": нет перевода, и игроки увидят по-русски " + Describe(flaws));
    }
    const auto fresh = FindNew();
    // A part gets one line at most. A failed build goes first, as it explains why corrections
    // haven't arrived.
    const auto tell = [&](int part, const QString& name) {
        auto corrected = Corrected.contains(part) ? Corrected.at(part) : Flaws();
        if (!HasButtons)
            ForgetButtons(corrected);
        if (Failed.contains(part))
            log.Fail(
                name + (fresh.contains(part) ? ": у игроков новая версия, но без последней сборки, которая не удалась"
                                             : ": последняя сборка не удалась, и у игроков прежняя версия"));
        else if (!corrected.empty())
            log.Fail(name + ": игроки ещё не видят правок в " + Describe(corrected));
    };
    if (!Now.CommonBundles.empty())
        tell(StoryLists::OfAllChapters, AllTogether);
    // The type needs its namespace here, because the member of the same name hides it.
    Code::Chapters awaited;
    // An open chapter falls into one of three cases: players have it, and its state is told; it
    // was built but stays out, and nothing is said here; or it was never built, and it is awaited.
    for (const auto& chapter : Chapters)
        if (!chapter->isEnabled)
            continue;
        else if (FindChapter(Now, chapter->id))
            tell(chapter->id, QString("Серия %1").arg(chapter->order));
        else if (!FindChapter(Made, chapter->id)) // else it was told why it stays out
            awaited.push_back(chapter);
    const auto tellUnbuilt = [&](const QString& what, const Code::Chapters& chapters, const QString& locale) {
        // One chapter with the number 3 leads to "Собрать серию 3 (ru)", several lead to "Все
        // серии (ru)".
        const auto numbers = NumbersOf(chapters),
                   button = (chapters.size() > 1 ? "Все серии" : "Собрать серию " + numbers) + " (" + locale + ')';
        log.Fail(what + numbers + (HasButtons ? ". Поможет «" + button + "»" : QString()));
    };
    if (!awaited.empty())
        tellUnbuilt("Открыты для игроков, но не собраны серии: ", awaited, "ru");
    for (const auto& [locale, chapters] : Unbuilt)
        tellUnbuilt("Перевод готов, но не собран (" + locale + "), серии: ", chapters, locale);
    TellHidden(log);
}

// A writer who has forgotten how a hidden chapter comes out would wait for readers in vain.
void PublishedStory::TellHidden(const JobLog& log) const
{
    Code::Chapters waiting, unfinished;
    for (const auto& chapter : Chapters)
        if (!chapter->isEnabled) {
            const int id = chapter->id;
            // Ready means that the list has the chapter and that neither a failed build nor a
            // correction is pending. Anything else counts as unfinished.
            const bool isReady = FindChapter(Now, id) && !Failed.contains(id) && !Corrected.contains(id);
            (isReady ? waiting : unfinished).push_back(chapter);
        }
    if (!unfinished.empty())
        log.Tell("Скрыты и ещё не готовы серии: " + NumbersOf(unfinished));
    if (!waiting.empty())
        log.Tell(QString("Скрыты серии: %1. Чтобы серия вышла, поставьте ей \"enabled\": true в Chapters/%2 и в "
                         "ChaptersAll")
                .arg(NumbersOf(waiting), QString::number(Now.StoryId)));
}

} // namespace Code
