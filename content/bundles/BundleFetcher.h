#pragma once

#include "content/Underway.h"
#include "content/bundles/StoryBundles.h"
#include "platform/Event.h"
#include "platform/Progress.h"

namespace Code {

class BundleAddresses;
class BundleDownloads;

// Fetches bundles, three at a time, each to be found as soon as it has come.
class BundleFetcher
{
public:
    void Construct(BundleDownloads& downloads, BundleAddresses& addresses);

    Event<> Came; // one of those that were fetched

    // Whoever wants what is on its way already waits for it.
    Task<Shared<Bundle>> Download(AssetBundlesData entry, std::stop_token token, int attempts, Progress progress = {});
    // What can't be had comes back. Nobody waits for each to fail: after three in a row, or one text, those that are
    // left come back before them.
    Task<BundleEntries> Fetch(
        std::shared_ptr<BundleFiles> files, BundleEntries entries, Progress progress, std::stop_token token);
    // False when the original's are missing.
    Task<bool> FetchTexts(
        std::shared_ptr<BundleFiles> files, BundleEntries entries, Progress progress, std::stop_token token);
    // Whether the bundle isn't asked for any more in this run of the game.
    bool IsGivenUp(const AssetBundlesData& entry) const;

private:
    struct Batch;
    Task<> FetchNext(std::shared_ptr<Batch> batch, std::stop_token token);

    BundleDownloads* _downloads = nullptr;
    BundleAddresses* _addresses = nullptr;
    Underway _underway;
};

} // namespace Code
