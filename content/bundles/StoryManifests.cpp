/*
 * Finds out which bundles a story has and in which edition it is read. LoadStoriesManifest comes
 * first: the address of a story's own list is looked up in what it stored, and without it
 * AddressOf only logs and returns nothing. The list that is then downloaded goes to ChooseEdition,
 * or to TakeEdition, which hand it to the editions together with a function that names its
 * bundles.
 */
#include "content/bundles/StoryManifests.h"

#include "content/bundles/BundleAddresses.h"
#include "platform/Log.h"

namespace Code {

namespace {

// In which chapters of the newest list a chapter is read by now: the studio may have made new ones of its parts.
std::vector<int> FindParts(
    const ChapterBundlesData& chapter, const StoryBundlesManifest& list, const StoryBundlesManifest& newest)
{
    // Say chapter 7 had slides 1 to 40, and the newest list has 7 with 1 to 20 and a new 12 with
    // 21 to 40: the parts are 7 and 12. If 12 also began at slide 1, it would overlap what is left
    // of 7 and not count. When both lists are the same, a chapter has only itself.
    std::vector parts{chapter.ChapterId};
    const auto* rest = FindChapter(newest, chapter.ChapterId);
    for (const auto& other : newest.ChapterBundles)
        if (!FindChapter(list, other.ChapterId) && other.Slides.HasAnyOf(chapter.Slides) &&
            !(rest && other.Slides.HasAnyOf(rest->Slides))) // else each chapter numbers its slides from 1
            parts.push_back(other.ChapterId);
    return parts;
}

} // namespace

void StoryManifests::Construct(BundleAddresses& addresses, BundleDownloads& downloads, BundleEditions& editions)
{
    _addresses = &addresses;
    _downloads = &downloads;
    _editions = &editions;
}

Task<> StoryManifests::LoadStoriesManifest(ContextProgress progress, std::stop_token token)
{
    Report(progress, 0.1F, "stories manifest: loading");
    auto manifest =
        co_await _downloads->DownloadList<AssetBundlesManifest>(_addresses->Of("AssetBundlesManifest.json"), token);
    if (!manifest)
        co_return Report(progress, 1, "stories manifest: json is empty");
    // Replaced only here, after the check, so a failed download leaves the former list in place.
    _manifest = std::move(manifest);
    Report(progress, 1, "stories manifest: ready");
}

QString StoryManifests::AddressOf(int storyId) const
{
    if (!_manifest) {
        Log::Error("AssetBundleManifest not loaded!");
        return {};
    }
    const auto entry = std::ranges::find(_manifest->StoryManifestos, storyId, &StoryManifest::StoryId);
    // An entry without an address counts as no entry.
    if (entry != _manifest->StoryManifestos.end() && !entry->Url.isEmpty())
        return _addresses->Of(entry->Url);
    Log::Error(QString("Story manifest not found! StoryId: %1").arg(storyId));
    return {};
}

Task<Shared<StoryBundlesManifest>> StoryManifests::LoadStoryBundlesManifest(
    int storyId, bool isRepeatAfterFailed, Progress progress, std::stop_token token)
{
    const auto address = AddressOf(storyId);
    if (address.isEmpty()) {
        Report(progress, 1);
        co_return nullptr;
    }
    DownloadEffort effort{.IsTold = false, .IsOfEdition = true};
    // The first try makes a single attempt; a repeat after a failure keeps the default number.
    if (!isRepeatAfterFailed)
        effort.Attempts = 1;
    auto manifest = co_await _downloads->DownloadList<StoryBundlesManifest>(address, token, effort);
    co_return manifest ? std::make_shared<const StoryBundlesManifest>(std::move(*manifest)) : nullptr;
}

ListedBundles StoryManifests::NameBundles(
    const StoryBundlesManifest& manifest, const StoryBundlesManifest& newest) const
{
    ListedBundles named;
    const auto add = [&](const AssetBundlesData& entry, const QString& group) {
        named.push_back({_addresses->Of(entry.Url), QString::number(entry.LastVersion), entry.BundleName, group});
    };
    for (const auto& entry : manifest.CommonBundles)
        add(entry, entry.BundleType);
    for (const auto& chapter : manifest.ChapterBundles)
        for (const int part : FindParts(chapter, manifest, newest))
            for (const auto& entry : chapter.AssetBundles)
                add(entry, entry.BundlePriority + QString::number(part));
    return named;
}

Task<StoryEdition> StoryManifests::ChooseEdition(
    Shared<StoryBundlesManifest> newest, std::function<Task<bool>(BundleEntries)> fetch, std::stop_token token)
{
    // Turns cache paths back into entries of the newest list, since fetch needs entries. Newest
    // and fetch are captured by value because this function is no coroutine: its locals are gone
    // when the returned task goes on.
    const auto fetchThese = [=, this](std::set<QString> paths) {
        const auto isOne = [&](const AssetBundlesData& entry) {
            return paths.contains(BundleCache::PathOf(_addresses->Of(entry.Url)));
        };
        auto entries = Select(newest->CommonBundles, isOne);
        for (const auto& chapter : newest->ChapterBundles)
            Append(entries, Select(chapter.AssetBundles, isOne));
        return fetch(std::move(entries));
    };
    // A list that somebody holds keeps its bundles, so this doesn't.
    const auto name = [this, next = std::weak_ptr(newest)](const StoryBundlesManifest& manifest) {
        // If the newest list is gone, the manifest is compared with itself, and its chapters keep
        // just their own numbers.
        const auto living = next.lock();
        return NameBundles(manifest, living ? *living : manifest);
    };
    return _editions->Choose<StoryBundlesManifest>(AddressOf(newest->StoryId), newest, name, fetchThese, token);
}

Task<> StoryManifests::TakeEdition(Shared<StoryBundlesManifest> manifest)
{
    // Compared with itself, so no chapter is named under the number of another.
    const auto name = [this](const StoryBundlesManifest& one) { return NameBundles(one, one); };
    return _editions->Take<StoryBundlesManifest>(AddressOf(manifest->StoryId), manifest, name);
}

} // namespace Code
