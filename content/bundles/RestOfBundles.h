#pragma once

#include "content/bundles/StoryBundles.h"

namespace Code {

class BundledFilms;
class BundleFetcher;
class StoryManifests;

// Fetches what a story and its chapter began without, while the player reads.
class RestOfBundles
{
public:
    void Construct(BundleFetcher& fetcher, BundledFilms& films, StoryManifests& manifests);

    // `goOn` is called when the chapter's are there, or when the reader goes on without them.
    Task<> Fetch(std::shared_ptr<StoryBundles> story, std::shared_ptr<ChapterBundles> chapter,
        std::function<void()> goOn, std::stop_token token);

private:
    // What can't be had is tried again as long as others come.
    Task<> FetchRestOf(std::shared_ptr<BundleFiles> files, std::stop_token token);
    // So that the story can be read in it when it is opened again.
    Task<> FetchNewer(std::shared_ptr<StoryBundles> story, std::stop_token token);
    Task<bool> FetchEach(BundleEntries entries, std::stop_token token);

    BundleFetcher* _fetcher = nullptr;
    BundledFilms* _films = nullptr;
    StoryManifests* _manifests = nullptr;
};

} // namespace Code
