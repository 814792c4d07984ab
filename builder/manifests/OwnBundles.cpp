/*
 * Finds and reads the files of a bundle, either from the tool's output folder or from the
 * published archive. FolderOf asks Has first, and its answer steers the reading: a folder means
 * the loose files there, an empty string means the published bundle. Both ways yield the same kind
 * of map, from relative paths to bytes.
 */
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

OwnBundles::Files OwnBundles::ReadFiles(const QString& folder, const std::shared_ptr<const Bundle>& published)
{
    // Both branches must give equal keys for the same file. An address loses its first five parts,
    // so a/b/c/d/e/pics/x.png becomes pics/x.png; a path on disk loses the folder with its slash
    // and is put in small letters.
    Files read;
    if (published)
        for (const auto& address : published->GetAllAssetNames())
            read[address.section('/', 5)] = published->Read(address);
    else
        for (QDirIterator files(folder, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
            const auto path = files.next();
            read[path.mid(folder.size() + 1).toLower()] = ReadFile(path);
        }
    return read;
}

OwnBundles::Files OwnBundles::ReadOwnOrPublished(const AssetBundlesData& bundle, const SharedFolder& published) const
{
    const auto folder = FolderOf(bundle);
    try {
        // Only an ArchiveError becomes an empty map; other exceptions go on to the caller.
        return ReadFiles(folder, folder.isEmpty() ? Bundle::Open(published.Read(bundle.Url)) : nullptr);
    } catch (const ArchiveError& error) { // others write there, too
        Log::Error(bundle.BundleName + " is missing or damaged: " + error.what());
        return {};
    }
}

} // namespace Code
