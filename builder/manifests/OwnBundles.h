#pragma once

#include "builder/common/SharedFolder.h"
#include "content/bundles/BundleManifests.h"
#include "platform/Bundle.h"

#include <map>

namespace Code {

// The bundles that this tool has made of a story. Published lists come from others, too, and may name any folder: a
// bundle is looked for in the tool's own folders only when it stands in this list.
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

    using Files = std::map<QString, QByteArray>; // by their paths in a bundle, in small letters
    static Files ReadFolder(const QString& folder);
    static Files ReadBundle(const Bundle& bundle);
    // As they lie here or, if they don't, as they are published. None when nobody can read them.
    Files Read(const AssetBundlesData& bundle, const SharedFolder& published) const;

private:
    StoryBundlesManifest _list;
    QString _outputFolder;
};

} // namespace Code
