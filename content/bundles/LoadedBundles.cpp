/*
 * Keeps bundles by name together with their entries, and looks assets up in them. Add replaces a
 * bundle of the same name and limits how many stay in memory; the searches go through the bundles
 * in the order of their names.
 */
#include "content/bundles/LoadedBundles.h"

#include "content/bundles/BundleEntries.h"

namespace Code {

void LoadedBundles::Add(const AssetBundlesData& entry, Shared<Bundle> bundle)
{
    constexpr size_t mostInMemory = 12; // of some three megabytes each
    // A bundle added again moves to the back of the queue, or leaves it if it is no longer in
    // memory.
    std::erase(_inMemory, entry.BundleName);
    if (bundle->IsInMemory() && !IsText(entry))
        _inMemory.push_back(entry.BundleName);
    _bundles[entry.BundleName] = {entry, std::move(bundle)};
    // The thirteenth pushes out the one added longest ago, however recently that was used. Texts
    // are not counted and so never leave this way.
    if (_inMemory.size() > mostInMemory) {
        _bundles.erase(_inMemory.front());
        _inMemory.pop_front();
    }
}

Shared<Bundle> LoadedBundles::Get(const AssetBundlesData& entry) const
{
    const auto found = _bundles.find(entry.BundleName);
    const bool isSame = found != _bundles.end() && found->second.Entry.LastVersion == entry.LastVersion &&
                        found->second.Entry.Url == entry.Url;
    return isSame ? found->second.Assets : nullptr;
}

LoadedBundles LoadedBundles::Of(const std::vector<AssetBundlesData>& entries) const
{
    LoadedBundles these;
    for (const auto& entry : entries)
        if (const auto bundle = Get(entry))
            these.Add(entry, bundle);
    return these;
}

FoundAsset LoadedBundles::Find(const QString& assetName, AssetKind kind) const
{
    FoundAsset byFileName;
    for (const auto& [name, one] : _bundles) {
        const auto address = one.Assets->Find(assetName, kind);
        if (!address.isNull() && address == assetName.toLower())
            return {one.Assets, address};
        // Only the first match by file name is kept, and the search goes on, since a later bundle
        // may have the whole address.
        if (!address.isNull() && !byFileName)
            byFileName = {one.Assets, address};
    }
    return byFileName;
}

FoundAsset LoadedBundles::FindIn(const QString& partOfBundleName, const QString& assetName, AssetKind kind) const
{
    for (const auto& [name, one] : _bundles)
        if (name.contains(partOfBundleName))
            if (const auto address = one.Assets->Find(assetName, kind); !address.isNull())
                return {one.Assets, address};
    return {};
}

} // namespace Code
