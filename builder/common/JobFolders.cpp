/*
 * Builds a job's bundles in a folder ending in ".new" and puts them in place at the end. Add and
 * AddLike collect the records, files go where PathOf points, and Keep comes last: it renames the
 * filled folders and returns their records. The static methods need only a record and work from
 * its Url.
 */
#include "builder/common/JobFolders.h"

#include "core/AppSettingsConfig.h"
#include "platform/Files.h"
#include "platform/FrameLoop.h"

#include <QDir>

namespace Code {

QString TranslationOf(const AssetBundlesData& bundle)
{
    // Parts count from 0: chapter, localized, texts, en. A name with fewer than four gives an
    // empty string.
    return bundle.BundleName.section('_', 3, 3);
}

JobFolders::JobFolders(const QString& outputFolder, const DownloadParam& param, BundleHierarchy hierarchy)
    : _param(param), _hierarchy(hierarchy), _path(outputFolder + '/' + param.StoryAbb + '/' + param.BundlesFolder +
                                                  '/' + QString::number(param.FolderVersion)),
      _version(uint32_t(FrameLoop::Current().Now().toSecsSinceEpoch() / 60))
{
    // Leftovers of a job that never reached Keep would otherwise mix with the new files.
    QDir(_path + ".new").removeRecursively();
}

JobFolder& JobFolders::Add(const QString& name, ContentType content, BundleType type, bool isWanted)
{
    for (auto& folder : _folders)
        if (folder.Record.BundleName == name)
            return folder;
    auto& folder = _folders.emplace_back(AssetBundlesData{.BundleName = name,
                                             .BundleHierarchy = NameOf(_hierarchy),
                                             .BundlePriority = NameOf(BundlePriority::Required),
                                             .ContentType = NameOf(content),
                                             .BundleType = NameOf(type),
                                             .PriceType = NameOf(PriceType::None),
                                             .LastVersion = _version,
                                             .Url = _param.StoryAbb + '/' + _param.BundlesFolder},
        isWanted);
    SetVersion(folder.Record, _param.FolderVersion);
    return folder;
}

JobFolder& JobFolders::AddLike(const JobFolder& one, const QString& name, bool isPreload)
{
    const auto& record = one.Record;
    // Both None are overwritten below. If the name is already there, its kinds change too, but its
    // IsWanted stays.
    auto& folder = Add(name, ContentType::None, BundleType::None, one.IsWanted);
    folder.Record.ContentType = record.ContentType;
    folder.Record.BundleType = record.BundleType;
    folder.Record.PriceType = record.PriceType;
    folder.Record.PreloadBundle = isPreload;
    return folder;
}

std::vector<AssetBundlesData> JobFolders::Keep()
{
    std::vector<AssetBundlesData> records;
    QDir().mkpath(_path);
    for (const auto& folder : _folders) {
        const auto& name = folder.Record.BundleName;
        // Without files there is no record, and an earlier folder of this name stays where it is.
        if (const QDir made(PathOf(folder)); !made.exists() || made.isEmpty())
            continue;
        QDir().rename(_path + '/' + name, PathOf(folder) + ".old"); // never half of one, should the tool be killed
        // When this throws, the folders before this one are already in place.
        if (!QDir().rename(PathOf(folder), _path + '/' + name))
            throw WriteError(_path + '/' + name);
        records.push_back(folder.Record);
    }
    // Takes the replaced ".old" folders along.
    QDir(_path + ".new").removeRecursively();
    return records;
}

void JobFolders::SetVersion(AssetBundlesData& bundle, uint32_t version)
{
    bundle.FolderVersion = version;
    // Keeps only the first two parts of Url, so it works on a fresh record and on a finished one
    // alike: "TL/TL_1" with version 7 becomes "TL/TL_1/7/backgrounds_tl_1.bundle".
    bundle.Url = bundle.Url.section('/', 0, 1) + '/' + QString::number(version) + '/' + bundle.BundleName + ".bundle";
}

QString JobFolders::AddressOf(const AssetBundlesData& bundle)
{
    const auto story = bundle.Url.section('/', 0, 1); // TL/TL_1, then the version
    return ("assets/assetbundles/" + story + '/' + bundle.BundleName + '/').toLower();
}

QString JobFolders::FolderOf(const AssetBundlesData& bundle)
{
    auto folder = bundle.Url;
    // Url must have its ending by now, since the cut doesn't look at what it removes.
    folder.chop(int(qstrlen(".bundle")));
    return folder;
}

QString JobFolders::FolderOf(const QString& outputFolder, const AssetBundlesData& bundle)
{
    return PathInside(outputFolder, FolderOf(bundle));
}

} // namespace Code
