/*
 * Makes one attempt at a bundle or a JSON list and turns its outcome into a result. A bundle is
 * opened from the cache if the version is there; otherwise it is downloaded to the cache's place
 * for arrivals and then kept. Failures of the server or the archive end up in the result and in
 * the log, while a cancellation is passed on as an exception. Bundles of stories are also shown to
 * the debug service, before and after the work.
 */
#include "content/bundles/AssetBundleDownloader.h"

#include "content/bundles/BundlesDebugService.h"
#include "platform/Log.h"
#include "server/AnswerMeaning.h"

namespace Code {

namespace {

// Without a further byte.
constexpr Seconds StallTimeout = 10s;

// The speed is worked out from the two figures stored just before it, so their order matters.
void AddFigures(BundleDownloadInfo& info, int64_t bytes, Seconds time)
{
    info.DownloadedMb = BundlesExtention::BytesToMegabytes(bytes, 3);
    info.DownloadedTime = BundlesExtention::Round(time.count(), 2);
    info.DownloadedSpeed = BundlesExtention::GetDownloadedSpeedToMbit(*info.DownloadedMb, *info.DownloadedTime, 2);
}

} // namespace

// Outcomes without a name of their own are logged as connection errors.
QString NameOf(HttpOutcome outcome)
{
    switch (outcome) {
    case HttpOutcome::Success: return "Success";
    case HttpOutcome::ProtocolError: return "ProtocolError";
    case HttpOutcome::DataError: return "DataProcessingError";
    default: return "ConnectionError";
    }
}

void AssetBundleDownloader::Construct(BundleCache& cache, BundlesDebugService& debug)
{
    _cache = &cache;
    _debug = &debug;
}

Task<DownloadResult> AssetBundleDownloader::DownloadAssetBundle(BundleRequest request, std::stop_token token)
{
    BundleDownloadInfo info{.Name = request.Name, .IsWasCached = _cache->IsVersionCached(request.Uri, request.Version)};
    bool isOfStory = false; // bundles of the menu's catalogues have hashes
    // The version doubles as the test: "12" is a number, so the bundle belongs to a story; a hash
    // with letters fails to parse and leaves the flag false.
    info.Version = request.Version.toUInt(&isOfStory);
    const auto tell = [&] {
        if (isOfStory)
            _debug->AddDownloadInfo(info);
    };
    // Told now so that the bundle is listed while it is still coming. The second call has the
    // outcome.
    tell();

    const auto begin = FrameLoop::Current().RealTime();
    // Opening from the device sends no request, so this is the outcome reported for it unless the
    // archive turns out unreadable.
    HttpAnswer answer{.Outcome = HttpOutcome::Success};
    Shared<Bundle> bundle;
    bool isUnreadable = false;
    try {
        if (info.IsWasCached) {
            bundle = co_await _cache->Open(request.Uri, request.Version, token);
        } else {
            answer = OfServer(co_await Send({.Url = request.Uri,
                                                .IsDownload = true,
                                                .File = _cache->ArrivalOf(request.Uri, request.Version),
                                                .ConnectTimeout = request.Patience,
                                                .StallTimeout = StallTimeout,
                                                .Progress = request.Tell},
                token));
            // After a failed answer `bundle` stays null, and that alone decides below between
            // Completed and Error.
            if (answer.IsSuccess())
                bundle = co_await _cache->Keep(request.Uri, request.Version, answer.Body, token);
        }
    } catch (const Cancelled&) {
        Log::Warning(QString("Url: %1. Cancelled").arg(request.Uri));
        // Passed on, so the caller can tell being called off from a failure. The closing `tell` is
        // skipped then.
        throw;
    } catch (const ArchiveError& error) {
        // The server's answer may have been a success, so the outcome is changed here. This covers
        // archives from the device as well as those just downloaded.
        answer.Outcome = HttpOutcome::DataError;
        answer.Error = error.what();
        isUnreadable = true;
    }
    info.Status = bundle ? BundleDownloadStatus::Completed : BundleDownloadStatus::Error;
    info.ResponseCode = answer.Code;
    info.ErrorMessage = answer.Error;
    if (bundle)
        AddFigures(info, answer.Received, FrameLoop::Current().RealTime() - begin);
    else
        Log::Error(QString("Url: %1. Code: %2 | Result: %3 | Error: %4")
                .arg(request.Uri, QString::number(answer.Code), NameOf(answer.Outcome), answer.Error));
    tell();
    // A failure that the answer calls lasting is reported in the same flag as an unreadable
    // archive.
    co_return DownloadResult{bundle, answer.Outcome, answer.Code, isUnreadable || answer.IsLasting};
}

Task<JsonDownloadResult> AssetBundlesManifestDownloader::DownloadJsonFile(
    QString url, Seconds patience, std::stop_token token)
{
    const auto answer = OfServer(
        co_await Send({.Url = url, .ConnectTimeout = patience, .StallTimeout = StallTimeout}, std::move(token)));
    // Null stands for failure in the result, so an answer without a body becomes an empty array
    // that isn't null.
    if (answer.IsSuccess())
        co_return JsonDownloadResult{answer.Body.isNull() ? QByteArray("") : answer.Body, answer.Outcome, answer.Code};
    Log::Error(QString("Failed to download json. Result: %1. Error: %2.").arg(NameOf(answer.Outcome), answer.Error));
    co_return JsonDownloadResult{QByteArray(), answer.Outcome, answer.Code};
}

} // namespace Code
