/*
 * Reads the lists with which the menu opens, if possible before they are needed. AskAhead starts
 * the reading and keeps its task in _reading; InitializeAssetBundles takes that task over, or a
 * new one, and waits for it.
 */
#include "content/bundles/BundleLists.h"

#include "content/IAssetBundleService.h"
#include "content/bundles/MenuAssetBundlesService.h"
#include "content/bundles/OutfitAssetBundlesService.h"
#include "content/bundles/PosterAssetBundlesService.h"
#include "content/bundles/StoryManifests.h"

namespace Code {

void BundleLists::Construct(IAssetBundleService& stories, MenuAssetBundlesService& menu,
    OutfitAssetBundlesService& outfits, PosterAssetBundlesService& posters, StoryManifests& manifests)
{
    _stories = &stories;
    _menu = &menu;
    _outfits = &outfits;
    _posters = &posters;
    _manifests = &manifests;
}

void BundleLists::AskAhead()
{
    constexpr Seconds fresh = 1min;
    const auto now = FrameLoop::Current().RealTime();
    // The age counts from the start of the reading: after 40 seconds it is still used, after 70 it
    // is replaced.
    if (_reading && now - _askedAt < fresh)
        return;
    _askedAt = now;
    _menu->UnloadAssetBundles();
    _outfits->UnloadAssetBundles();
    _posters->UnloadAssetBundles();
    _reading = WhenAll(std::vector{_stories->InitializeAssetBundles({}), _menu->CatalogueRead()});
}

Task<> BundleLists::InitializeAssetBundles(ContextProgress progress)
{
    Report(progress, 0, "initialize assets");
    AskAhead();
    // AskAhead has just made sure that there is a task. Taking it out makes the next opening read
    // anew, however soon it comes.
    const auto reading = *std::exchange(_reading, std::nullopt);
    co_await reading;
    Report(progress, 1, "stories manifest: ready");
}

Task<> BundleLists::ReadListsAnew()
{
    return WhenAll(std::vector{_menu->RenewCatalogue(), _manifests->LoadStoriesManifest({})});
}

void BundleLists::ForgetSpareLists()
{
    _outfits->OutdateCatalogue();
    _posters->OutdateCatalogue();
}

} // namespace Code
