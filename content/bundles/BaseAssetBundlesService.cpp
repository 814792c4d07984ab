#include "content/bundles/BaseAssetBundlesService.h"

#include "content/IAsyncSpriteCreateService.h"
#include "content/bundles/BundleAddresses.h"

namespace Code {

namespace {

constexpr Seconds ShortestPause = 2s, LongestPause = 1min;
constexpr int Attempts = 3; // the menu opens without what can't be had

} // namespace

void BaseAssetBundlesService::Construct(
    BundleDownloads& downloads, BundleAddresses& addresses, BundleCache& cache, IAsyncSpriteCreateService& sprites)
{
    _downloads = &downloads;
    _addresses = &addresses;
    _cache = &cache;
    _sprites = &sprites;
}

void BaseAssetBundlesService::UnloadAssetBundles()
{
    _fetchingMissing.Stop();
    _missing.clear();
    _bundles.clear();
    _reading.reset();
}

Task<> BaseAssetBundlesService::CatalogueRead()
{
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

QString BaseAssetBundlesService::GetBundleUrl(const BundleInfo& entry) const
{
    return _addresses->Of(_folder + '/' + entry.BundleName);
}

bool BaseAssetBundlesService::IsGivenUp(const Wanted& bundle) const
{
    return !bundle.IsNeeded && _downloads->IsGivenUp(GetBundleUrl(bundle.Entry), bundle.Entry.Hash);
}

void BaseAssetBundlesService::SetAssets(const BundlesByAddress& assets, const std::vector<const BundlesById*>& configs)
{
    _assets = assets;
    ListedBundles named;
    for (const auto& [address, entry] : assets)
        named.push_back({GetBundleUrl(entry), entry.Hash});
    for (const auto* group : configs)
        for (const auto& [id, entry] : *group)
            named.push_back({GetBundleUrl(entry), entry.Hash});
    Forget(_cache->KeepOnly(std::move(named)));
}

Task<Shared<Bundle>> BaseAssetBundlesService::LoadAssetBundle(Wanted wanted)
{
    const auto& name = wanted.Entry.BundleName;
    if (name.isEmpty() || wanted.Entry.Hash.isEmpty()) {
        Log::Error("There is no bundle for " + wanted.Entry.AssetAddress);
        co_return nullptr;
    }
    const auto bundle = co_await Download(wanted, true);
    if (!bundle && !IsGivenUp(wanted) && _missing.emplace(name, wanted).second && _missing.size() == 1)
        Forget(FetchMissing(_fetchingMissing.Restart()));
    co_return bundle;
}

Task<Shared<Bundle>> BaseAssetBundlesService::Download(const Wanted& wanted, bool isTold)
{
    const auto& [entry, isNeeded] = wanted;
    auto known = _bundles.find(entry.BundleName);
    // One that failed is tried again.
    if (known != _bundles.end() && known->second.IsDone() && (known->second.IsFailed() || !known->second.Result()))
        known = (_bundles.erase(known), _bundles.end());
    if (known == _bundles.end())
        known = _bundles
                    .emplace(entry.BundleName,
                        _downloads->DownloadAssetBundle(GetBundleUrl(entry), entry.BundleName, entry.Hash, {},
                            {.Attempts = Attempts, .IsTold = isTold, .IsNeeded = isNeeded}))
                    .first;
    return known->second;
}

Task<> BaseAssetBundlesService::FetchMissing(std::stop_token stop)
{
    for (Seconds pause = ShortestPause; !_missing.empty(); pause = std::min(2 * pause, LongestPause)) {
        co_await DelayRealtime(pause, stop);
        const auto wanted = _missing;
        size_t come = 0;
        for (const auto& [name, bundle] : wanted)
            if (co_await Within(Download(bundle, false), stop))
                come += _missing.erase(name);
            else if (IsGivenUp(bundle))
                _missing.erase(name);
        if (come > 0)
            OnMissingCame();
    }
}

Task<FoundAsset> BaseAssetBundlesService::FindAsset(QString key, AssetKind kind)
{
    const auto found = _assets.find(key);
    if (found == _assets.end())
        co_return FoundAsset();
    const auto entry = found->second;
    const auto bundle = co_await LoadAssetBundle({entry});
    // An animation consists of several files in its bundle; the record among them names the others.
    const auto address =
        bundle ? bundle->Find(kind == AssetKind::Record ? QString() : entry.FileName, kind) : QString();
    co_return address.isNull() ? FoundAsset() : FoundAsset{bundle, address};
}

} // namespace Code
