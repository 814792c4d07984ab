/*
 * Registers the services that fetch, keep and decode content in the container, most of them under
 * the interface by which others ask for them. The settings decide whether the asset bundle
 * interfaces are served by real bundles or by single files.
 */
#include "content/ContentBindings.h"

#include "content/AnimationFilesLoaderService.h"
#include "content/AsyncAudioClipsCreateService.h"
#include "content/AsyncSpriteCreateService.h"
#include "content/AsyncTextureLoaderService.h"
#include "content/FileDelivery.h"
#include "content/LoadImageFromWebService.h"
#include "content/MainAudioSource.h"
#include "content/bundles/BundleCache.h"
#include "content/bundles/BundlesBindings.h"
#include "content/bundles/BundlesDebugService.h"
#include "platform/Container.h"
#include "platform/DeviceRoom.h"

namespace Code {

void BindContent(Container& app)
{
    // The folder and the names in it are taken from the classes that use them, so renaming one
    // there is enough.
    DeviceRoom::Shared().SetDownloads(FileCacheService::CACHE_FOLDER_NAME,
        {FileCacheService::MANIFEST_FILE, FileCacheService::MARKS_FILE, BundleCache::LISTS_FOLDER});
    app.Bind<FileCacheService>();
    app.Bind<AsyncResourceLoaderService>();
    app.Bind<CachedFiles>();
    app.Bind<FileCorrections>();
    app.Bind<LoadImageFromWebService>().As<ILoadImageFromWeb>();
    app.Bind<AsyncSpriteCreateService>().As<IAsyncSpriteCreateService>();
    app.Bind<AsyncTextureLoaderService>().As<IAsyncTextureLoaderService>();
    app.Bind<AsyncAudioClipsCreateService>().As<IAsyncAudioClipsCreateService>();
    app.Bind<AnimationFilesLoaderService>().As<IAnimationFilesLoaderService>();
    app.Bind<BundlesDebugService>();
    // The settings are read right here, so AppSettingsConfig must be in the container before this
    // function is called. Whoever asks for one of the three interfaces below needn't know which
    // delivery was chosen.
    if (app.Get<AppSettingsConfig>().ContentDelivery == ContentDelivery::Bundles) {
        BindBundles(app);
    } else {
        app.Bind<FileDeliveryAssetBundles>().As<IAssetBundleService>();
        app.Bind<FileDeliveryMenuBundles>().As<IMenuAssetBundlesService>();
        app.Bind<FileDeliveryOutfitBundles>().As<IOutfitAssetBundlesService>();
    }
    app.Bind<Mixer>();
    app.Bind<MainAudioSource>().As<IMainAudioSource>();
}

} // namespace Code
