#include "builder/common/Strays.h"

#include "builder/catalogues/CatalogueItem.h"
#include "builder/common/JobFolders.h"
#include "platform/Files.h"

namespace Code {

QStringList DropStrays(StoryBundlesManifest& manifest)
{
    QStringList strays;
    const auto drop = [&](std::vector<AssetBundlesData>& bundles) {
        std::erase_if(bundles, [&](const AssetBundlesData& bundle) {
            const bool isStray =
                !IsInside(bundle.Url) || !IsInside(JobFolders::FolderOf(bundle)) || !IsInside(bundle.BundleName);
            if (isStray)
                strays += bundle.BundleName;
            return isStray;
        });
    };
    drop(manifest.CommonBundles);
    for (auto& chapter : manifest.ChapterBundles)
        drop(chapter.AssetBundles);
    return strays;
}

QStringList DropStrays(CatalogueFile& catalogue, const CatalogueGroup& group)
{
    const auto isStray = [&](const BundleInfo& entry) {
        return !IsInside(CataloguePath(group, entry.AssetAddress)) || !IsInside(entry.BundleName) ||
               !entry.BundleName.endsWith(".bundle");
    };
    QStringList strays;
    for (auto list = catalogue.begin(); list != catalogue.end(); ++list)
        for (auto entry = list.value().begin(); entry != list.value().end();)
            if (isStray(entry.value())) {
                strays += entry.key();
                entry = list.value().erase(entry);
            } else {
                ++entry;
            }
    return strays;
}

} // namespace Code
