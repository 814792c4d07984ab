#pragma once

#include "content/bundles/StoryBundles.h"

namespace Code {

class BundledFilms;
class BundleFetcher;
class BundleWaits;

// Brings the pictures and sounds of a story and its chapter, in the order in which their reader comes to see and hear
// them.
class BundlesAhead
{
public:
    void Construct(BundleFetcher& fetcher, BundleWaits& waits, BundledFilms& films, StoryManifests& manifests,
        BundleAddresses& addresses, const BundleCache& cache);

    // Somebody opens these, whether they are here already or not, and comes to the assets in this order.
    void Open(const BundleEntries& entries, const std::vector<QString>& assets = {}) const;
    // They may leave, and come to the assets in this order by now.
    void KeepLongest(const BundleEntries& entries, const std::vector<QString>& assets) const;
    // `assets` are named by the slides. Ends when the pictures among the first `needed` of them are there, or don't
    // come; all else comes while the player reads.
    Task<> Bring(std::shared_ptr<StoryBundles> story, std::shared_ptr<ChapterBundles> chapter,
        std::vector<QString> assets, size_t needed, Progress progress, std::stop_token token);

private:
    std::vector<QString> FilesOf(BundleEntries entries, const std::vector<QString>& assets) const;
    struct Expected
    {
        std::shared_ptr<BundleFiles> Of;
        AssetBundlesData Entry;
    };
    Task<> FetchRest(std::shared_ptr<StoryBundles> story, std::shared_ptr<ChapterBundles> chapter,
        std::vector<Expected> next, std::stop_token token);
    // What couldn't be had is tried again as long as others come.
    Task<> FetchMissing(std::shared_ptr<BundleFiles> files, std::stop_token token);
    // So that the story can be read in it when it is opened again.
    Task<> FetchNewer(std::shared_ptr<StoryBundles> story, std::stop_token token);
    Task<bool> FetchEach(BundleEntries entries, std::stop_token token);

    BundleFetcher* _fetcher = nullptr;
    BundleWaits* _waits = nullptr;
    BundledFilms* _films = nullptr;
    StoryManifests* _manifests = nullptr;
    BundleAddresses* _addresses = nullptr;
    const BundleCache* _cache = nullptr;
};

} // namespace Code
