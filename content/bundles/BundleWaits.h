#pragma once

#include "content/Underway.h"
#include "content/bundles/StoryBundles.h"
#include "platform/Container.h"
#include "platform/Event.h"
#include "platform/Progress.h"

namespace Code {

class BundleFetcher;

// How long a reader waits for pictures and sounds: until they are there, or nothing comes. A story opens without them.
// Who has waited in vain waits no more until something has come.
class BundleWaits : public IInitializable
{
public:
    void Construct(BundleFetcher& fetcher) { _fetcher = &fetcher; }
    void Initialize() override;

    Task<> FetchPictures(
        std::shared_ptr<BundleFiles> files, BundleEntries pictures, Progress progress, std::stop_token token);
    // False, and called off, when they don't all come within the seconds that an opening takes anyway.
    Task<bool> FetchInTime(BundleEntries entries, std::stop_token token);
    // For something that is wanted before its turn. It comes also when whoever waited has given up.
    Task<> FetchEvenIfLate(std::shared_ptr<BundleFiles> files, BundleEntries entries, std::stop_token token);
    // Until nothing of that kind is on its way: two that come at once take twice as long.
    Task<> UntilNobodyWaits(std::stop_token token) const
    {
        return WaitUntil([this] { return _wanted == 0; }, std::move(token));
    }

private:
    // Fetches bundles to the end, also when nobody waits for them any more.
    ComingBundles Begin(
        std::shared_ptr<BundleFiles> files, BundleEntries entries, Progress progress, std::stop_token token);
    Task<> FetchOrMiss(
        std::shared_ptr<BundleFiles> files, BundleEntries entries, Progress progress, std::stop_token token);
    Task<BundleEntries> FetchOnce(std::shared_ptr<BundleFiles> files, BundleEntries entries, std::stop_token token);

    BundleFetcher* _fetcher = nullptr;
    Underway _underway;
    int _wanted = 0;
    bool _isInVain = false; // since somebody gave up waiting nothing has come
    Subscription _arrivals;
};

} // namespace Code
