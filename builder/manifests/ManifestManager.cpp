/*
 * Edits and merges lists of bundles: a made entry takes the place of the one it matches, its
 * version is raised where needed, and chapters are sorted by their order. No state is kept between
 * calls; the manifests and readings that are passed in are changed in place or returned. TakeOlder
 * moves what others have built later out of the caller's list, so that Merge can lay the rest over
 * the published one without comparing versions. TakeOlder and FollowList recognise a bundle across
 * versions by its address without the parts that vary. FollowList keeps the readings of bundles
 * that the list no longer names, and TakeOlder uses these too.
 */
#include "builder/manifests/ManifestManager.h"

#include "content/bundles/BundleEntries.h"

#include <algorithm>
#include <set>

namespace Code {

namespace {

using Bundles = std::vector<AssetBundlesData>;

// Finds the bundle that a new one replaces. The name of a bundle for one thing, such as a costume, contains the
// thing's own name, which may change: there the thing's id counts, too.
auto IsLike(const AssetBundlesData& bundle)
{
    // The predicate holds a copy, as Replace goes on using it while remove_if shifts entries. A
    // costume with id 7 matches under a new name if its type is the same; with id 0 the name alone
    // decides.
    return [bundle](const AssetBundlesData& one) {
        return one.BundleName == bundle.BundleName ||
               (one.BundleId != 0 && one.BundleId == bundle.BundleId && one.BundleType == bundle.BundleType);
    };
}

// Expects `known` to be the first match, as find_if gives it. One bundle can match two entries,
// one by name and another by id: the first is overwritten and later ones are erased, so that one
// is left.
void Replace(Bundles& bundles, Bundles::iterator known, const AssetBundlesData& bundle)
{
    *known = bundle;
    bundles.erase(std::remove_if(known + 1, bundles.end(), IsLike(bundle)), bundles.end());
}

// Versions go round: after the largest number, which anybody can write into a list, there still is a newer one.
bool IsOlder(uint32_t one, uint32_t other)
{
    // For 4294967295 and 1 the difference wraps to -2, so the first is older; the other way round
    // it is 2. This holds for numbers less than half the range apart.
    return int32_t(one - other) < 0;
}

uint32_t Newest(const Bundles& bundles, uint32_t AssetBundlesData::* version)
{
    return bundles.empty() ? 0 : std::ranges::max(bundles, IsOlder, version).*version;
}

// Of a chapter that was made in another folder before, nothing fits what is made now.
bool IsElsewhere(const Bundles& bundles, const Bundles& others)
{
    // The first two parts of the address count, such as "TL/TL_1". An empty list has no place and
    // so never counts as elsewhere.
    return !bundles.empty() && !others.empty() && ManifestManager::PlaceOf(bundles) != ManifestManager::PlaceOf(others);
}

// `tellAdded` and `tellReplaced` put into words what happens to each.
template <class Added, class Replaced>
QStringList Update(Bundles& bundles, const Bundles& made, const Added& tellAdded, const Replaced& tellReplaced)
{
    QStringList changes;
    for (auto bundle : made) {
        const auto known = std::ranges::find_if(bundles, IsLike(bundle));
        if (known == bundles.end()) {
            changes += tellAdded(bundle);
            bundles.push_back(std::move(bundle));
            continue;
        }
        // The old entry stays as it is, with its version, and no change is told. Other kinds of
        // bundles get a newer version even at an unchanged address.
        if (known->Url == bundle.Url && Is(bundle.ContentType, ContentType::VideoClip))
            continue; // the same film
        // The version is raised before the change is put into words, so that the message has the
        // final number, and the old entry is overwritten last, as the message also reads it.
        ManifestManager::MakeNewer(bundle, *known);
        changes += tellReplaced(*known, bundle);
        Replace(bundles, known, bundle);
    }
    return changes;
}

QStringList UpdateCommon(StoryBundlesManifest& manifest, const Bundles& made)
{
    const auto tellAdded = [&](const AssetBundlesData& bundle) {
        return QString("Добавлен новый общий бандл %1 в историю %2.").arg(bundle.BundleName).arg(manifest.StoryId);
    };
    const auto tellReplaced = [](const AssetBundlesData& before, const AssetBundlesData& bundle) {
        return QString("Заменен общий бандл %1 на более новую версию. Новая версия: %2. Обновлен url: %3.")
            .arg(bundle.BundleName)
            .arg(bundle.LastVersion)
            .arg(before.Url == bundle.Url ? "False" : "True");
    };
    return Update(manifest.CommonBundles, made, tellAdded, tellReplaced);
}

QStringList UpdateChapter(ChapterBundlesData& chapter, const Bundles& made)
{
    const auto tellAdded = [&](const AssetBundlesData& bundle) {
        return QString("Добавлен новый бандл %1 в главу %2.").arg(bundle.BundleName).arg(chapter.ChapterOrder);
    };
    const auto tellReplaced = [](const AssetBundlesData& before, const AssetBundlesData& bundle) {
        return QString("Обновлен бандл %1. Старая версия: %2, новая версия: %3")
            .arg(bundle.BundleName)
            .arg(before.LastVersion)
            .arg(bundle.LastVersion);
    };
    return Update(chapter.AssetBundles, made, tellAdded, tellReplaced);
}

// Gives the first entry of the chapter, or null. The pointer goes into the vector, so it must not
// be used after entries are added or sorted.
ChapterBundlesData* FindEntry(StoryBundlesManifest& manifest, int chapterId)
{
    const auto found = std::ranges::find(manifest.ChapterBundles, chapterId, &ChapterBundlesData::ChapterId);
    return found == manifest.ChapterBundles.end() ? nullptr : &*found;
}

void SortChapters(StoryBundlesManifest& manifest)
{
    std::ranges::stable_sort(manifest.ChapterBundles, {}, &ChapterBundlesData::ChapterOrder);
}

// Unlike Update, this copies entries as they are: it raises no version and tells nothing.
void TakeAll(Bundles& bundles, const Bundles& others)
{
    for (const auto& other : others)
        if (const auto known = std::ranges::find_if(bundles, IsLike(other)); known == bundles.end())
            bundles.push_back(other);
        else
            Replace(bundles, known, other);
}

// The address of a bundle in any version: "TL/TL_1/texts.bundle".
QString AnyVersion(const QString& url)
{
    // The parts between the second and the last are dropped: "TL/TL_1/12/texts.bundle" becomes the
    // address above.
    return url.section('/', 0, 1) + '/' + url.section('/', -1);
}

using Ends = std::map<QString, uint32_t>; // by address in any version

// Moves out of `mine` what was read too early and returns it. If the published match ended at 20,
// a bundle whose Oldest is 15 goes, and one with 20 stays unless the second test below catches it.
Bundles TakeOlder(Bundles& mine, const Readings& whenMade, const Bundles& published, const Ends& ends)
{
    const auto endOf = [&](const AssetBundlesData& bundle) {
        const auto end = ends.find(AnyVersion(bundle.Url));
        return end == ends.end() ? 0 : end->second;
    };
    uint32_t all = 0, othersTexts = 0;
    for (const auto& bundle : published) {
        all = std::max(all, endOf(bundle));
        // Texts are judged together: the latest end of any published text that isn't marked as
        // published in `whenMade` becomes the limit for all texts in `mine`.
        if (IsText(bundle) && !whenMade.Of(bundle.Url).IsPublished)
            othersTexts = std::max(othersTexts, endOf(bundle));
    }
    const bool isElsewhere = IsElsewhere(mine, published);
    Bundles older;
    std::erase_if(mine, [&](const AssetBundlesData& bundle) {
        const auto reading = whenMade.Of(bundle.Url);
        const auto known = std::ranges::find_if(published, IsLike(bundle));
        // What players already have at this very address is kept, whatever the counters say.
        const bool isTheSame = known != published.end() && known->Url == bundle.Url && reading.IsPublished;
        // A bundle that isn't in the published list is still measured by the end noted for its own
        // address, so one that was taken out of the story counts. The second test compares Begun
        // with the latest end of everything when the folder differs, with that of others' texts
        // for a text, and otherwise with 0, which rules nothing out.
        const bool isOlder = !isTheSame && (reading.Oldest < endOf(known == published.end() ? bundle : *known) ||
                                               reading.Begun < (isElsewhere         ? all
                                                                   : IsText(bundle) ? othersTexts
                                                                                    : 0));
        if (isOlder)
            older.push_back(bundle);
        return isOlder;
    });
    return older;
}

} // namespace

void ManifestManager::MakeNewer(AssetBundlesData& bundle, const AssetBundlesData& known)
{
    // With 7 known, a bundle with 3 gets 8 and one with 12 keeps 12. After 4294967295 comes 0,
    // which IsOlder takes for newer.
    bundle.LastVersion = std::max(bundle.LastVersion, known.LastVersion + 1, IsOlder);
}

std::set<QString> ManifestManager::UrlsIn(const StoryBundlesManifest& list)
{
    std::set<QString> urls;
    const auto add = [&](const Bundles& bundles) {
        for (const auto& bundle : bundles)
            urls.insert(bundle.Url);
    };
    add(list.CommonBundles);
    std::ranges::for_each(list.ChapterBundles, add, &ChapterBundlesData::AssetBundles);
    return urls;
}

QString ManifestManager::PlaceOf(const std::vector<AssetBundlesData>& bundles)
{
    // The first bundle speaks for the whole list, so the bundles of one chapter have to share a
    // place. That is why entries from another place are dropped rather than mixed in.
    return bundles.empty() ? QString() : bundles.front().Url.section('/', 0, 1);
}

// Looks just at lists that lie in `place`, and gives 0 when there is none.
uint32_t ManifestManager::NewestVersion(const StoryBundlesManifest& manifest, const QString& place)
{
    uint32_t newest = 0;
    const auto look = [&](const Bundles& bundles) {
        if (PlaceOf(bundles) == place)
            newest = std::max(newest, Newest(bundles, &AssetBundlesData::FolderVersion), IsOlder);
    };
    look(manifest.CommonBundles);
    for (const auto& chapter : manifest.ChapterBundles)
        look(chapter.AssetBundles);
    return newest;
}

QStringList ManifestManager::UpdateStoryBundlesManifest(StoryBundlesManifest& manifest,
    const std::vector<AssetBundlesData>& commonBundles, const std::optional<ChapterBundlesData>& chapter)
{
    if (!chapter)
        return UpdateCommon(manifest, commonBundles);
    auto made = chapter->AssetBundles;
    auto* known = FindEntry(manifest, chapter->ChapterId);
    if (!known) {
        known = &manifest.ChapterBundles.emplace_back();
        known->ChapterId = chapter->ChapterId;
    } else if (IsElsewhere(known->AssetBundles, made)) {
        // The old entries are about to go, so Update can't find them to count on from. With old
        // versions 4 and 9, what is made gets at least 10.
        const auto version = Newest(known->AssetBundles, &AssetBundlesData::LastVersion) + 1;
        for (auto& bundle : made)
            bundle.LastVersion = std::max(bundle.LastVersion, version, IsOlder);
        known->AssetBundles.clear();
    }
    known->ChapterOrder = chapter->ChapterOrder;
    // With the value for "as before", the entry keeps both its number of slides to preload and its
    // slides.
    if (chapter->PreloadSlides != PreloadSlidesAsBefore) {
        known->PreloadSlides = chapter->PreloadSlides;
        known->Slides = chapter->Slides;
    }
    const auto changes = UpdateChapter(*known, made);
    // Sorting moves entries, so `known` must not be used after it.
    SortChapters(manifest);
    return changes;
}

// Copies from `all` into `own` the entries whose addresses are in `made`, with the versions they
// have in `all`. Other entries of `own` stay, unless the chapter has moved to another place.
void ManifestManager::Take(
    StoryBundlesManifest& own, const StoryBundlesManifest& all, const Bundles& made, std::optional<int> chapterId)
{
    const auto take = [&](Bundles& to, const Bundles& from) {
        for (const auto& bundle : from) {
            if (std::ranges::find(made, bundle.Url, &AssetBundlesData::Url) == made.end())
                continue;
            if (const auto known = std::ranges::find_if(to, IsLike(bundle)); known != to.end())
                Replace(to, known, bundle);
            else
                to.push_back(bundle);
        }
    };
    if (chapterId) {
        // `all` must contain the chapter, as the result is used without a check. The copy brings
        // along the chapter's other fields, while its bundles are put together below.
        auto chapter = *FindChapter(all, *chapterId);
        auto* known = FindEntry(own, *chapterId);
        if (!known)
            known = &own.ChapterBundles.emplace_back();
        auto bundles = IsElsewhere(known->AssetBundles, made) ? Bundles() : known->AssetBundles;
        take(bundles, chapter.AssetBundles);
        chapter.AssetBundles = std::move(bundles);
        *known = std::move(chapter);
        SortChapters(own);
    } else {
        take(own.CommonBundles, all.CommonBundles);
    }
    UpdateFolderVersions(own);
}

void ManifestManager::FollowLists(Bundles& bundles, const std::map<QString, QByteArray>& texts)
{
    const auto slides = texts.find("slides_config.json");
    if (slides == texts.end() && !texts.contains("characters_config.json"))
        return;
    // The slides come first in the joined text, so a bundle they mention sorts before one that is
    // found only in the other texts.
    auto lists = slides == texts.end() ? QByteArray() : slides->second;
    for (const auto& [name, content] : texts)
        if (name != "slides_config.json")
            lists += content;
    // Texts and films get the length of the joined text: they are never erased and sort last. The
    // slashes keep "hero" from being found in "hero_2". Only the name is lowered, so paths in the
    // texts are expected in lower case.
    const auto placeOf = [&](const AssetBundlesData& bundle) {
        return IsText(bundle) || Is(bundle.ContentType, ContentType::VideoClip)
                   ? lists.size()
                   : lists.indexOf(('/' + bundle.BundleName + '/').toLower().toUtf8());
    };
    std::erase_if(bundles, [&](const auto& bundle) { return placeOf(bundle) < 0; });
    // Without slides there is no order to follow, and the bundles keep theirs.
    if (slides != texts.end())
        std::ranges::stable_sort(bundles, {}, placeOf);
}

void ManifestManager::FollowStory(StoryBundlesManifest& manifest, const std::map<int, int>& orders)
{
    std::set<int> seen; // of several entries for one chapter the game takes the first
    std::erase_if(manifest.ChapterBundles, [&](const auto& chapter) {
        return !orders.contains(chapter.ChapterId) || !seen.insert(chapter.ChapterId).second;
    });
    for (auto& chapter : manifest.ChapterBundles)
        chapter.ChapterOrder = orders.at(chapter.ChapterId);
    SortChapters(manifest);
}

void ManifestManager::UpdateFolderVersions(StoryBundlesManifest& manifest)
{
    manifest.CommonFolderVersion = Newest(manifest.CommonBundles, &AssetBundlesData::FolderVersion);
    for (auto& chapter : manifest.ChapterBundles)
        chapter.FolderVersion = Newest(chapter.AssetBundles, &AssetBundlesData::FolderVersion);
}

StoryBundlesManifest ManifestManager::TakeOlder(StoryBundlesManifest& mine, const Readings& whenMade,
    const StoryBundlesManifest& published, const Readings& whenPublished)
{
    Ends ends; // also of chapters that were taken out of the story
    // Several versions of one bundle share a key, and the latest end wins: 12 for one and 20 for
    // another give 20.
    for (const auto& [url, reading] : whenPublished.Entries)
        ends[AnyVersion(url)] = std::max(ends[AnyVersion(url)], reading.Ended);
    StoryBundlesManifest older;
    older.CommonBundles = Code::TakeOlder(mine.CommonBundles, whenMade, published.CommonBundles, ends);
    for (auto& chapter : mine.ChapterBundles) {
        const auto* known = FindChapter(published, chapter.ChapterId);
        // The copy keeps the chapter's other fields, so what is left out can still be told by
        // chapter. A chapter that is split appears in both lists.
        auto& left = older.ChapterBundles.emplace_back(chapter);
        left.AssetBundles =
            Code::TakeOlder(chapter.AssetBundles, whenMade, known ? known->AssetBundles : Bundles(), ends);
    }
    const auto isEmpty = [](const auto& chapter) { return chapter.AssetBundles.empty(); };
    std::erase_if(mine.ChapterBundles, isEmpty);
    std::erase_if(older.ChapterBundles, isEmpty);
    return older;
}

void ManifestManager::FollowList(Readings& readings, const StoryBundlesManifest& list)
{
    std::map<QString, QString> urls; // by that of any version
    const auto look = [&](const Bundles& bundles) {
        for (const auto& bundle : bundles)
            urls[AnyVersion(bundle.Url)] = bundle.Url;
    };
    look(list.CommonBundles);
    std::ranges::for_each(list.ChapterBundles, look, &ChapterBundlesData::AssetBundles);
    auto kept = Readings{readings.Counter};
    for (const auto& [url, reading] : readings.Entries)
        if (const auto now = urls.find(AnyVersion(url)); now == urls.end() || now->second == url)
            kept.Entries.try_emplace(url, reading);
    readings = std::move(kept);
}

// Where entries match, `mine` wins without a look at versions, so what is outdated has to be taken
// out first, as TakeOlder does.
StoryBundlesManifest ManifestManager::Merge(StoryBundlesManifest published, const StoryBundlesManifest& mine)
{
    TakeAll(published.CommonBundles, mine.CommonBundles);
    for (const auto& chapter : mine.ChapterBundles) {
        auto* known = FindEntry(published, chapter.ChapterId);
        if (!known) {
            published.ChapterBundles.push_back(chapter);
        } else if (IsElsewhere(known->AssetBundles, chapter.AssetBundles)) {
            *known = chapter;
        } else {
            const auto isList = [](const auto& bundle) { return Is(bundle.ContentType, ContentType::Text); };
            // The slides are replaced only along with a text bundle. A chapter that brings, say,
            // just a film leaves the published ones alone.
            if (std::ranges::any_of(chapter.AssetBundles, isList)) {
                known->PreloadSlides = chapter.PreloadSlides;
                known->Slides = chapter.Slides;
            }
            TakeAll(known->AssetBundles, chapter.AssetBundles);
        }
    }
    SortChapters(published);
    UpdateFolderVersions(published);
    return published;
}

} // namespace Code
