#include "builder/manifests/OwnBundles.h"

#include "builder/common/JobFolders.h"
#include "platform/Files.h"
#include "platform/Log.h"

#include <QDirIterator>

namespace Code {

bool OwnBundles::Has(const AssetBundlesData& bundle) const
{
    const auto isIn = [&](const std::vector<AssetBundlesData>& bundles) {
        return std::ranges::any_of(bundles, [&](const auto& one) {
            return one.BundleName == bundle.BundleName && one.Url == bundle.Url &&
                   one.LastVersion == bundle.LastVersion;
        });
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

OwnBundles::Files OwnBundles::ReadFolder(const QString& folder)
{
    Files read;
    for (QDirIterator files(folder, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
        const auto path = files.next();
        read[path.mid(folder.size() + 1).toLower()] = ReadFile(path);
    }
    return read;
}

OwnBundles::Files OwnBundles::ReadBundle(const Bundle& bundle)
{
    Files files;
    for (const auto& address : bundle.GetAllAssetNames())
        files[address.section('/', 5)] = bundle.Read(address);
    return files;
}

OwnBundles::Files OwnBundles::Read(const AssetBundlesData& bundle, const SharedFolder& published) const
{
    if (const auto folder = FolderOf(bundle); !folder.isEmpty())
        return ReadFolder(folder);
    const auto bytes = published.Read(bundle.Url);
    try {
        return bytes.isNull() ? Files() : ReadBundle(*Bundle::Open(bytes));
    } catch (const std::exception& error) { // others write there, too, and may have damaged it
        Log::Error(bundle.BundleName + ": " + error.what());
        return {};
    }
}

} // namespace Code
