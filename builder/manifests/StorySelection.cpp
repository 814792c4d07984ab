/*
 * Cuts a list of wanted bundles down to what can be published. `_list` starts as the wanted list;
 * Correct takes the proof of its present state and returns true when the list has changed and that
 * proof no longer fits. Flawed new chapters and common bundles fall back to what players have, and
 * flawed new translations are left out. `_notes` tells of the present try and is cleared by
 * BeginAgain, while `_known` lasts across tries and keeps them from going round in circles.
 */
#include "builder/manifests/StorySelection.h"

#include "builder/common/JobFolders.h"

#include <set>

namespace Code {

namespace {

const QString Common = "Общее";

QString NameOf(const ChapterBundlesData& chapter)
{
    return QString("Серия %1").arg(chapter.ChapterOrder);
}

// Besides Russian.
std::set<QString> LocalesOf(const ChapterBundlesData& chapter)
{
    std::set<QString> locales;
    for (const auto& bundle : chapter.AssetBundles)
        if (Is(bundle.ContentType, ContentType::LocalizedText))
            locales.insert(TranslationOf(bundle));
    return locales;
}

bool Same(const std::vector<AssetBundlesData>& one, const std::vector<AssetBundlesData>& other)
{
    // The order counts: the same bundles in another order are a difference.
    return std::ranges::equal(one, other, [](const auto& a, const auto& b) {
        return a.BundleName == b.BundleName && a.Url == b.Url && a.LastVersion == b.LastVersion;
    });
}

bool IsIn(const StoryBundlesManifest& list, const ChapterBundlesData& chapter)
{
    const auto* known = FindChapter(list, chapter.ChapterId);
    return known && Same(known->AssetBundles, chapter.AssetBundles);
}

} // namespace

// `_list` copies the member `_wanted`, as the parameter has been moved from by then; `_wanted`
// must therefore be declared before `_list`.
StorySelection::StorySelection(
    StoryBundlesManifest published, StoryBundlesManifest wanted, std::set<int> hidden, bool hasButtons)
    : _published(std::move(published)), _wanted(std::move(wanted)), _hidden(std::move(hidden)), _hasButtons(hasButtons),
      _list(_wanted)
{
}

bool StorySelection::HasNewCommon() const
{
    return !_hasOldCommon && !Same(_wanted.CommonBundles, _published.CommonBundles);
}

void StorySelection::BeginAgain(bool withOldCommon)
{
    _hasOldCommon = withOldCommon;
    // Starts from the wanted list again, so chapters that were taken back under the other common
    // bundles get a new chance.
    _list = _wanted;
    if (withOldCommon)
        _list.CommonBundles = _published.CommonBundles;
    std::erase_if(_notes, [&](const auto& note) { return !withOldCommon || note.first != Common; });
    _notesOfHidden.clear();
}

StorySelection::Notes& StorySelection::NotesOn(const ChapterBundlesData& chapter)
{
    return _hidden.contains(chapter.ChapterId) ? _notesOfHidden : _notes;
}

bool StorySelection::Correct(const StoryProof& proof)
{
    // Players have these common bundles already, and chapters open with them all the same.
    const bool isGap = !HasNewCommon() && !proof.Chapters.empty();
    if (!proof.Common.empty() && !isGap)
        return TakeBackCommon(proof.Common);
    if (!proof.Common.empty())
        _known[0] = "В общем есть пробелы: " + Describe(proof.Common);
    bool isChanged = false;
    // Goes through a copy, since correcting a chapter erases from `_list` or replaces entries in
    // it. A chapter without an entry in the proof counts as flawless.
    for (const auto& chapter : std::vector(_list.ChapterBundles)) {
        const auto flaws = proof.Chapters.find(chapter.ChapterId);
        const auto outcome = Correct(chapter, flaws == proof.Chapters.end() ? StoryProof::Chapter() : flaws->second);
        if (outcome == Outcome::BeginsAgain)
            return true;
        isChanged |= outcome == Outcome::Changes;
    }
    return isChanged;
}

bool StorySelection::TakeBackCommon(const Flaws& flaws)
{
    // Keeps FindWhoSpoilt from trying the new common bundles once more.
    _isCommonBad = true;
    if (HasNewCommon() && !_published.CommonBundles.empty()) {
        BeginAgain(true);
        _notes[Common] = "Общее остаётся как было: " + Describe(flaws);
        return true;
    }
    // Without other common bundles to try, the whole published list stands. The answer is false,
    // as there is nothing left to correct.
    _list = _published;
    _notes = {{Common, "Историю не открыть: " + Describe(flaws)}};
    return false;
}

StorySelection::Outcome StorySelection::Correct(const ChapterBundlesData& chapter, const StoryProof::Chapter& proof)
{
    const bool isPublished = IsIn(_published, chapter);
    if (!proof.Flaws.empty())
        return isPublished ? FindWhoSpoilt(chapter, proof.Flaws) : TakeBack(chapter, proof.Flaws);
    if (isPublished)
        return Outcome::Stays;
    auto translations = proof.Translations;
    // A new version of a chapter comes with every translation that players have, or not at all.
    const auto* before = FindChapter(_published, chapter.ChapterId);
    // Say players have `en`, and the new chapter brings `en` and `de`. A flaw in `de` leaves only
    // `de` out, further down; a flaw in `en`, or its absence, sends the whole chapter back.
    for (const auto& locale : before ? LocalesOf(*before) : std::set<QString>()) {
        if (const auto button = QString("Собрать серию %1 (%2)").arg(chapter.ChapterOrder).arg(locale);
            !LocalesOf(chapter).contains(locale))
            translations[locale] = {{"нет перевода", _hasButtons ? button : QString()}};
        if (translations.contains(locale))
            return TakeBack(chapter, translations[locale]);
    }
    for (const auto& [locale, flaws] : translations)
        Leave(chapter, locale, flaws);
    return translations.empty() ? Outcome::Stays : Outcome::Changes;
}

void StorySelection::Leave(const ChapterBundlesData& chapter, const QString& locale, const Flaws& flaws)
{
    NotesOn(chapter)[NameOf(chapter) + locale] =
        QString("%1, %2: перевод не опубликован: %3").arg(NameOf(chapter), locale, Describe(flaws));
    for (auto& one : _list.ChapterBundles)
        if (one.ChapterId == chapter.ChapterId)
            std::erase_if(one.AssetBundles, [&](const auto& bundle) {
                return Is(bundle.ContentType, ContentType::LocalizedText) && TranslationOf(bundle) == locale;
            });
}

StorySelection::Outcome StorySelection::TakeBack(const ChapterBundlesData& chapter, const Flaws& flaws)
{
    const auto* before = FindChapter(_published, chapter.ChapterId);
    NotesOn(chapter)[NameOf(chapter)] =
        NameOf(chapter) + (before ? " остаётся как была: " : " не опубликована: ") + Describe(flaws);
    // `chapter` is from the copy that Correct walks, so `_list` still has its entry. The version
    // that replaces it counts as published in the next proof, where a flaw leads to FindWhoSpoilt
    // and no longer here.
    const auto place = std::ranges::find(_list.ChapterBundles, chapter.ChapterId, &ChapterBundlesData::ChapterId);
    if (before)
        *place = *before;
    else
        _list.ChapterBundles.erase(place);
    return Outcome::Changes;
}

// Players have this chapter, and with this list they couldn't open it. The new common bundles may be the reason, so it
// is tried with the old ones. If it doesn't open with those either, it was broken before, and the new ones get another
// chance.
StorySelection::Outcome StorySelection::FindWhoSpoilt(const ChapterBundlesData& chapter, const Flaws& flaws)
{
    // Already noted as broken before, so it has no more say about the common bundles.
    if (_known.contains(chapter.ChapterId))
        return Outcome::Stays;
    const bool isHidden = _hidden.contains(chapter.ChapterId);
    if (!isHidden && HasNewCommon() && !_published.CommonBundles.empty()) {
        BeginAgain(true);
        _notes[Common] = QString("Общее остаётся как было. С новым не открыть серию %1: ").arg(chapter.ChapterOrder) +
                         Describe(flaws);
        return Outcome::BeginsAgain;
    }
    _known[chapter.ChapterId] = NameOf(chapter) + " не читается: " + Describe(flaws);
    // For example, chapter 3 fails with the new common bundles, and the old ones are tried. It
    // fails again, is entered in `_known`, and the new ones return; on the third try the check at
    // the top lets it pass. Each return adds a chapter to `_known`, so the tries come to an end.
    if (!isHidden && _hasOldCommon && !_isCommonBad) {
        BeginAgain(false);
        return Outcome::BeginsAgain;
    }
    return Outcome::Stays;
}

QStringList StorySelection::Report() const
{
    QStringList report;
    for (const auto& [about, note] : _notes)
        report += note;
    for (const auto& [id, note] : _known)
        report += note;
    return report;
}

QStringList StorySelection::ReportOfHidden() const
{
    QStringList report;
    for (const auto& [about, note] : _notesOfHidden)
        report += note;
    return report;
}

bool StorySelection::IsInVain() const
{
    // Without notes, a list that equals the published one isn't in vain, as nothing wanted was
    // refused. `_known` and the notes on hidden chapters don't count here.
    return _list.ChapterBundles.empty() ||
           (!_notes.empty() && Same(_list.CommonBundles, _published.CommonBundles) &&
               std::ranges::all_of(_list.ChapterBundles, [&](const auto& one) { return IsIn(_published, one); }));
}

} // namespace Code
