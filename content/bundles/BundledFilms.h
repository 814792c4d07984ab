#pragma once

#include "content/bundles/StoryBundles.h"

namespace Code {

class BundleFetcher;

// The films of a story's scenes. Each lies in a bundle of its own, and is played from a file beside that.
class BundledFilms
{
public:
    void Construct(BundleFetcher& fetcher) { _fetcher = &fetcher; }

    // Fetches the chapter's films to the device, but keeps none in memory: each is seen once.
    Task<> FetchAll(
        std::shared_ptr<StoryBundles> story, std::shared_ptr<ChapterBundles> chapter, std::stop_token token);
    // The file's path; null when the slide has none, or the device no room for it.
    Task<QString> Unpack(std::shared_ptr<StoryBundles> story, int slideId, std::stop_token token);

private:
    BundleFetcher* _fetcher = nullptr;
};

} // namespace Code
