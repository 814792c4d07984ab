#include "builder/manifests/PublishedBundles.h"

#include "content/bundles/BundleAddresses.h"
#include "content/bundles/BundleDownloads.h"

namespace Code {

void PublishedBundles::Construct(
    BundleAddresses& addresses, AssetBundlesManifestDownloader& lists, BundleDownloads& downloads)
{
    _addresses = &addresses;
    _lists = &lists;
    _downloads = &downloads;
}

// Null when there is no such file; only the network's own word counts for that.
Task<QByteArray> PublishedBundles::Download(QString path, std::stop_token token)
{
    constexpr int attempts = 3;
    const auto url = _addresses->Of(path);
    for (int attempt = 1;; ++attempt) {
        const auto answer = co_await _lists->DownloadJsonFile(url, 5s * attempt, token);
        if (!answer.DownloadedJson.isEmpty() || answer.Code == 404)
            co_return answer.DownloadedJson;
        if (attempt == attempts)
            throw std::runtime_error(("Failed to download json! Url: " + url).toStdString());
        co_await DelayRealtime(1s * attempt, token);
    }
}

Task<Shared<Bundle>> PublishedBundles::Open(AssetBundlesData entry, std::stop_token token)
{
    const auto bundle = co_await _downloads->DownloadAssetBundle(
        _addresses->Of(entry.Url), entry.BundleName, QString::number(entry.LastVersion), token);
    if (!bundle)
        throw std::runtime_error(("the published bundle " + entry.BundleName + " can't be had").toStdString());
    co_return bundle;
}

} // namespace Code
