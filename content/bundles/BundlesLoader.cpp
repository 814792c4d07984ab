/*
 * Resets the bundles of the menu, outfits and posters, and reads the lists of what there is.
 * Everything is unloaded before the first list is asked for.
 */
#include "content/bundles/BundlesLoader.h"

#include "content/IAssetBundleService.h"
#include "content/bundles/MenuAssetBundlesService.h"
#include "content/bundles/OutfitAssetBundlesService.h"
#include "content/bundles/PosterAssetBundlesService.h"
#include "content/bundles/StoryManifests.h"

namespace Code {

void BundlesLoader::Construct(IAssetBundleService& stories, MenuAssetBundlesService& menu,
    OutfitAssetBundlesService& outfits, PosterAssetBundlesService& posters, StoryManifests& manifests)
{
    _stories = &stories;
    _menu = &menu;
    _outfits = &outfits;
    _posters = &posters;
    _manifests = &manifests;
}

Task<> BundlesLoader::InitializeAssetBundles(ContextProgress progress)
{
    Report(progress, 0, "clearing cache");
    _menu->UnloadAssetBundles();
    _outfits->UnloadAssetBundles();
    _posters->UnloadAssetBundles();
    Report(progress, 0.2F, "initialize assets");
    // Asked for before the wait for the menu's catalogue but awaited after it, so 0.8 is reported
    // while the stories may still be under way.
    const auto stories = _stories->InitializeAssetBundles({});
    co_await _menu->CatalogueRead();
    Report(progress, 0.8F, "initialize assets");
    co_await stories;
    Report(progress, 1, "stories manifest: ready");
}

Task<> BundlesLoader::ReadListsAnew()
{
    return WhenAll(std::vector{_menu->RenewCatalogue(), _manifests->LoadStoriesManifest({})});
}

void BundlesLoader::ForgetSpareLists()
{
    // Nothing is read here: both catalogues are only marked as outdated, and the lists of menu and
    // stories stay as they are.
    _outfits->OutdateCatalogue();
    _posters->OutdateCatalogue();
}

} // namespace Code
