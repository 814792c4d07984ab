/*
 * Orders a chapter's bundles by the assets that its slides name, and fetches them in that order.
 * Bring waits for the pictures among the first assets, then leaves FetchRest running while the
 * player reads: the other named bundles, the remaining required ones, the retries, the films, and
 * last a newer edition. What fails is kept in the Missing list of the story or the chapter, which
 * FetchMissing empties and fills again. Construct must come first, since the other methods work
 * through the pointers it sets.
 */
#include "content/bundles/BundlesAhead.h"

#include "content/bundles/BundleAddresses.h"
#include "content/bundles/BundleFetcher.h"
#include "content/bundles/BundleWaits.h"
#include "content/bundles/BundledFilms.h"
#include "platform/DeviceRoom.h"
#include "platform/Log.h"

namespace Code {

namespace {

constexpr Seconds UntilFirstAreGaps = 8s;

} // namespace

void BundlesAhead::Construct(BundleFetcher& fetcher, BundleWaits& waits, BundledFilms& films, StoryManifests& manifests,
    BundleAddresses& addresses, const BundleCache& cache)
{
    _addresses = &addresses;
    _cache = &cache;
    _fetcher = &fetcher;
    _waits = &waits;
    _films = &films;
    _manifests = &manifests;
}

void BundlesAhead::Open(const BundleEntries& entries, const std::vector<QString>& assets) const
{
    // The paths are worked out before the worker starts, so the work there needs nothing of this
    // object.
    RunOnWorker([files = FilesOf(entries, assets)] { DeviceRoom::Shared().OpenChapter(files); });
}

void BundlesAhead::KeepLongest(const BundleEntries& entries, const std::vector<QString>& assets) const
{
    RunOnWorker([files = FilesOf(entries, assets)] { DeviceRoom::Shared().KeepLongest(files); });
}

// Texts come first: without them there is nothing to read.
std::vector<QString> BundlesAhead::FilesOf(BundleEntries entries, const std::vector<QString>& assets) const
{
    // Places count from 1, which leaves 0 to the texts, and a bundle keeps its first place: assets
    // in bundles a, b, a give a 1 and b 2. Bundles that no asset names come last, in the order
    // they had.
    std::map<QString, size_t> order;
    for (const auto& asset : assets)
        order.try_emplace(BundleOf(asset), order.size() + 1);
    std::ranges::stable_sort(entries, {}, [&](const AssetBundlesData& entry) {
        const auto known = order.find(entry.BundleName.toLower());
        return IsText(entry) ? 0 : known == order.end() ? SIZE_MAX : known->second;
    });
    ListedBundles named;
    for (const auto& entry : entries)
        named.push_back({_addresses->Of(entry.Url), QString::number(entry.LastVersion)});
    return _cache->FilesOf(named);
}

Task<> BundlesAhead::Bring(std::shared_ptr<StoryBundles> story, std::shared_ptr<ChapterBundles> chapter,
    std::vector<QString> assets, size_t needed, Progress progress, std::stop_token token)
{
    std::map<QString, Expected> left; // by name
    // The chapter's entries go in first, so they win where a story's bundle has the same name.
    for (const auto& entry : chapter->Data.AssetBundles)
        left.try_emplace(entry.BundleName.toLower(), chapter, entry);
    for (const auto& entry : story->Manifest->CommonBundles)
        left.try_emplace(entry.BundleName.toLower(), story, entry);
    auto open = chapter->Data.AssetBundles;
    Append(open, story->Manifest->CommonBundles);
    Open(open, assets);
    _fetcher->TryRoomAgain();
    BundleEntries ofChapter, ofStory;
    std::vector<Expected> next;
    // Extracting takes the bundle out, so each is asked for once, however many assets lie in it.
    // With `needed` 3 and assets in bundles a, b, a, c, the pictures in a and b are waited for,
    // the second a finds nothing, and c comes later. Sounds come later even when they are among
    // the first.
    for (size_t i = 0; i < assets.size(); ++i)
        if (const auto one = left.extract(BundleOf(assets[i])); one && i < needed && !IsSound(one.mapped().Entry))
            (one.mapped().Of == chapter ? ofChapter : ofStory).push_back(one.mapped().Entry);
        else if (one)
            next.push_back(one.mapped());
    co_await WhenAll(std::vector{
        _waits->FetchPictures(chapter, ofChapter, progress, token), _waits->FetchPictures(story, ofStory, {}, token)});
    Report(progress, 1);
    Forget(FetchRest(story, chapter, std::move(next), token));
}

// One after the other: what is seen next mustn't share the line with what is seen later.
Task<> BundlesAhead::FetchRest(std::shared_ptr<StoryBundles> story, std::shared_ptr<ChapterBundles> chapter,
    std::vector<Expected> next, std::stop_token token)
{
    const auto first = chapter->First;
    for (const auto& coming : first)
        co_await WaitUntil([&] { return coming.IsOver(UntilFirstAreGaps); }, token);
    for (bool isAway = false; const auto& [files, entry] : next) {
        co_await _waits->UntilNobodyWaits(token);
        const auto missing = co_await _fetcher->FetchAhead(files, {entry}, token);
        files->Miss(missing);
        // If two bundles fail and the third comes, the two are tried again right after it, before
        // the fourth.
        const bool wasAway = std::exchange(isAway, !missing.empty());
        if (wasAway && !isAway) { // the reader comes first to what was missed
            co_await FetchMissing(chapter, token);
            co_await FetchMissing(story, token);
        }
    }
    const auto isLeft = [](const AssetBundlesData& entry) {
        return IsRequired(entry) && !IsText(entry) && !Is(entry.ContentType, ContentType::VideoClip) &&
               !ComesWhenSeen(entry);
    };
    chapter->Miss(co_await _fetcher->FetchAhead(chapter, Select(chapter->Data.AssetBundles, isLeft), token));
    story->Miss(co_await _fetcher->FetchAhead(story, Select(story->Manifest->CommonBundles, isLeft), token));
    // Pauses of 10, 20, 40 seconds and so on follow the rounds, even the one that empties both
    // lists.
    for (Seconds pause = 10s; !chapter->Missing.empty() || !story->Missing.empty(); pause *= 2) {
        co_await FetchMissing(chapter, token);
        co_await FetchMissing(story, token);
        co_await DelayRealtime(pause, token);
    }
    Log::Info("Load lazy bundles complete");
    co_await _films->FetchAll(story, chapter, token);
    if (story->Newer)
        co_await FetchNewer(story, token);
}

Task<> BundlesAhead::FetchMissing(std::shared_ptr<BundleFiles> files, std::stop_token token)
{
    // Another round follows only if the last one left fewer: from 5 to 3 goes on, from 3 to 3
    // stops. Entries that the fetcher has given up are dropped, or they would keep the loop in
    // FetchRest going.
    for (size_t before = SIZE_MAX; !files->Missing.empty() && files->Missing.size() < before;) {
        before = files->Missing.size();
        files->Miss(co_await _fetcher->FetchAhead(files, std::exchange(files->Missing, {}), token));
        std::erase_if(files->Missing, [this](const auto& entry) { return _fetcher->IsGivenUp(entry); });
    }
}

Task<> BundlesAhead::FetchNewer(std::shared_ptr<StoryBundles> story, std::stop_token token)
{
    const auto fetch = [=, this](BundleEntries entries) { return FetchEach(std::move(entries), token); };
    co_await _manifests->ChooseEdition(story->Newer, fetch, token);
}

// They are only brought to the device.
Task<bool> BundlesAhead::FetchEach(BundleEntries entries, std::stop_token token)
{
    bool isAll = true;
    for (const auto& entry : entries) {
        co_await WaitUntil([this] { return _fetcher->HasRoom(); }, token);
        // A failure doesn't end the loop: the others are still fetched, though the answer is then
        // false.
        isAll &= co_await _fetcher->Download(entry, token, 3) != nullptr;
    }
    co_return isAll;
}

} // namespace Code
