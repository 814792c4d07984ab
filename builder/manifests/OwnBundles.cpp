#include "builder/manifests/OwnBundles.h"

#include "builder/common/JobFolders.h"

#include <QDir>

namespace Code {

bool OwnBundles::Has(const AssetBundlesData& bundle) const
{
    const auto isIn = [&](const std::vector<AssetBundlesData>& bundles) {
        return std::ranges::any_of(
            bundles, [&](const auto& one) { return one.BundleName == bundle.BundleName && one.Url == bundle.Url; });
    };
    return isIn(_list.CommonBundles) ||
           std::ranges::any_of(_list.ChapterBundles, isIn, &ChapterBundlesData::AssetBundles);
}

QString OwnBundles::FolderOf(const AssetBundlesData& bundle) const
{
    if (!Has(bundle))
        return {};
    const auto folder = JobFolders::FolderOf(_outputFolder, bundle);
    return QDir(folder).exists() ? folder : QString();
}

} // namespace Code
