/*
 * Lets a reader wait for bundles for a limited time, while the fetching itself is left to
 * BundleFetcher. Begin starts a fetch and notes when it was last heard of, and the waiting methods
 * watch that or a fixed limit. They share _isInVain: once a wait was useless, later ones get no
 * patience, until the fetcher's Came clears it.
 */
#include "content/bundles/BundleWaits.h"

#include "content/bundles/BundleFetcher.h"
#include "platform/SettledWithin.h"

#include <QScopeGuard>

namespace Code {

namespace {

constexpr Seconds UntilItBeginsWithout = 3s; // pictures of which nothing comes
constexpr Seconds UntilAPictureIsMissed = 8s;
constexpr Seconds MostForACorrection = 5s, UntilItsPaceIsKnown = 2s;

} // namespace

void BundleWaits::Initialize()
{
    _arrivals = _fetcher->Came.Subscribe([this] { _isInVain = false; });
}

ComingBundles BundleWaits::Begin(
    std::shared_ptr<BundleFiles> files, BundleEntries entries, Progress progress, std::stop_token token)
{
    const auto now = [] { return FrameLoop::Current().RealTime(); };
    // Starts at the present, so that patience runs from the beginning even if no progress is ever
    // reported. It is shared because the fetch can outlast this call.
    const auto heardAt = std::make_shared<Seconds>(now());
    const auto tell = [=](float part) {
        *heardAt = now();
        Report(progress, part);
    };
    return files->First.emplace_back(
        ComingBundles{FetchOrMiss(files, std::move(entries), tell, std::move(token)), heardAt});
}

Task<> BundleWaits::FetchOrMiss(
    std::shared_ptr<BundleFiles> files, BundleEntries entries, Progress progress, std::stop_token token)
{
    // Miss belongs to the task: once it is done without failing, files->Missing is complete, on
    // which FetchInTime relies.
    files->Miss(co_await _fetcher->Fetch(files, std::move(entries), std::move(progress), std::move(token)));
}

Task<> BundleWaits::FetchPictures(
    std::shared_ptr<BundleFiles> files, BundleEntries pictures, Progress progress, std::stop_token token)
{
    const auto coming = Begin(std::move(files), std::move(pictures), std::move(progress), token);
    const Seconds patience = _isInVain ? 0s : UntilItBeginsWithout;
    co_await WaitUntil([&] { return coming.IsOver(patience); }, token);
    // Leaving with the fetch unfinished means that the wait was given up. A finished one leaves
    // the flag as it is.
    _isInVain |= !coming.Fetching.IsDone();
}

Task<bool> BundleWaits::FetchInTime(BundleEntries entries, std::stop_token token)
{
    Routine fetching;
    const auto files = std::make_shared<BundleFiles>();
    const auto begun = FrameLoop::Current().RealTime();
    const auto part = std::make_shared<float>(0);
    const auto coming = Begin(files, std::move(entries), [part](float now) { *part = now; }, fetching.Restart());
    const auto isInTime = SettledWithin(_isInVain ? 0s : MostForACorrection, coming.Fetching, token);
    const auto isTooSlow = [&] {
        const auto passed = FrameLoop::Current().RealTime() - begun;
        // The part must keep up with the share of the five seconds that has passed: 0.4 after two
        // seconds, 0.6 after three. With 0.35 after two it stops waiting.
        return passed >= UntilItsPaceIsKnown && *part < passed / MostForACorrection;
    };
    co_await WaitUntil([&] { return isInTime.IsDone() || coming.IsOver(UntilItBeginsWithout) || isTooSlow(); }, token);
    // Being merely too slow isn't in vain, since something did come.
    _isInVain |= coming.IsOver(UntilItBeginsWithout) && !coming.Fetching.IsDone();
    co_return coming.Fetching.IsDone() && !coming.Fetching.IsFailed() && files->Missing.empty();
}

Task<> BundleWaits::FetchEvenIfLate(std::shared_ptr<BundleFiles> files, BundleEntries entries, std::stop_token token)
{
    std::erase_if(entries, [&](const auto& entry) { return files->Bundles.Get(entry) || _fetcher->IsGivenUp(entry); });
    // FetchOnce takes its key from the first entry, so the list mustn't be empty there.
    if (entries.empty())
        co_return;
    // Asked before the new attempt, which may itself mark entries as missing.
    const bool wasMissing = std::ranges::any_of(entries, [&](const auto& entry) { return files->IsMissing(entry); });
    const auto fetching = FetchOnce(files, entries, token);
    // Already missed once: it is fetched again, but nobody is kept waiting.
    if (wasMissing)
        co_return Forget(fetching);
    co_await SettledWithin(_isInVain ? 0s : UntilAPictureIsMissed, fetching, token);
    // Assigned, not added: a complete success also clears the flag. Result is read only when the
    // task is done and hasn't failed.
    _isInVain = !fetching.IsDone() || fetching.IsFailed() || !fetching.Result().empty();
}

// Many pictures of one bundle may be wanted at once.
Task<BundleEntries> BundleWaits::FetchOnce(
    std::shared_ptr<BundleFiles> files, BundleEntries entries, std::stop_token token)
{
    const auto name = entries.front().Url;
    // When the wait ends, Fetch drops what has come meanwhile, so a second asker doesn't load it
    // again.
    co_await _underway.UntilEnded(name, token);
    ++_wanted;
    // Counts down also when the fetch throws or is cancelled; otherwise UntilNobodyWaits would
    // wait forever.
    const auto end = qScopeGuard([this] { --_wanted; });
    const auto missing = co_await _underway.Begin(name, _fetcher->Fetch(files, entries, {}, token));
    files->Miss(missing);
    co_return missing;
}

} // namespace Code
