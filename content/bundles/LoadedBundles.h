#pragma once

#include "content/bundles/BundleManifests.h"
#include "content/bundles/FoundAsset.h"

#include <deque>
#include <map>

namespace Code {

// The open bundles of a story or a chapter, with their entries. Of the pictures and sounds for which the device had no
// room only the last ones stay in memory.
class LoadedBundles
{
public:
    void Add(const AssetBundlesData& entry, Shared<Bundle> bundle);
    // Null unless it is open in this very version.
    Shared<Bundle> Get(const AssetBundlesData& entry) const;
    // Those of another edition stay out.
    LoadedBundles Of(const std::vector<AssetBundlesData>& entries) const;

    // A whole address counts before a file name.
    FoundAsset Find(const QString& assetName, AssetKind kind) const;
    // The first bundle with such a name.
    FoundAsset FindIn(const QString& partOfBundleName, const QString& assetName, AssetKind kind) const;

    template <class Visit>
    void ForEach(const Visit& visit) const
    {
        for (const auto& [name, one] : _bundles)
            visit(one.Entry, one.Assets);
    }

private:
    struct One
    {
        AssetBundlesData Entry;
        Shared<Bundle> Assets;
    };
    std::map<QString, One> _bundles; // by name
    std::deque<QString> _inMemory;
};

} // namespace Code
