#pragma once

#include "platform/FrameLoop.h"
#include "platform/Progress.h"
#include "platform/Task.h"

namespace Code {

class IAssetBundleService;
class MenuAssetBundlesService;
class OutfitAssetBundlesService;
class PosterAssetBundlesService;
class StoryManifests;

// What the menu begins with where the content comes in bundles.
class BundleLists
{
public:
    void Construct(IAssetBundleService& stories, MenuAssetBundlesService& menu, OutfitAssetBundlesService& outfits,
        PosterAssetBundlesService& posters, StoryManifests& manifests);
    // Begins with it while the player logs in: it is the same for everybody.
    void AskAhead();
    // Lets go of all bundles, and reads anew which stories there are. Outfits and posters read their own catalogues,
    // since the menu opens without them.
    Task<> InitializeAssetBundles(ContextProgress progress);
    // What has been published since. All that is open stays so.
    Task<> ReadListsAnew();
    // Whoever needs outfits or posters next reads their catalogue anew.
    void ForgetSpareLists();

private:
    IAssetBundleService* _stories = nullptr;
    MenuAssetBundlesService* _menu = nullptr;
    OutfitAssetBundlesService* _outfits = nullptr;
    PosterAssetBundlesService* _posters = nullptr;
    StoryManifests* _manifests = nullptr;
    std::optional<Task<>> _reading;
    Seconds _askedAt{};
};

} // namespace Code
