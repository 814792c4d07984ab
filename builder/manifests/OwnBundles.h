#pragma once

#include "content/bundles/BundleManifests.h"

namespace Code {

// What was made here of a story. Others' lists may name any folder of this tool: what they have is only looked for here
// when it is in this one.
class OwnBundles
{
public:
    OwnBundles(StoryBundlesManifest list, QString outputFolder)
        : _list(std::move(list)), _outputFolder(std::move(outputFolder))
    {
    }

    const StoryBundlesManifest& List() const { return _list; }
    bool Has(const AssetBundlesData& bundle) const;
    // Where its files lie; empty for what others have made, and for what isn't kept here any more.
    QString FolderOf(const AssetBundlesData& bundle) const;

private:
    StoryBundlesManifest _list;
    QString _outputFolder;
};

} // namespace Code
