#pragma once

#include "platform/Progress.h"
#include "platform/Task.h"

namespace Code {

class IAssetBundleService;
class MenuAssetBundlesService;
class OutfitAssetBundlesService;
class PosterAssetBundlesService;

// What the menu begins with where the content comes in bundles.
class BundlesLoader
{
public:
    void Construct(IAssetBundleService& stories, MenuAssetBundlesService& menu, OutfitAssetBundlesService& outfits,
        PosterAssetBundlesService& posters);
    // Lets go of all bundles, and reads anew which stories there are. Outfits and posters read their own catalogues,
    // since the menu opens without them.
    Task<> InitializeAssetBundles(ContextProgress progress);

private:
    IAssetBundleService* _stories = nullptr;
    MenuAssetBundlesService* _menu = nullptr;
    OutfitAssetBundlesService* _outfits = nullptr;
    PosterAssetBundlesService* _posters = nullptr;
};

} // namespace Code
