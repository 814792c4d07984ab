/*
 * Keeps the tool's own list of a story's bundles on disk and joins it with the list that players
 * have. ReadOwn filters the file on disk, AddOwn lays the result over a published list, and
 * ReadAll does so for a freshly downloaded one. Take, TakeBack, TakeEntries and NotePublished
 * change what is kept: they first wait for a lock on the list's path and read the state under it,
 * so that copies of the tool don't undo each other's entries.
 */
#include "builder/manifests/StoryLists.h"

#include "builder/BuilderSettings.h"
#include "builder/JobLog.h"
#include "builder/common/JobFolders.h"
#include "builder/common/ReadNotes.h"
#include "builder/common/Strays.h"
#include "builder/common/TakeLock.h"
#include "builder/common/Workplace.h"
#include "builder/manifests/ManifestManager.h"
#include "builder/manifests/PublishedBundles.h"
#include "builder/story/FormerTranslation.h"
#include "platform/Files.h"

#include <QDir>

namespace Code {

// The result points into `list` and is valid only as long as that is unchanged. For what all
// chapters share, the locale only decides between Russian and translated: `en` and `de` find the
// same bundle.
const AssetBundlesData* StoryLists::FindTexts(const StoryBundlesManifest& list, int chapterId, const QString& locale)
{
    const bool isCommon = chapterId == OfAllChapters;
    const auto* chapter = FindChapter(list, chapterId);
    if (!isCommon && !chapter)
        return nullptr;
    const auto& bundles = isCommon ? list.CommonBundles : chapter->AssetBundles;
    const auto found = std::ranges::find_if(bundles, [&](const AssetBundlesData& bundle) {
        return locale == u"ru" ? Is(bundle.ContentType, ContentType::Text)
                               : Is(bundle.ContentType, ContentType::LocalizedText) &&
                                     (isCommon || TranslationOf(bundle) == locale);
    });
    return found == bundles.end() ? nullptr : &*found;
}

void StoryLists::Construct(const BuilderSettings& settings, const Workplace& workplace, const BuildOrder& order,
    PublishedBundles& published, const JobLog& log)
{
    _order = &order;
    _settings = &settings;
    _workplace = &workplace;
    _published = &published;
    _log = &log;
}

QString StoryLists::PathOf(int storyId) const
{
    return _settings->GetStoryParam(storyId) + "/StoryBundlesManifest.json";
}

QString StoryLists::PlaceOf(int storyId) const
{
    return _workplace->OutputFolder() + '/' + PathOf(storyId);
}

bool StoryLists::IsMade(int storyId) const
{
    return QFile::exists(PlaceOf(storyId));
}

StoryBundlesManifest StoryLists::WithoutStrays(StoryBundlesManifest manifest) const
{
    for (const auto& stray : DropStrays(manifest))
        _log->Fail(stray + ": адрес ведёт из папки сборщика, пропущено");
    return manifest;
}

OwnBundles StoryLists::ReadOwn(int storyId) const
{
    const auto storyAbb = _settings->GetStoryParam(storyId);
    const auto isThere = [&](const AssetBundlesData& bundle) {
        return QDir(JobFolders::FolderOf(_workplace->OutputFolder(), bundle)).exists() ||
               _workplace->OwnPublished().Has(bundle.Url);
    };
    const auto isFilm = [&](const AssetBundlesData& bundle) {
        // A row without a film file matches by its exact address and needs nothing on disk; a row
        // with one matches any address below its folder, provided that the bundle is there.
        return std::ranges::any_of(_settings->VideoClips, [&](const VideoClipRow& row) {
            return row.Film.isEmpty() ? bundle.Url == row.BundleUrl()
                                      : bundle.Url.startsWith(row.Folder + '/') && isThere(bundle);
        });
    };
    const auto isForeign = [&](const AssetBundlesData& bundle) {
        // The slash keeps stories apart whose short names begin alike: for `TL`, the address
        // TL/TL_1/x is its own and TLX/TLX_1/x is foreign.
        return !isFilm(bundle) && !(bundle.Url.startsWith(storyAbb + '/') && isThere(bundle));
    };
    auto list = WithoutStrays(ReadNotes<StoryBundlesManifest>(PlaceOf(storyId), *_log));
    std::erase_if(list.CommonBundles, isForeign);
    for (auto& chapter : list.ChapterBundles)
        std::erase_if(chapter.AssetBundles, isForeign);
    std::erase_if(list.ChapterBundles, [](const auto& chapter) { return chapter.AssetBundles.empty(); });
    return {list, _workplace->OutputFolder()};
}

Task<StoryBundlesManifest> StoryLists::ReadAll(Shared<StoryModel> story, std::stop_token token) const
{
    const auto published = co_await _published->GetStoryManifest(_settings->GetStoryParam(story->id), token);
    auto manifest = WithoutStrays(published.value_or(StoryBundlesManifest()));
    // A story that isn't published yet starts from an empty list, and AddOwn finds the tool's list
    // by this id.
    manifest.StoryId = story->id;
    manifest.IsSlicedCharacter = story->isCompositeWardrobe;
    co_return AddOwn(std::move(manifest));
}

StoryBundlesManifest StoryLists::AddOwn(StoryBundlesManifest published) const
{
    auto own = ReadOwn(published.StoryId).List();
    const auto path = PathOf(published.StoryId);
    // Must come before Merge, which prefers the tool's entries: left in, an older one would hide
    // the newer one that players have.
    ManifestManager::TakeOlder(own, _order->Made(path), published, _order->Published(path));
    return ManifestManager::Merge(std::move(published), own);
}

Reading StoryLists::Dates::Of(const AssetBundlesData& bundle) const
{
    // Published readings win over made ones. Without an end above 0 there, the reading from the
    // tool's own notes is returned instead.
    auto reading = _published.Of(bundle.Url);
    reading.Oldest = reading.Ended;
    return reading.Ended > 0 ? reading : _made.Of(bundle.Url);
}

StoryLists::Dates StoryLists::ReadDates(int storyId) const
{
    Dates dates;
    dates._published = _order->Published(PathOf(storyId));
    dates._made = _order->Made(PathOf(storyId));
    return dates;
}

Task<FormerTranslation> StoryLists::ReadTranslation(
    StoryBundlesManifest manifest, int chapterId, QString locale, std::stop_token token) const
{
    // Points into the coroutine's own copy of the manifest, so it stays valid across the download.
    const auto* known = FindTexts(manifest, chapterId, locale);
    if (!known)
        co_return FormerTranslation();
    co_return FormerTranslation(co_await _published->ReadFiles(*known, ReadOwn(manifest.StoryId), token), locale);
}

Task<bool> StoryLists::IsRead(int storyId, int chapterId, QString locale, std::stop_token token) const
{
    const auto asking = _published->GetStoryManifest(_settings->GetStoryParam(storyId), token);
    // Waits without throwing, so that a failure can be answered with true. The check for a stop
    // comes before that answer, or a cancelled job would pass for a failed download.
    co_await Settled(asking);
    ThrowIfStopped(token);
    if (asking.IsFailed())
        co_return true;
    // Only the published list is searched, without AddOwn: a translation that was made here but
    // not published doesn't count.
    auto manifest = asking.Result().value_or(StoryBundlesManifest());
    manifest.StoryId = storyId;
    const auto reading = ReadTranslation(std::move(manifest), chapterId, locale, token);
    co_await Settled(reading);
    ThrowIfStopped(token);
    co_return reading.IsFailed() || !reading.Result().IsEmpty();
}

Task<QStringList> StoryLists::Take(StoryBundlesManifest manifest, std::vector<AssetBundlesData> records,
    std::optional<ChapterBundlesData> chapter, Readings readings, std::stop_token token) const
{
    const auto path = PlaceOf(manifest.StoryId);
    // Held until the list is written. Reading and writing must be one step, or the entries of
    // another copy that finishes at the same time would be lost.
    const auto lock = co_await WaitForLock(path, 10s, token);
    auto own = ReadOwn(manifest.StoryId).List(); // another copy may have made another chapter meanwhile
    own.StoryId = manifest.StoryId;
    own.IsSlicedCharacter = manifest.IsSlicedCharacter;
    // `manifest` was read before the lock, so the tool's present entries are laid over it again.
    // UpdateStoryBundlesManifest then settles the versions of the new bundles in it, and
    // ManifestManager::Take copies them from there to `own`, the one list that is written.
    manifest = AddOwn(std::move(manifest));
    const auto changes = ManifestManager::UpdateStoryBundlesManifest(
        manifest, chapter ? std::vector<AssetBundlesData>() : records, chapter);
    ManifestManager::Take(own, manifest, records, chapter ? std::optional(chapter->ChapterId) : std::nullopt);
    auto made = _order->Made(PathOf(own.StoryId));
    for (const auto& [url, reading] : readings.Entries)
        made.Entries.insert_or_assign(url, reading);
    _order->NoteMade(PathOf(own.StoryId), made);
    WriteFile(path, Json::Write(own));
    co_return changes;
}

Task<> StoryLists::TakeBack(int storyId, int chapterId, StoryBundlesManifest before, std::stop_token token) const
{
    const auto path = PlaceOf(storyId);
    const auto lock = co_await WaitForLock(path, 10s, token);
    auto list = ReadOwn(storyId).List();
    if (chapterId == OfAllChapters)
        list.CommonBundles = before.CommonBundles;
    // A chapter that `before` doesn't have just goes. One that it has returns at the end of the
    // list, whatever its place was.
    std::erase_if(list.ChapterBundles, [=](const auto& chapter) { return chapter.ChapterId == chapterId; });
    if (const auto* chapter = FindChapter(before, chapterId))
        list.ChapterBundles.push_back(*chapter);
    WriteFile(path, Json::Write(list));
}

Task<> StoryLists::TakeEntries(int storyId, Entries known, std::stop_token token) const
{
    if (known.empty())
        co_return;
    const auto path = PlaceOf(storyId);
    const auto lock = co_await WaitForLock(path, 10s, token);
    auto list = ReadOwn(storyId).List();
    auto made = _order->Made(PathOf(storyId));
    const auto take = [&](std::vector<AssetBundlesData>& bundles) {
        for (auto& bundle : bundles)
            if (const auto entry = known.find(bundle.Url); entry != known.end()) {
                // Both folders and the old reading are looked up while `bundle` still has its
                // former address; the last statement of the loop replaces it.
                const auto from = JobFolders::FolderOf(_workplace->OutputFolder(), bundle),
                           to = JobFolders::FolderOf(_workplace->OutputFolder(), entry->second);
                QDir(to).removeRecursively(); // what lies there may never have been published
                // A rename neither replaces a filled folder nor creates parents, so the target is
                // cleared and its parent made first.
                QDir().mkpath(QFileInfo(to).path());
                QDir().rename(from, to);
                made.Entries.insert_or_assign(entry->second.Url, made.Of(bundle.Url));
                bundle = entry->second;
            }
    };
    take(list.CommonBundles);
    for (auto& chapter : list.ChapterBundles)
        take(chapter.AssetBundles);
    ManifestManager::UpdateFolderVersions(list);
    _order->NoteMade(PathOf(storyId), made);
    WriteFile(path, Json::Write(list));
}

Task<> StoryLists::NotePublished(int storyId, std::set<QString> urls, std::stop_token token) const
{
    const auto lock = co_await WaitForLock(PlaceOf(storyId), 10s, token);
    auto made = _order->Made(PathOf(storyId));
    // An address without a reading gets a fresh one here; FollowList then drops those that needn't
    // stay beside the list.
    for (const auto& url : urls)
        made.Entries[url].IsPublished = true;
    ManifestManager::FollowList(made, ReadOwn(storyId).List());
    _order->NoteMade(PathOf(storyId), made);
}

} // namespace Code
