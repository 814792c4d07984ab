#pragma once

#include "content/bundles/BundleCache.h"
#include "platform/HttpRequest.h"
#include "platform/Progress.h"

namespace Code {

class BundlesDebugService;

struct DownloadResult
{
    Shared<Bundle> DownloadedBundle{};
    HttpOutcome RequesResult = HttpOutcome::ConnectionError;
    int Code = 0;
    bool IsUnreadable = false; // it has arrived, and is no bundle
};

struct JsonDownloadResult
{
    QByteArray DownloadedJson{}; // null after a failure
    HttpOutcome RequesResult = HttpOutcome::ConnectionError;
    int Code = 0;
};

// What the log calls it: "ProtocolError"; "DataProcessingError" for an answer that makes no sense, "ConnectionError"
// for one that never came.
QString NameOf(HttpOutcome outcome);

// Which bundle, and how long to wait for its first byte.
struct BundleRequest
{
    QString Uri{};
    QString Name{};
    QString Version{}; // a number of the story's manifest, or a hash of a catalogue
    Seconds Patience = 15s;
    Progress Tell{}; // of what comes over the network
};

// One attempt at a bundle: from the device if that version is there, else from the network. Whatever happens is told in
// the result, and logged.
class AssetBundleDownloader
{
public:
    void Construct(BundleCache& cache, BundlesDebugService& debug);
    Task<DownloadResult> DownloadAssetBundle(BundleRequest request, std::stop_token token);

private:
    BundleCache* _cache = nullptr;
    BundlesDebugService* _debug = nullptr;
};

// The same for one of the lists beside the bundles.
class AssetBundlesManifestDownloader
{
public:
    Task<JsonDownloadResult> DownloadJsonFile(QString url, Seconds patience, std::stop_token token);
};

} // namespace Code
