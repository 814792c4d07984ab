#include "builder/manifests/BundlesPublisher.h"

#include "builder/BuilderSettings.h"
#include "builder/catalogues/CatalogueItem.h"
#include "builder/common/JobFolders.h"
#include "builder/common/Strays.h"
#include "builder/common/TakeLock.h"
#include "builder/manifests/ManifestManager.h"
#include "content/bundles/BundleAddresses.h"
#include "platform/Bundle.h"
#include "platform/Files.h"
#include "platform/FrameLoop.h"

#include <QDirIterator>

namespace Code {

namespace {

// A file, or a folder of files, under the address that it has in its bundle.
void Pack(const QString& source, const QString& address, const QString& target)
{
    std::map<QString, QByteArray> assets;
    if (QFileInfo(source).isFile())
        assets[address] = ReadFile(source);
    for (QDirIterator files(source, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
        const auto path = files.next();
        assets[address + path.mid(source.size())] = ReadFile(path);
    }
    QDir().mkpath(QFileInfo(target).path());
    const auto aside = target + ".new";
    Bundle::Write(aside, assets);
    if (QFile::exists(target)) {
        const bool isSame = ReadFile(target) == ReadFile(aside);
        QFile::remove(aside);
        // An address never changes its content: players who have it wouldn't ask again.
        if (!isSame)
            throw std::runtime_error(("published already, choose another version: " + target).toStdString());
        return;
    }
    if (!QFile::rename(aside, target))
        throw std::runtime_error(("can't write " + target).toStdString());
}

void PackAll(const std::vector<AssetBundlesData>& bundles, const QString& output, const QString& platform)
{
    for (const auto& bundle : bundles)
        if (const auto folder = JobFolders::FolderOf(output, bundle); QDir(folder).exists())
            Pack(folder, JobFolders::AddressOf(bundle).chopped(1), PathInside(platform, bundle.Url));
}

template <class T>
T ReadList(const QString& path)
{
    return QFile::exists(path) ? Json::Read<T>(ReadFile(path)).value_or(T()) : T();
}

// What nobody has brought here, players couldn't fetch. Without a film they go on.
bool AreThere(const std::vector<AssetBundlesData>& bundles, const QString& platform)
{
    return std::ranges::all_of(bundles, [&](const AssetBundlesData& bundle) {
        return Is(bundle.ContentType, ContentType::VideoClip) || QFile::exists(PathInside(platform, bundle.Url));
    });
}

QStringList LeaveOutIncomplete(StoryBundlesManifest& manifest, const QString& platform)
{
    QStringList leftOut;
    if (!AreThere(manifest.CommonBundles, platform)) {
        leftOut += "Общее";
        manifest.CommonBundles.clear();
    }
    std::erase_if(manifest.ChapterBundles, [&](const ChapterBundlesData& chapter) {
        const bool isThere = AreThere(chapter.AssetBundles, platform);
        if (!isThere)
            leftOut += "Серия " + QString::number(chapter.ChapterOrder);
        return !isThere;
    });
    return leftOut;
}

// One publishes at a time.
constexpr auto PublishPatience = 10min;

// Gives the entries that were left out.
QStringList MergeCatalogue(
    const CatalogueGroup& group, const QString& own, const QString& platform, const QString& seen)
{
    const auto published = platform + '/' + group.Folder;
    const auto ownLock = TakeLock(own, 0s), lock = TakeLock(platform, PublishPatience);
    if (!QFile::exists(own + '/' + group.File))
        throw std::runtime_error("There is nothing to publish.");
    auto catalogue = ReadList<CatalogueFile>(own + '/' + group.File);
    const auto strays = DropStrays(catalogue, group);
    auto before = ReadList<CatalogueFile>(own + '/' + seen);
    CatalogueFile made;
    for (const auto& [list, entries] : catalogue)
        for (const auto& [key, entry] : entries) {
            const auto source = PathInside(own, CataloguePath(group, entry.AssetAddress));
            if (before[list][key].BundleName == entry.BundleName || !QFile::exists(source))
                continue; // others may have made a newer one since
            Pack(source, entry.AssetAddress, PathInside(published, entry.BundleName));
            made[list][key] = entry;
        }

    auto all = ReadList<CatalogueFile>(published + '/' + group.File);
    DropStrays(all, group);
    for (const auto& list : group.Lists)
        for (const auto& [key, entry] : made[list])
            all[list].insert_or_assign(key, entry);
    WriteFile(published + '/' + group.File, Json::Write(all));
    WriteFile(own + '/' + seen, Json::Write(catalogue));
    return strays;
}

} // namespace

void BundlesPublisher::Construct(BundleAddresses& addresses, const BuilderSettings& settings)
{
    _addresses = &addresses;
    _settings = &settings;
}

QString BundlesPublisher::PlatformFolder() const
{
    return _settings->PublishFolder + '/' + _addresses->GetCurrentDeploy() + '/' + _addresses->GetCurrentPlatform();
}

Task<QStringList> BundlesPublisher::Publish(StoryBundlesManifest manifest, StoryManifest entry, std::stop_token token)
{
    const auto publish = [=, output = _settings->OutputFolder, platform = PlatformFolder(),
                             isProd = _addresses->GetCurrentDeploy() == "Prod",
                             platformName = _addresses->GetCurrentPlatform()]() mutable {
        const auto lock = TakeLock(platform, PublishPatience);
        PackAll(manifest.CommonBundles, output, platform);
        for (const auto& chapter : manifest.ChapterBundles)
            PackAll(chapter.AssetBundles, output, platform);
        const auto leftOut = LeaveOutIncomplete(manifest, platform);

        const auto listPath = platform + '/' + entry.Url, allPath = platform + "/AssetBundlesManifest.json";
        auto list = ReadList<StoryBundlesManifest>(listPath);
        DropStrays(list);
        list.StoryId = manifest.StoryId;
        list.IsSlicedCharacter = manifest.IsSlicedCharacter;
        QDir().mkpath(QFileInfo(listPath).path());
        WriteFile(listPath, Json::Write(ManifestManager::Merge(std::move(list), manifest)));

        auto all = ReadList<AssetBundlesManifest>(allPath);
        if (std::ranges::find(all.StoryManifestos, entry.StoryId, &StoryManifest::StoryId) == all.StoryManifestos.end())
        {
            all.IsProd = isProd;
            all.Platform = platformName;
            all.StoryManifestos.push_back(entry);
            WriteFile(allPath, Json::Write(all));
        }
        return leftOut;
    };
    return OnWorker(publish, token);
}

Task<QStringList> BundlesPublisher::PublishCatalogue(CatalogueGroup group, std::stop_token token)
{
    const auto seen = "published_" + _addresses->GetCurrentDeploy() + '_' + _addresses->GetCurrentPlatform() + ".json";
    return OnWorker([=, own = _settings->OutputFolder + '/' + group.Folder,
                        platform = PlatformFolder()] { return MergeCatalogue(group, own, platform, seen); },
        token);
}

} // namespace Code
