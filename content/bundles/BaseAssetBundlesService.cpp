/*
 * Finds assets through a catalogue and gets their bundles from the device or the network. A key
 * goes through _assets to its entry, and LoadAssetBundle turns the entry into a bundle, with
 * simultaneous requests sharing one download in _coming. Two routines work behind this:
 * FetchMissing tries failed records again, and FetchEach brings the bundles of a newer edition,
 * after which the catalogue may be read again. SetAssets puts a new catalogue in place and wakes
 * those who wait in UntilNewer. The maps have no lock, so they must be used from one thread.
 */
#include "content/bundles/BaseAssetBundlesService.h"

#include "content/IAsyncSpriteCreateService.h"
#include "content/bundles/BundleAddresses.h"
#include "platform/SettledWithin.h"

namespace Code {

namespace {

constexpr Seconds ShortestPause = 2s, LongestPause = 1min;
constexpr int Attempts = 3; // the menu opens without what can't be had

} // namespace

void BaseAssetBundlesService::Construct(BundleDownloads& downloads, BundleEditions& editions,
    BundleAddresses& addresses, BundleCache& cache, IAsyncSpriteCreateService& sprites, FileCacheService& files)
{
    _editions = &editions;
    _downloads = &downloads;
    _addresses = &addresses;
    _cache = &cache;
    _sprites = &sprites;
    // Finished downloads in _coming still hold their bundles. Without this they would stay open
    // after the files are cleared, until the next load happens to sweep them out.
    _cleared = files.Cleared.Subscribe([this] { LetGoOfThoseHere(); });
}

// Both the stop and the clearing are needed. FetchLater starts the routine only when the list
// grows from nothing to one, so an entry left behind would keep it from ever starting again. The
// assets of the last catalogue stay usable.
void BaseAssetBundlesService::UnloadAssetBundles()
{
    _fetchingMissing.Stop();
    _missing.clear();
    _reading.reset();
}

Task<> BaseAssetBundlesService::CatalogueRead()
{
    // The task is kept after it ends, so later callers get the same finished reading until
    // UnloadAssetBundles or OutdateCatalogue resets it. Those who come during the reading wait for
    // the same one.
    if (!_reading)
        _reading = InitializeAsync();
    return *_reading;
}

Task<QImage> BaseAssetBundlesService::LoadPicture(QString key, AssetsGroups group, QSize shown)
{
    const auto asset = co_await FindAsset(key, AssetKind::Picture);
    if (!asset) {
        Log::Error(key.isEmpty() ? QString("Asset key is empty.")
                                 : '[' + _name + "] Failed to load asset named: " + key + "!");
        co_return QImage();
    }
    co_return co_await _sprites->CreateSpriteFromBundle(asset, group, {}, shown);
}

QString BaseAssetBundlesService::GetCatalogueUrl() const
{
    return _addresses->Of(_folder + '/' + _catalogue + ".json");
}

// Downloads, the cache and the check for given up bundles all go by this address together with the
// hash. An address built in another way would miss what is already on the device.
QString BaseAssetBundlesService::GetBundleUrl(const BundleInfo& entry) const
{
    return _addresses->Of(_folder + '/' + entry.BundleName);
}

bool BaseAssetBundlesService::IsGivenUp(const BundleInfo& entry) const
{
    return _downloads->IsGivenUp(GetBundleUrl(entry), entry.Hash);
}

bool BaseAssetBundlesService::IsOnDevice(const BundleInfo& entry) const
{
    return _cache->IsVersionCached(GetBundleUrl(entry), entry.Hash);
}

// What lies in one folder is shown together, such as a story's record and its pictures.
ListedBundles BaseAssetBundlesService::NameBundles(
    const BundlesByAddress& assets, const std::vector<const BundlesById*>& records) const
{
    ListedBundles named;
    const auto add = [&](const BundleInfo& entry) {
        // The last field is the address without its file name: "a/b/c.png" gives "a/b". An address
        // with no slash gives an empty folder, so all such entries fall into one group.
        named.push_back({GetBundleUrl(entry), entry.Hash, entry.AssetAddress, entry.AssetAddress.section('/', 0, -2)});
    };
    for (const auto& [address, entry] : assets)
        add(entry);
    for (const auto* group : records)
        for (const auto& [id, entry] : *group)
            add(entry);
    return named;
}

// True only if everything asked for has come within the patience of one second. Otherwise the
// fetching goes on, and RenewAfter reads the catalogue again once it succeeds. Restart stops the
// fetching of an earlier call, so only the latest edition is pursued.
Task<bool> BaseAssetBundlesService::FetchNewer(ListedBundles bundles, std::set<QString> paths)
{
    constexpr Seconds patience = 1s;
    // Leaves what is asked for and not yet settled. If A and B are asked for and B is settled,
    // only A is fetched; if both are, the list is empty and FetchEach succeeds without a download.
    std::erase_if(bundles, [&](const ListedBundle& one) {
        const auto path = BundleCache::PathOf(one.Url);
        return !paths.contains(path) || _settled.contains(path);
    });
    const auto fetching = FetchEach(std::move(bundles), _fetchingNewer.Restart());
    co_await SettledWithin(patience, fetching);
    if (!fetching.IsDone())
        Forget(RenewAfter(fetching));
    co_return fetching.IsDone() && !fetching.IsFailed() && fetching.Result();
}

// False when one can't be had: the next reading of the catalogue tries again. What is damaged at the server, or finds
// no room on the device, keeps nothing new from the player.
Task<bool> BaseAssetBundlesService::FetchEach(ListedBundles bundles, std::stop_token stop)
{
    for (const auto& one : bundles) {
        // The bundle's name is regained from the end of its address, the reverse of GetBundleUrl:
        // ".../cards/b1" gives "b1". This holds only while bundle names contain no slash.
        const BundleInfo entry{{}, one.Name, one.Url.section('/', -1), one.Version};
        if (!co_await Within(LoadAssetBundle(entry), stop) && !IsGivenUp(entry))
            co_return false;
        _settled.insert(BundleCache::PathOf(one.Url));
    }
    co_return true;
}

Task<> BaseAssetBundlesService::RenewAfter(Task<bool> fetching)
{
    // By now every path that was fetched is in _settled, so the new reading doesn't wait for them
    // again. After a failure nothing is renewed and the last catalogue stays.
    if (co_await fetching)
        co_await RenewCatalogue();
}

void BaseAssetBundlesService::SetAssets(Shared<BundlesByAddress> assets)
{
    const auto versionIn = [](const BundlesByAddress& all, const QString& key) {
        const auto found = all.Find(key);
        return found ? found->Hash : QString();
    };
    const auto last = std::exchange(_assets, std::move(assets));
    std::vector<TaskSource<>> newer;
    // Picks out the keys whose hash differs between the two catalogues. A key that has vanished
    // counts as changed, since its hash becomes empty; one that is in neither compares equal and
    // goes on waiting.
    std::erase_if(_followed, [&](const auto& followed) {
        const bool isNewer = versionIn(*last, followed.first) != versionIn(*_assets, followed.first);
        if (isNewer)
            newer.push_back(followed.second);
        return isNewer;
    });
    // Finished only after the walk over _followed is over: someone who wakes may call UntilNewer
    // at once, and that inserts into the same map.
    for (const auto& one : newer)
        one.Finish();
}

Task<Shared<Bundle>> BaseAssetBundlesService::LoadAssetBundle(BundleInfo entry, bool isNeeded)
{
    if (entry.BundleName.isEmpty() || entry.Hash.isEmpty()) {
        Log::Error("There is no bundle for " + entry.AssetAddress);
        return Finished(Shared<Bundle>());
    }
    // Has to come before the search. Otherwise a finished download that failed would be found
    // again and its null handed out, with no new attempt.
    LetGoOfThoseHere();
    const auto known = _coming.find(entry.BundleName);
    if (known != _coming.end())
        return known->second;
    const auto coming = _downloads->DownloadAssetBundle(GetBundleUrl(entry), entry.BundleName, entry.Hash, {},
        {.Attempts = Attempts, .IsTold = false, .IsNeeded = isNeeded});
    return _coming.emplace(entry.BundleName, coming).first->second;
}

// What has come lies on the device: only those who use a bundle keep it open.
void BaseAssetBundlesService::LetGoOfThoseHere()
{
    std::erase_if(_coming, [](const auto& bundle) { return bundle.second.IsDone(); });
}

void BaseAssetBundlesService::FetchLater(const BundleInfo& entry)
{
    // The order of the conditions matters: what is given up never enters the list, and a second
    // request for the same name changes nothing. Size one means the list was empty, so the routine
    // has to be started; later entries are picked up by its next pass.
    if (!IsGivenUp(entry) && _missing.emplace(entry.BundleName, entry).second && _missing.size() == 1)
        Forget(FetchMissing(_fetchingMissing.Restart()));
}

Task<> BaseAssetBundlesService::FetchMissing(std::stop_token stop)
{
    // The pauses double up to the limit: 2, 4, 8, 16 and 32 seconds, then 60 each time.
    for (Seconds pause = ShortestPause; !_missing.empty(); pause = std::min(2 * pause, LongestPause)) {
        co_await DelayRealtime(pause, stop);
        // Walks over a copy, because FetchLater and UnloadAssetBundles can change _missing while a
        // download is awaited.
        const auto wanted = _missing;
        size_t come = 0;
        for (const auto& [name, entry] : wanted)
            if (co_await Within(LoadAssetBundle(entry), stop))
                come += _missing.erase(name);
            else if (IsGivenUp(entry))
                _missing.erase(name);
        // Told once for a pass, however many records came. Those that were given up leave the list
        // too but don't count.
        if (come > 0)
            OnMissingCame();
    }
}

bool BaseAssetBundlesService::IsHere(const QString& key) const
{
    const auto found = _assets->Find(key);
    return found && IsOnDevice(*found);
}

// Means only that the catalogue has the key and its bundle isn't given up. It doesn't tell whether
// a download has begun, and it is also true for what is already here.
bool BaseAssetBundlesService::IsComing(const QString& key) const
{
    const auto found = _assets->Find(key);
    return found && !IsGivenUp(*found);
}

Task<FoundAsset> BaseAssetBundlesService::FindAsset(QString key, AssetKind kind)
{
    const auto entry = _assets->Find(key);
    if (!entry)
        co_return FoundAsset();
    const auto bundle = co_await LoadAssetBundle(*entry);
    // An animation consists of several files in its bundle; the record among them names the others.
    const auto address =
        bundle ? bundle->Find(kind == AssetKind::Record ? QString() : entry->FileName, kind) : QString();
    // A missing bundle and a missing file end alike, in an empty result. Otherwise the result
    // carries the bundle along, which keeps it open after _coming has let go of it.
    co_return address.isNull() ? FoundAsset() : FoundAsset{bundle, address};
}

} // namespace Code
