#pragma once

#include "content/bundles/BundleManifests.h"
#include "platform/Progress.h"
#include "platform/Task.h"
#include "story/model/Models.h"

namespace Code {

class BundleAddresses;
class BundleCache;
class BundleDownloads;

// Which bundles there are: the list of all stories, read each time the menu loads, and the list of each story.
class StoryManifests
{
public:
    void Construct(BundleAddresses& addresses, BundleDownloads& downloads, BundleCache& cache);

    // If it can't be had, the last one stays.
    Task<> LoadStoriesManifest(ContextProgress progress, std::stop_token token = {});
    // Null when the story has none, or when it can't be had.
    Task<Shared<StoryBundlesManifest>> LoadStoryBundlesManifest(
        int storyId, bool isRepeatAfterFailed, Progress progress, std::stop_token token);

private:
    // Deletes the bundles that a new list no longer names from the device.
    void ForgetOldBundles(const StoryBundlesManifest& manifest) const;

    BundleAddresses* _addresses = nullptr;
    BundleDownloads* _downloads = nullptr;
    BundleCache* _cache = nullptr;
    std::optional<AssetBundlesManifest> _manifest;
};

} // namespace Code
