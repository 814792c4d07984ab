#pragma once

#include "content/bundles/StoryBundles.h"

namespace Code {

class BundledFilms;
class BundleFetcher;

// Fetches what a story and its chapter began without, while the player reads.
class RestOfBundles
{
public:
    void Construct(BundleFetcher& fetcher, BundledFilms& films);

    // `goOn` is called when the chapter's are there, or when the reader goes on without them.
    Task<> Fetch(std::shared_ptr<StoryBundles> story, std::shared_ptr<ChapterBundles> chapter,
        std::function<void()> goOn, std::stop_token token);

private:
    // What can't be had is tried again as long as others come.
    Task<> FetchRestOf(std::shared_ptr<BundleFiles> files, std::stop_token token);

    BundleFetcher* _fetcher = nullptr;
    BundledFilms* _films = nullptr;
};

} // namespace Code
