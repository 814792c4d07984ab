#pragma once

#include "content/bundles/BundleEditions.h"
#include "content/bundles/BundleEntries.h"
#include "platform/Progress.h"
#include "platform/Task.h"
#include "story/model/Models.h"

namespace Code {

class BundleAddresses;

using StoryEdition = BundleEditions::Edition<StoryBundlesManifest>;

// Which bundles there are: the list of all stories, read each time the menu loads, and the list of each story.
class StoryManifests
{
public:
    void Construct(BundleAddresses& addresses, BundleDownloads& downloads, BundleEditions& editions);

    // If it can't be had, the last one stays.
    Task<> LoadStoriesManifest(ContextProgress progress, std::stop_token token = {});
    // The newest one. Null when the story has none, or when it can't be had.
    Task<Shared<StoryBundlesManifest>> LoadStoryBundlesManifest(
        int storyId, bool isRepeatAfterFailed, Progress progress, std::stop_token token);

    // In which edition the story is read, when `newest` is its list. `fetch` gets what the device lacks of that.
    Task<StoryEdition> ChooseEdition(
        Shared<StoryBundlesManifest> newest, std::function<Task<bool>(BundleEntries)> fetch, std::stop_token token);
    // It is read in this one from now on.
    Task<> TakeEdition(Shared<StoryBundlesManifest> manifest);

private:
    QString AddressOf(int storyId) const; // empty, and logged, when it has none
    ListedBundles NameBundles(const StoryBundlesManifest& manifest, const StoryBundlesManifest& newest) const;

    BundleAddresses* _addresses = nullptr;
    BundleDownloads* _downloads = nullptr;
    BundleEditions* _editions = nullptr;
    std::optional<AssetBundlesManifest> _manifest;
};

} // namespace Code
