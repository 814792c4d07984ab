/*
 * Fetches published lists and bundles for coroutines to await. Lists go through Download, which
 * repeats failed requests, and bundles through Open; both build their address with AddressOf.
 * ReadFiles prefers a folder on this machine and downloads only without one. Construct must come
 * first, and what it is given must outlive this object, as only pointers are kept.
 */
#include "builder/manifests/PublishedBundles.h"

#include "builder/common/SilenceWatch.h"
#include "builder/common/Workplace.h"
#include "content/bundles/BundleAddresses.h"
#include "content/bundles/BundleDownloads.h"

namespace Code {

void PublishedBundles::Construct(const BundleAddresses& addresses, const Workplace& workplace,
    AssetBundlesManifestDownloader& lists, BundleDownloads& downloads, SilenceWatch& silence)
{
    _addresses = &addresses;
    _workplace = &workplace;
    _lists = &lists;
    _downloads = &downloads;
    _silence = &silence;
}

QString PublishedBundles::AddressOf(const QString& path) const
{
    return QStringList{_addresses->GetAssetBundlesFtpUrl(), _workplace->Content(), _workplace->Platform(), path}.join(
        '/');
}

// Null when there is no such file. Only the answer 404 says so: after any other failure it tries again, and throws in
// the end.
Task<QByteArray> PublishedBundles::Download(QString path, std::stop_token token)
{
    constexpr int attempts = 3;
    const auto url = AddressOf(path);
    // Lives in the coroutine until it ends, so it spans the attempts and the pauses between them.
    const auto awaited = _silence->Await(url);
    // The attempts get 5, 10 and 15 seconds, with pauses of 1 and 2 seconds between them; the
    // third failure throws without a further pause.
    for (int attempt = 1;; ++attempt) {
        const auto answer = co_await _lists->DownloadJsonFile(url, 5s * attempt, token);
        if (!answer.DownloadedJson.isEmpty() || answer.Code == 404)
            co_return answer.DownloadedJson;
        if (attempt == attempts)
            throw std::runtime_error(("Сервер не отдал " + url).toStdString());
        co_await DelayRealtime(1s * attempt, token);
    }
}

Task<Shared<Bundle>> PublishedBundles::Open(AssetBundlesData entry, std::stop_token token)
{
    const auto awaited = _silence->Await(entry.BundleName);
    const auto bundle = co_await _downloads->DownloadAssetBundle(
        AddressOf(entry.Url), entry.BundleName, QString::number(entry.LastVersion), token);
    if (!bundle)
        throw std::runtime_error(("Сервер не отдал опубликованный бандл " + entry.BundleName).toStdString());
    co_return bundle;
}

Task<OwnBundles::Files> PublishedBundles::ReadFiles(AssetBundlesData entry, OwnBundles own, std::stop_token token)
{
    const auto folder = own.FolderOf(entry);
    // Open throws rather than return null, so the reading below has either a folder or a bundle.
    const auto bundle = folder.isEmpty() ? co_await Open(entry, token) : nullptr;
    co_return co_await OnWorker([=] { return OwnBundles::ReadFiles(folder, bundle); }, token);
}

} // namespace Code
