/*
 * Registers the classes of the bundled content with the container. Four services are bound as
 * IAssetSource, so that a name can be looked for in several kinds of bundles through one
 * interface, as FindInBundles does.
 */
#include "content/bundles/BundlesBindings.h"

#include "content/bundles/AssetBundleService.h"
#include "content/bundles/BundleAddresses.h"
#include "content/bundles/BundleDownloads.h"
#include "content/bundles/BundleEditions.h"
#include "content/bundles/BundleFetcher.h"
#include "content/bundles/BundleLists.h"
#include "content/bundles/BundleWaits.h"
#include "content/bundles/BundledFilms.h"
#include "content/bundles/BundledTexts.h"
#include "content/bundles/BundlesAhead.h"
#include "content/bundles/MenuAssetBundlesService.h"
#include "content/bundles/OutfitAssetBundlesService.h"
#include "content/bundles/PosterAssetBundlesService.h"
#include "content/bundles/StoryManifests.h"
#include "platform/Container.h"

namespace Code {

void BindBundles(Container& app)
{
    app.Bind<MenuAssetBundlesService>().As<IMenuAssetBundlesService, IAssetSource>();
    app.Bind<OutfitAssetBundlesService>().As<IOutfitAssetBundlesService, IAssetSource>();
    // Bound only as a source of assets, while the other three sources have an interface of their
    // own as well.
    app.Bind<PosterAssetBundlesService>().As<IAssetSource>();
    app.Bind<AssetBundleService>().As<IAssetBundleService, IAssetSource>();
    // From here on no interface is named: such classes are taken as they are, like BundleFetcher
    // in BundlesAhead::Construct.
    app.Bind<AssetBundlesManifestDownloader>();
    app.Bind<AssetBundleDownloader>();
    app.Bind<BundleAddresses>();
    app.Bind<BundleCache>();
    app.Bind<BundleDownloads>();
    app.Bind<BundleEditions>();
    app.Bind<BundleFetcher>();
    app.Bind<BundleWaits>();
    app.Bind<BundledTexts>();
    app.Bind<BundledFilms>();
    app.Bind<BundlesAhead>();
    app.Bind<StoryManifests>();
    app.Bind<BundleLists>();
}

} // namespace Code
