#pragma once

#include "content/bundles/AssetBundleDownloader.h"
#include "platform/FrameLoop.h"
#include "platform/Json.h"
#include "server/INetworkWarningManager.h"

namespace Code {

class IConnect;
class INetworkService;

// How often something is tried, and whether a popup tells the player that it was in vain: not when the caller does.
struct DownloadEffort
{
    int Attempts = INetworkWarningManager::MaxRequestsCount;
    Seconds FirstPatience = 5s; // until the first byte comes; later attempts have more
    bool IsTold = true;
    bool IsNeeded = false;         // tried once more though it was given up: nothing goes on without it
    bool MayBeUnpublished = false; // a list that isn't there yet is an empty one
    bool IsOfEdition = false;      // the device goes by this list only when BundleEditions says so
    std::function<void(const QByteArray&)> Check{}; // on a worker; throws JsonError for a list that says nothing
    Progress Tell{};                                // of what comes of a bundle
};

// Fetches bundles and their lists with patience: while the device is offline it waits, with the player's knowledge;
// whatever else fails is tried again, ever later and at the address of the content network that answers first, but only
// a few times. Meanwhile the list counts that was read last.
class BundleDownloads
{
public:
    virtual ~BundleDownloads() = default;
    void Construct(BundleCache& cache, AssetBundleDownloader& bundles, AssetBundlesManifestDownloader& lists,
        IConnect& connect, INetworkService& network, INetworkWarningManager& warnings);

    template <class T>
    Task<std::optional<T>> DownloadList(QString uri, std::stop_token token, DownloadEffort effort = {})
    {
        effort.Check = [](const QByteArray& json) { Json::ReadAnswer<T>(json); };
        const auto json = co_await DownloadManifestJson(uri, token, effort);
        if (json.isEmpty())
            co_return std::nullopt;
        co_return co_await OnWorker([json] { return Json::Read<T>(json); }, token);
    }

    // Null once it gives up. When others have asked later and were answered sooner, all get their list, which is newer.
    virtual Task<QByteArray> DownloadManifestJson(QString uri, std::stop_token token, DownloadEffort effort = {});
    virtual Task<Shared<Bundle>> DownloadAssetBundle(
        QString uri, QString name, QString version, std::stop_token token, DownloadEffort effort = {});
    // Whether all that is published lies on this machine anyway.
    virtual bool AreOnDisk() const { return false; }
    bool IsOnDevice(const QString& uri, const QString& version) const { return _cache->IsVersionCached(uri, version); }
    // It has arrived twice and can't be opened: only a list that names another helps.
    bool IsGivenUp(const QString& uri, const QString& version) const
    {
        const auto known = _unreadable.find({BundleCache::PathOf(uri), version});
        return known != _unreadable.end() && known->second >= 2;
    }

private:
    // What the next attempt needs to know of those before it.
    struct Attempts
    {
        QString url;
        QString name; // for the warning: the same at each address
        DownloadEffort effort;
        int failures = 0;
        // Longer each time, as a slow network answers, too; but together the attempts take less than a minute.
        Seconds Patience() const { return (1 + 0.4 * failures) * effort.FirstPatience; }
    };
    Task<> WaitForInternetToTurnOn(std::stop_token token);
    Task<JsonDownloadResult> DownloadOnce(const Attempts& attempts, std::stop_token token);
    // False, and logged, for a list that says nothing.
    static Task<bool> SaysSomething(QByteArray json, DownloadEffort effort, std::stop_token token);
    // After a failure: waits a little, and looks for the content network's best address. False when there were enough
    // attempts.
    Task<bool> PrepareNext(Attempts& attempts, HttpOutcome outcome, int code, std::stop_token token);

    BundleCache* _cache = nullptr;
    AssetBundleDownloader* _bundles = nullptr;
    AssetBundlesManifestDownloader* _lists = nullptr;
    IConnect* _connect = nullptr;
    INetworkService* _network = nullptr;
    INetworkWarningManager* _warnings = nullptr;
    // To the newest of those questions for a list that are on their way together.
    struct ListAnswer
    {
        int Question = 0;
        QByteArray Json;
    };
    int _questions = 0;
    std::map<QString, std::weak_ptr<ListAnswer>> _answered; // by path
    std::map<std::pair<QString, QString>, int> _unreadable; // how often, by path and version
};

} // namespace Code
