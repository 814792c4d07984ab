/*
 * Turns the address and version of a bundle into a file name under the cache folder, and reads,
 * writes and deletes there. A download gathers in the file that ArrivalOf names; Keep opens it and
 * files it under its final name, where IsVersionCached and Open look for it. No index is held in
 * memory: what lies on the disk is the state. When a list changes, FindMissing compares two
 * editions by these file names, and KeepOnly deletes what isn't listed.
 */
#include "content/bundles/BundleCache.h"

#include "platform/DeviceRoom.h"
#include "platform/Files.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"

#include <QCryptographicHash>
#include <QDir>
#include <QScopeGuard>
#include <QUrl>

namespace Code {

namespace {

QString HashOf(const QString& path)
{
    return QCryptographicHash::hash(path.toUtf8(), QCryptographicHash::Sha1).toHex();
}

// In a folder for each story or part of the menu: <name>.<version>. Versions come from lists on the network: none may
// lead to another folder.
QString FileIn(const QString& cache, const QString& url, const QString& version)
{
    // PathOf drops the mirror, so a bundle has the same file at each of them. Addresses that share
    // their first four parts share a folder, and KeepOnly cleans folder by folder.
    const auto path = BundleCache::PathOf(url), group = path.section('/', 0, 3); // AssetBundles/Prod/Android/<story>
    // A slash in a version becomes %2F and so stays part of the file's name.
    return QStringList{cache, "Bundles", HashOf(group), HashOf(path) + '.' + QUrl::toPercentEncoding(version)}.join(
        '/');
}

void RemoveFrom(const QString& folder, const std::function<bool(const QString& file)>& isOld)
{
    for (const auto& file : QDir(folder).entryList(QDir::Files))
        if (isOld(file))
            QFile::remove(folder + '/' + file);
}

} // namespace

QString BundleCache::FileOf(const QString& url, const QString& version) const
{
    return FileIn(_files->GetCacheFolderPath(), url, version);
}

bool BundleCache::IsVersionCached(const QString& url, const QString& version) const
{
    return QFile::exists(FileOf(url, version));
}

Task<Shared<Bundle>> BundleCache::Open(QString url, QString version, std::stop_token stop) const
{
    const auto open = [path = FileOf(url, version)]() -> Shared<Bundle> {
        DeviceRoom::Shared().Open(path);
        return Bundle::Open(path);
    };
    return OnWorker(open, std::move(stop));
}

std::vector<QString> BundleCache::FilesOf(const ListedBundles& bundles) const
{
    const auto cache = _files->GetCacheFolderPath();
    std::vector<QString> files;
    for (const auto& bundle : bundles)
        files.push_back(FileIn(cache, bundle.Url, bundle.Version));
    return files;
}

QString BundleCache::ArrivalOf(const QString& url, const QString& version) const
{
    // The ending follows the whole final name: Remove finds the file by its beginning, and
    // KeepOnly spares it while its bundle is listed.
    const auto file = FileOf(url, version) + ".part";
    QDir().mkpath(QFileInfo(file).path());
    return file;
}

Task<Shared<Bundle>> BundleCache::Keep(QString url, QString version, QByteArray bytes, std::stop_token stop) const
{
    const auto keep = [file = FileOf(url, version), arrival = ArrivalOf(url, version), bytes = std::move(bytes)] {
        auto& room = DeviceRoom::Shared();
        const auto end = qScopeGuard([&] { QFile::remove(arrival); }); // else it would be gone on with
        // Empty bytes mean that the download lies in the arrival file. Either way it is opened
        // before it is kept: a damaged one throws ArchiveError here, is never filed, and its
        // arrival is deleted by the guard.
        const auto bundle = bytes.isEmpty() ? Bundle::Open(arrival, file) : Bundle::Open(bytes);
        try {
            if (bytes.isEmpty())
                return room.KeepDownload(arrival, file), bundle;
            return room.WriteDownload(file, bytes), Bundle::Open(file);
        } catch (const WriteError&) {
            // Without room the bundle has to live in memory. The arrival is read whole here, since
            // the guard deletes it on the way out.
            return bytes.isEmpty() ? Bundle::Open(ReadFile(arrival)) : bundle;
        }
    };
    return OnWorker(keep, std::move(stop));
}

void BundleCache::Remove(const QString& url, const QString& version) const
{
    const QFileInfo bundle(FileOf(url, version));
    RemoveFrom(bundle.path(),
        [name = bundle.fileName()](const QString& file) { return file == name || file.startsWith(name + '.'); });
}

QString BundleCache::FileOfList(const QString& url) const
{
    // There is no version in the name: each address has one list, and the next one kept replaces
    // it.
    return QStringList{_files->GetCacheFolderPath(), LISTS_FOLDER, HashOf(PathOf(url))}.join('/');
}

Task<QByteArray> BundleCache::ReadList(QString url, std::stop_token stop) const
{
    return OnWorker(
        [path = FileOfList(url)] { return QFile::exists(path) ? ReadFile(path) : QByteArray(); }, std::move(stop));
}

Task<bool> BundleCache::KeepList(QString url, QByteArray json, std::stop_token stop) const
{
    const auto keep = [path = FileOfList(url), json = std::move(json)] {
        try {
            QDir().mkpath(QFileInfo(path).path());
            DeviceRoom::Shared().Write(path, json);
            return true;
        } catch (const std::exception& error) {
            Log::Warning(QString("A list can't be kept: %1").arg(error.what()));
            return false;
        }
    };
    return OnWorker(keep, std::move(stop));
}

Task<std::set<QString>> BundleCache::FindMissing(ListedBundles had, ListedBundles next, std::stop_token stop) const
{
    const auto find = [cache = _files->GetCacheFolderPath(), had = std::move(had), next = std::move(next)] {
        const auto fileOf = [&](const ListedBundle& bundle) { return FileIn(cache, bundle.Url, bundle.Version); };
        // The files that are here; null for what isn't, also for a group of which one is missing.
        std::map<QString, QString> groups;
        std::map<std::pair<QString, QString>, QString> bundles;
        for (const auto& bundle : had) {
            const auto file = fileOf(bundle), here = QFile::exists(file) ? file : QString();
            bundles[{bundle.Group, bundle.Name}] = here;
            // The first file stands for the group, but a single null spoils it for good: with a.1
            // here and b.1 gone, the group holds null.
            if (auto& one = groups.try_emplace(bundle.Group, here).first->second; here.isNull())
                one = here;
        }
        std::set<QString> missing;
        for (const auto& bundle : next) {
            const auto like = bundles.find({bundle.Group, bundle.Name});
            // With the same group and name it is an edition of something the device had; otherwise
            // it is new and wanted only if the whole group was here. A group that `had` doesn't
            // name gives null, too. So in the group above a.2 is missing, while b.2 and a new c.1
            // are not.
            const auto elder = like == bundles.end() ? groups[bundle.Group] : like->second, file = fileOf(bundle);
            if (elder.isNull() || QFile::exists(file))
                continue;
            missing.insert(PathOf(bundle.Url));
            DeviceRoom::Shared().Expect(file, elder);
        }
        return missing;
    };
    return OnWorker(find, std::move(stop));
}

Task<> BundleCache::KeepOnly(ListedBundles bundles) const
{
    const auto drop = [cache = _files->GetCacheFolderPath(), bundles = std::move(bundles)] {
        std::map<QString, std::set<QString>> folders;
        for (const auto& bundle : bundles) {
            const QFileInfo file(FileIn(cache, bundle.Url, bundle.Version));
            folders[file.path()].insert(file.fileName());
        }
        // Folders of which no bundle is listed aren't visited, so an empty list deletes nothing.
        for (const auto& [folder, kept] : folders)
            RemoveFrom(folder, [&](const QString& file) { // what was made of a bundle is called after it
                // The complete base name of ab.7.part is ab.7, so it stays as long as ab.7 does.
                return !kept.contains(file) && !kept.contains(QFileInfo(file).completeBaseName());
            });
    };
    return OnWorker(drop);
}

} // namespace Code
