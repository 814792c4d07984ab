#include "content/bundles/RestOfBundles.h"

#include "content/bundles/BundleFetcher.h"
#include "content/bundles/BundledFilms.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"

namespace Code {

namespace {

constexpr Seconds UntilItGoesOnWithoutRest = 20s;
constexpr Seconds UntilFirstAreGaps = 8s;

} // namespace

void RestOfBundles::Construct(BundleFetcher& fetcher, BundledFilms& films)
{
    _fetcher = &fetcher;
    _films = &films;
}

Task<> RestOfBundles::Fetch(std::shared_ptr<StoryBundles> story, std::shared_ptr<ChapterBundles> chapter,
    std::function<void()> goOn, std::stop_token token)
{
    auto first = chapter->First;
    first.insert(first.end(), story->First.begin(), story->First.end());
    for (const auto& coming : first)
        co_await WaitUntil([&] { return coming.IsOver(UntilFirstAreGaps); }, token);
    Log::Info("Lazy bundles list: " + NamesOf(chapter->Rest));
    const auto rest = FetchRestOf(chapter, token);
    co_await SettledWithin(UntilItGoesOnWithoutRest, rest, token);
    goOn();
    co_await rest;
    co_await FetchRestOf(story, token);
    for (const auto& coming : first)
        co_await Settled(coming.Fetching);
    for (Seconds pause = 10s; !chapter->Missing.empty() || !story->Missing.empty(); pause *= 2) {
        co_await DelayRealtime(pause, token);
        co_await FetchRestOf(chapter, token);
        co_await FetchRestOf(story, token);
    }
    Log::Info("Load lazy bundles complete");
    co_await _films->FetchAll(story, chapter, token);
}

Task<> RestOfBundles::FetchRestOf(std::shared_ptr<BundleFiles> files, std::stop_token token)
{
    for (size_t before = SIZE_MAX;;) {
        Append(files->Missing, co_await _fetcher->Fetch(files, files->Rest, {}, token));
        files->Rest.clear();
        const auto missing = co_await _fetcher->Fetch(files, std::exchange(files->Missing, {}), {}, token);
        Append(files->Missing, missing);
        std::erase_if(files->Missing, [this](const auto& entry) { return _fetcher->IsGivenUp(entry); });
        if (files->Missing.empty() || files->Missing.size() >= std::exchange(before, files->Missing.size()))
            co_return;
    }
}

} // namespace Code
