/*
 * Asks the sources one after the other in the order given, so the earliest wins when several have
 * the asset.
 */
#include "content/bundles/IAssetSource.h"

#include "platform/Log.h"

namespace Code {

Task<FoundAsset> FindInBundles(std::vector<IAssetSource*> bundles, QString name, AssetKind kind)
{
    for (auto* source : bundles)
        if (const auto asset = co_await source->FindAsset(name, kind))
            co_return asset;
    Log::Error("The asset with the key was not found: " + name);
    co_return FoundAsset();
}

} // namespace Code
