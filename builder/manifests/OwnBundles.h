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
    // As they are published or, without that, as they lie in the bundle's folder. Throws ArchiveError for damaged ones.
    static Files ReadFiles(const QString& folder, const std::shared_ptr<const Bundle>& published = nullptr);
    // Of any bundle, as they lie here or, if they don't, as they are published. None when that is missing or damaged.
    Files ReadOwnOrPublished(const AssetBundlesData& bundle, const SharedFolder& published) const;

private:
    StoryBundlesManifest _list;
    QString _outputFolder;
};

} // namespace Code
