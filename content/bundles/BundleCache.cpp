#include "content/bundles/BundleCache.h"

#include "platform/Files.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"

#include <QCryptographicHash>
#include <QDir>
#include <QUrl>

namespace Code {

namespace {

QString HashOf(const QString& path)
{
    return QCryptographicHash::hash(path.toUtf8(), QCryptographicHash::Sha1).toHex();
}

// Versions come from lists on the network: none may lead to another folder.
QString FileOf(const QString& name, const QString& version)
{
    return name + '.' + QUrl::toPercentEncoding(version);
}

void RemoveOthers(const QString& folder, const std::function<bool(const QString& file)>& isKept)
{
    for (const auto& file : QDir(folder).entryList(QDir::Files))
        if (!isKept(file))
            QFile::remove(folder + '/' + file);
}

} // namespace

BundleCache::Place BundleCache::PlaceOf(const QString& url) const
{
    const auto path = PathOf(url);
    const auto group = path.section('/', 0, 3); // AssetBundles/Prod/Android/<story>
    return {_files->GetCacheFolderPath() + "/Bundles/" + HashOf(group), HashOf(path)};
}

bool BundleCache::IsVersionCached(const QString& url, const QString& version) const
{
    const auto place = PlaceOf(url);
    return QFile::exists(place.folder + '/' + FileOf(place.name, version));
}

Task<Shared<Bundle>> BundleCache::Open(QString url, QString version, std::stop_token stop) const
{
    const auto place = PlaceOf(url);
    return OnWorker(
        [path = place.folder + '/' + FileOf(place.name, version)]() -> Shared<Bundle> { return Bundle::Open(path); },
        std::move(stop));
}

Task<Shared<Bundle>> BundleCache::Keep(QString url, QString version, QByteArray bytes, std::stop_token stop) const
{
    const auto keep = [place = PlaceOf(url), version, bytes = std::move(bytes)]() -> Shared<Bundle> {
        const auto arrived = Bundle::Open(bytes);
        const auto file = FileOf(place.name, version);
        try {
            QDir().mkpath(place.folder);
            WriteFile(place.folder + '/' + file, bytes);
            const auto kept = Bundle::Open(place.folder + '/' + file);
            RemoveOthers(place.folder,
                [&](const QString& other) { return other == file || !other.startsWith(place.name + '.'); });
            return kept;
        } catch (const std::exception& error) {
            Log::Warning(QString("A bundle can't be kept: %1").arg(error.what()));
            return arrived;
        }
    };
    return OnWorker(keep, std::move(stop));
}

void BundleCache::ClearAllCachedVersions(const QString& url) const
{
    const auto place = PlaceOf(url);
    RemoveOthers(place.folder, [&](const QString& file) { return !file.startsWith(place.name + '.'); });
}

QString BundleCache::FileOfList(const QString& url) const
{
    return _files->GetCacheFolderPath() + "/BundleLists/" + PlaceOf(url).name;
}

Task<QByteArray> BundleCache::ReadList(QString url, std::stop_token stop) const
{
    return OnWorker(
        [path = FileOfList(url)] { return QFile::exists(path) ? ReadFile(path) : QByteArray(); }, std::move(stop));
}

Task<> BundleCache::KeepList(QString url, QByteArray json, std::stop_token stop) const
{
    const auto keep = [path = FileOfList(url), json = std::move(json)] {
        try {
            QDir().mkpath(QFileInfo(path).path());
            WriteFile(path, json);
        } catch (const std::exception& error) {
            Log::Warning(QString("A list can't be kept: %1").arg(error.what()));
        }
    };
    return OnWorker(keep, std::move(stop));
}

Task<> BundleCache::KeepOnly(std::set<QString> urls) const
{
    if (urls.empty())
        return Finished();
    std::set<QString> names;
    for (const auto& url : urls)
        names.insert(PlaceOf(url).name);
    return OnWorker([folder = PlaceOf(*urls.begin()).folder, names = std::move(names)] {
        RemoveOthers(folder, [&](const QString& file) { return names.contains(file.section('.', 0, 0)); });
    });
}

} // namespace Code
