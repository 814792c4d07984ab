/*
 * Brings the remaining bundles of a story and its chapter in order of need: the first ones, the
 * chapter's rest, the story's rest, repeats of what failed, films, and last a newer edition. Files
 * move from Rest to Missing when they can't be had, and leave Missing when they come or are given
 * up. The reader is let go on early in this order, by goOn.
 */
#include "content/bundles/RestOfBundles.h"

#include "content/bundles/BundleFetcher.h"
#include "content/bundles/BundledFilms.h"
#include "content/bundles/StoryManifests.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"

namespace Code {

namespace {

constexpr Seconds UntilItGoesOnWithoutRest = 20s;
constexpr Seconds UntilFirstAreGaps = 8s;

} // namespace

void RestOfBundles::Construct(BundleFetcher& fetcher, BundledFilms& films, StoryManifests& manifests)
{
    _fetcher = &fetcher;
    _films = &films;
    _manifests = &manifests;
}

Task<> RestOfBundles::Fetch(std::shared_ptr<StoryBundles> story, std::shared_ptr<ChapterBundles> chapter,
    std::function<void()> goOn, std::stop_token token)
{
    auto first = chapter->First;
    first.insert(first.end(), story->First.begin(), story->First.end());
    // Done, or silent for 8 seconds, is enough here: a stalled download must not hold up the rest.
    for (const auto& coming : first)
        co_await WaitUntil([&] { return coming.IsOver(UntilFirstAreGaps); }, token);
    Log::Info("Lazy bundles list: " + NamesOf(chapter->Rest));
    const auto rest = FetchRestOf(chapter, token);
    // The time limit ends only the waiting. The same task goes on and is awaited again after goOn.
    co_await SettledWithin(UntilItGoesOnWithoutRest, rest, token);
    goOn();
    co_await rest;
    co_await FetchRestOf(story, token);
    for (const auto& coming : first)
        co_await Settled(coming.Fetching);
    // Pauses of 10, 20, 40 seconds and so on. Given-up entries are dropped from Missing, so they
    // don't keep this going.
    for (Seconds pause = 10s; !chapter->Missing.empty() || !story->Missing.empty(); pause *= 2) {
        co_await DelayRealtime(pause, token);
        co_await FetchRestOf(chapter, token);
        co_await FetchRestOf(story, token);
    }
    Log::Info("Load lazy bundles complete");
    co_await _films->FetchAll(story, chapter, token);
    if (story->Newer)
        co_await FetchNewer(story, token);
}

Task<> RestOfBundles::FetchNewer(std::shared_ptr<StoryBundles> story, std::stop_token token)
{
    const auto fetch = [=, this](BundleEntries entries) { return FetchEach(std::move(entries), token); };
    co_await _manifests->ChooseEdition(story->Newer, fetch, token);
}

// They are only brought to the device.
Task<bool> RestOfBundles::FetchEach(BundleEntries entries, std::stop_token token)
{
    bool isAll = true;
    for (const auto& entry : entries)
        isAll &= co_await _fetcher->Download(entry, token, 3) != nullptr;
    co_return isAll;
}

Task<> RestOfBundles::FetchRestOf(std::shared_ptr<BundleFiles> files, std::stop_token token)
{
    for (size_t before = SIZE_MAX;;) {
        Append(files->Missing, co_await _fetcher->Fetch(files, files->Rest, {}, token));
        files->Rest.clear();
        // Missing is emptied before the wait and appended to afterwards, so entries that others
        // add meanwhile are kept.
        const auto missing = co_await _fetcher->Fetch(files, std::exchange(files->Missing, {}), {}, token);
        Append(files->Missing, missing);
        std::erase_if(files->Missing, [this](const auto& entry) { return _fetcher->IsGivenUp(entry); });
        // Stops when a round brings no gain. With 5, 3 and 3 left after three rounds, it ends
        // after the third; SIZE_MAX lets the first one pass.
        if (files->Missing.empty() || files->Missing.size() >= std::exchange(before, files->Missing.size()))
            co_return;
    }
}

} // namespace Code
