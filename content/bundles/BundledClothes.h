#pragma once

#include "content/bundles/StoryBundles.h"
#include "platform/Progress.h"

namespace Code {

class BundleWaits;
class WardrobeSaves;

// The clothes of a story: those that its reader sees first come first, the others behind.
class BundledClothes
{
public:
    void Construct(BundleWaits& waits, WardrobeSaves& saves);
    // Waits for the clothes that are worn on these slides, or for all when no slides are named.
    Task<> Fetch(std::shared_ptr<StoryBundles> story, std::shared_ptr<ChapterBundles> chapter, std::vector<int> slides,
        Progress progress, std::stop_token token);

private:
    BundleWaits* _waits = nullptr;
    WardrobeSaves* _saves = nullptr;
};

} // namespace Code
