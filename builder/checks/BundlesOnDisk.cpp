/*
 * Answers requests for lists and bundles from folders on the disk. Both kinds of request cut the
 * address down to the path within the platform and take the first folder that has the file, though
 * a list given to Open comes before any folder. Bundles are opened on a worker while `_opening`
 * counts them for UntilAllIsOpen, and the names of those that failed gather in `_missing`.
 */
#include "builder/checks/BundlesOnDisk.h"

#include "platform/FrameLoop.h"

#include <QScopeGuard>

namespace Code {

namespace {

// "AssetBundles/Prod/Android/TL/…" becomes "TL/…".
QString WithinPlatform(const QString& uri)
{
    // Without the marker indexOf gives -1, which becomes 0, and the first three parts are cut from
    // the whole address.
    return uri.mid(std::max<qsizetype>(0, uri.indexOf("AssetBundles/"))).section('/', 3);
}

QByteArray ReadFirst(const std::vector<SharedFolder>& folders, const QString& path, const std::stop_token& stop = {})
{
    for (const auto& folder : folders)
        if (const auto bytes = folder.Read(path, stop); !bytes.isNull())
            return bytes;
    return {};
}

} // namespace

Task<QByteArray> BundlesOnDisk::DownloadManifestJson(QString uri, std::stop_token, DownloadEffort)
{
    const auto name = WithinPlatform(uri);
    if (const auto list = _lists.find(name); list != _lists.end())
        return Finished(list->second);
    for (const auto& folder : _folders)
        folder.ReadList<Json::Value>(name); // names a damaged one
    return Finished(ReadFirst(_folders, name));
}

Task<Shared<Bundle>> BundlesOnDisk::DownloadAssetBundle(
    QString uri, QString name, QString, std::stop_token token, DownloadEffort)
{
    // Reads the file into memory, and doesn't map it: if others cut a mapped file short, the tool would crash.
    const auto open = [folders = _folders, path = WithinPlatform(uri), token]() -> Shared<Bundle> {
        try {
            return Bundle::Open(ReadFirst(folders, path, token));
        } catch (const std::exception&) {
            return nullptr;
        }
    };
    ++_opening;
    // Lowers the count also when the wait ends in an exception; otherwise UntilAllIsOpen would
    // never finish.
    const auto end = qScopeGuard([this] { --_opening; });
    const auto bundle = co_await OnWorker(open, token);
    if (!bundle)
        _missing.insert(name);
    co_return bundle;
}

Task<> BundlesOnDisk::UntilAllIsOpen(std::stop_token token)
{
    co_await WaitUntil([this] { return _opening == 0; }, token);
}

} // namespace Code
