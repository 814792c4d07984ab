#pragma once

#include "content/AssetsGroups.h"
#include "content/bundles/BundleCatalogue.h"
#include "content/bundles/BundleEditions.h"
#include "content/bundles/IAssetSource.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Routine.h"

#include <QImage>

namespace Code {

class BundleAddresses;
class BundleCache;
class IAsyncSpriteCreateService;

// What belongs to no single story comes in three groups: cards, outfits, posters. Each has a folder on the content
// network with a catalogue, which tells in which bundle everything lies.
class BaseAssetBundlesService : public IAssetSource
{
public:
    void Construct(BundleDownloads& downloads, BundleEditions& editions, BundleAddresses& addresses, BundleCache& cache,
        IAsyncSpriteCreateService& sprites, FileCacheService& files);

    // Whoever needs the catalogue next reads it anew.
    void UnloadAssetBundles();
    // Ends when the catalogue has been read. When it can't be had, the last one stays.
    Task<> CatalogueRead();
    // Reads at once what has been published since. Until it has come the last catalogue counts, and what was loaded
    // stays.
    Task<> RenewCatalogue() { return InitializeAsync(); }
    // Has the catalogue read again, but only by whoever needs it next.
    void OutdateCatalogue() { _reading.reset(); }

    // By its address in the catalogue.
    Task<FoundAsset> FindAsset(QString key, AssetKind kind) override;
    bool IsHere(const QString& key) const override;
    bool IsComing(const QString& key) const override;
    Task<> UntilNewer(const QString& key) override { return _followed[key].GetTask(); }

protected:
    virtual Task<> InitializeAsync() = 0;
    // A record that LoadConfigs couldn't get can be had now.
    virtual void OnMissingCame() {}
    // Null, and logged, when there is none.
    Task<QImage> LoadPicture(QString key, AssetsGroups group, QSize shown = {});

    BaseAssetBundlesService(QString name, QString folder, QString catalogue)
        : _name(std::move(name)), _folder(std::move(folder)), _catalogue(std::move(catalogue))
    {
    }

    // Null, and logged, when there is none. The last one counts as long as bundles are missing of which the device has
    // an older version, with all that is new beside it. What takes longer than a moment is fetched behind it.
    template <class T>
    Task<Shared<T>> LoadCatalogue(DownloadEffort effort = {})
    {
        effort.IsOfEdition = true;
        const auto url = GetCatalogueUrl();
        auto read = co_await _downloads->DownloadList<T>(url, {}, effort);
        if (!read) {
            Log::Error('[' + _name + "] Catalog is null or empty");
            co_return nullptr;
        }
        const Shared<T> newest = std::make_shared<const T>(std::move(*read));
        const auto name = [this](const T& one) { return NameBundles(one.Assets, RecordsIn(one)); };
        if (name(*newest).empty())
            co_return newest;
        const auto fetch = [&](std::set<QString> paths) { return FetchNewer(name(*newest), std::move(paths)); };
        const auto edition = co_await _editions->Choose<T>(url, newest, name, fetch, {});
        _edition = edition.Read;
        if (!edition.Newer)
            co_return edition.Read;
        auto both = *edition.Read;
        Add(both, *edition.Newer);
        co_return std::make_shared<const T>(std::move(both));
    }
    // Takes over what a new catalogue says.
    template <class T>
    void SetAssets(const Shared<T>& catalogue)
    {
        SetAssets(Shared<BundlesByAddress>(catalogue, &catalogue->Assets));
    }

    bool IsOnDevice(const BundleInfo& entry) const;
    // One for each entry, in their order. Null where it can't be had: such a record is tried again later, unless it is
    // damaged at the server.
    template <class T>
    Task<std::vector<Shared<T>>> LoadConfigs(BundlesById entries)
    {
        std::vector<Task<Shared<T>>> loading;
        for (const auto& [id, entry] : entries)
            loading.push_back(LoadConfig<T>(entry));
        auto configs = co_await WhenAll(std::move(loading));
        for (size_t i = 0; const auto& [id, entry] : entries)
            if (!configs[i++])
                FetchLater(entry);
        co_return configs;
    }
    template <class T>
    Task<Shared<T>> LoadConfig(BundleInfo entry)
    {
        const auto bundle = co_await LoadAssetBundle(entry, true);
        if (!bundle)
            co_return nullptr;
        const auto read = [bundle, name = entry.FileName]() -> Shared<T> {
            auto config = Json::Read<T>(bundle->Read(name, AssetKind::Record));
            return config ? std::make_shared<const T>(std::move(*config)) : nullptr;
        };
        try {
            co_return co_await OnWorker(read);
        } catch (const std::exception& error) {
            Log::Error(QString("[%1] Failed to load asset named: %2! %3").arg(_name, entry.FileName, error.what()));
            co_return nullptr;
        }
    }

private:
    void SetAssets(Shared<BundlesByAddress> assets);
    QString GetCatalogueUrl() const;
    QString GetBundleUrl(const BundleInfo& entry) const;
    bool IsGivenUp(const BundleInfo& entry) const;
    // From the device, if it is there. Null when it can't be had. What is needed is never given up.
    Task<Shared<Bundle>> LoadAssetBundle(BundleInfo entry, bool isNeeded = false);
    ListedBundles NameBundles(const BundlesByAddress& assets, const std::vector<const BundlesById*>& records) const;
    Task<bool> FetchNewer(ListedBundles bundles, std::set<QString> paths);
    Task<bool> FetchEach(ListedBundles bundles, std::stop_token stop);
    Task<> RenewAfter(Task<bool> fetching);
    void LetGoOfThoseHere();
    void FetchLater(const BundleInfo& entry);
    Task<> FetchMissing(std::stop_token stop);

    const QString _name, _folder, _catalogue;
    BundleDownloads* _downloads = nullptr;
    BundleEditions* _editions = nullptr;
    BundleAddresses* _addresses = nullptr;
    BundleCache* _cache = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
    std::optional<Task<>> _reading;
    std::shared_ptr<const void> _edition; // of the catalogue: its bundles stay on the device
    Shared<BundlesByAddress> _assets = std::make_shared<const BundlesByAddress>();
    std::map<QString, TaskSource<>> _followed;       // until the catalogue has another version of them
    std::map<QString, Task<Shared<Bundle>>> _coming; // by name; all who want one wait for the same download
    std::map<QString, BundleInfo> _missing;          // records
    std::set<QString> _settled;                      // of newer editions, by path: nobody waits for them again
    Routine _fetchingMissing, _fetchingNewer;
    Subscription _cleared;
};

} // namespace Code
