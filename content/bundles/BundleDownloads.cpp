/*
 * Repeats downloads until they succeed or the attempts run out. Lists and bundles go through the
 * same kind of loop: wait until online, try once, then let PrepareNext count the failure, pause
 * and look for an address, or say that it is enough. A list falls back on the copy that
 * BundleCache kept; a bundle that is damaged on the device is deleted and fetched again.
 * Overlapping questions for one list share a ListAnswer, and _unreadable remembers between calls
 * which versions arrived broken.
 */
#include "content/bundles/BundleDownloads.h"

#include "platform/Log.h"
#include "server/IConnect.h"
#include "server/INetworkService.h"

#include <QScopeGuard>

namespace Code {

namespace {
constexpr int NotFound = 404;
constexpr int WithAList = 2; // attempts at a newer list, when the device has one
}

void BundleDownloads::Construct(BundleCache& cache, AssetBundleDownloader& bundles,
    AssetBundlesManifestDownloader& lists, IConnect& connect, INetworkService& network,
    INetworkWarningManager& warnings)
{
    _cache = &cache;
    _bundles = &bundles;
    _lists = &lists;
    _connect = &connect;
    _network = &network;
    _warnings = &warnings;
}

Task<> BundleDownloads::WaitForInternetToTurnOn(std::stop_token token)
{
    _warnings->ToggleState(!_network->IsOnlineMode());
    while (!_network->IsOnlineMode())
        co_await DelayRealtime(1s, token);
    _warnings->ToggleState(false);
}

Task<bool> BundleDownloads::PrepareNext(Attempts& attempts, HttpOutcome outcome, int code, std::stop_token token)
{
    ++attempts.failures;
    if (attempts.effort.IsTold)
        _warnings->ShowRequestErrorWidget(attempts.name, attempts.failures, code);
    // With three attempts the pauses are 1 and 2 seconds; the third failure ends it without a
    // pause.
    if (attempts.failures >= attempts.effort.Attempts)
        co_return false;
    Log::Info(QString("%1. Trying to change the CDN after %2 seconds.").arg(NameOf(outcome)).arg(attempts.failures));
    co_await DelayRealtime(1s * attempts.failures, token);
    attempts.url = co_await Within(_connect->PingCheckAndChangeCdnLink(attempts.url), token);
    co_return true;
}

Task<QByteArray> BundleDownloads::DownloadManifestJson(QString uri, std::stop_token token, DownloadEffort effort)
{
    if (uri.isEmpty()) {
        Log::Error("Empty manifest link!");
        co_return {};
    }
    const int question = ++_questions;
    auto& answered = _answered[BundleCache::PathOf(uri)];
    // The map has only a weak pointer: an answer lives while some question that shares it is under
    // way, so a later question starts afresh.
    const auto newest = answered.expired() ? std::make_shared<ListAnswer>() : answered.lock();
    answered = newest;
    auto last = co_await _cache->ReadList(uri, token);
    if (!last.isEmpty() && !co_await SaysSomething(last, effort, token))
        last.clear();
    if (!last.isEmpty())
        effort.Attempts = std::min(effort.Attempts, WithAList);
    // Stays so when the task is stopped before the first answer, and the guard then reports it.
    auto outcome = RequestProcessStatus::Cancelled;
    const auto end = qScopeGuard([&] { _warnings->HideWarning(uri, outcome); });
    for (Attempts attempts{uri, uri, effort};;) {
        co_await WaitForInternetToTurnOn(token);
        const auto result = co_await DownloadOnce(attempts, token);
        const bool isThere = !result.DownloadedJson.isEmpty();
        outcome = isThere ? RequestProcessStatus::Completed : RequestProcessStatus::Error;
        // If questions 1 and 2 overlap and 2 is answered first, the late answer to 1 is neither
        // shared nor kept, and its caller gets that of 2.
        if (isThere && newest->Question < question) {
            *newest = {question, result.DownloadedJson};
            // A list that belongs to an edition is stored here only if no readable one was kept.
            // Otherwise BundleEditions still needs the old one to compare with, and stores the new
            // one in Take.
            if (result.DownloadedJson != last && !(effort.IsOfEdition && !last.isEmpty()))
                co_await _cache->KeepList(uri, result.DownloadedJson, token);
        }
        if (isThere || !co_await PrepareNext(attempts, result.RequesResult, result.Code, token))
            co_return newest->Json.isEmpty() ? last : newest->Json;
    }
}

Task<JsonDownloadResult> BundleDownloads::DownloadOnce(const Attempts& attempts, std::stop_token token)
{
    auto result = co_await _lists->DownloadJsonFile(attempts.url, attempts.Patience(), token);
    // An empty object counts as an answer and so ends the attempts, provided it passes the check
    // below.
    if (attempts.effort.MayBeUnpublished && result.Code == NotFound)
        result.DownloadedJson = "{}";
    if (!result.DownloadedJson.isEmpty() && !co_await SaysSomething(result.DownloadedJson, attempts.effort, token))
        result = {{}, HttpOutcome::DataError, result.Code};
    co_return result;
}

Task<bool> BundleDownloads::SaysSomething(QByteArray json, DownloadEffort effort, std::stop_token token)
{
    if (!effort.Check)
        co_return true;
    try {
        co_await OnWorker([=] { effort.Check(json); }, token);
        co_return true;
    } catch (const JsonError& error) {
        Log::Error(QString("A list can't be read: ") + error.what());
        co_return false;
    }
}

Task<Shared<Bundle>> BundleDownloads::DownloadAssetBundle(
    QString uri, QString name, QString version, std::stop_token token, DownloadEffort effort)
{
    auto outcome = RequestProcessStatus::Cancelled;
    const auto end = qScopeGuard([&] { _warnings->HideWarning(uri, outcome); });
    bool isCleared = false; // only once: some disks delete nothing
    for (Attempts attempts{uri, uri, effort};;) {
        const bool isOnDevice = _cache->IsVersionCached(attempts.url, version);
        // Two unreadable arrivals, in this call or earlier ones, end the loop here. IsNeeded is
        // used up by this test and buys one more fetch.
        if (!isOnDevice && IsGivenUp(uri, version) && !std::exchange(effort.IsNeeded, false))
            co_return nullptr;
        if (!isOnDevice)
            co_await WaitForInternetToTurnOn(token);
        const auto result = co_await _bundles->DownloadAssetBundle(
            {attempts.url, name, version, attempts.Patience(), effort.Tell}, token);
        outcome = result.DownloadedBundle ? RequestProcessStatus::Completed : RequestProcessStatus::Error;
        // A copy that was on the device already isn't counted: it may have been damaged after it
        // arrived.
        if (!isOnDevice && result.IsUnreadable)
            ++_unreadable[{BundleCache::PathOf(uri), version}];
        // The next turn follows at once, with no failure counted and no pause. If the file can't
        // be deleted, the second failure goes to PrepareNext.
        if (!result.DownloadedBundle && isOnDevice && !std::exchange(isCleared, true)) {
            Log::Warning("Damaged on the device, fetched anew: " + name);
            _cache->Remove(attempts.url, version);
        } else if (result.DownloadedBundle || !co_await PrepareNext(attempts, result.RequesResult, result.Code, token))
        {
            co_return result.DownloadedBundle;
        }
    }
}

} // namespace Code
