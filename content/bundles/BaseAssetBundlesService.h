#pragma once

#include "content/AssetsGroups.h"
#include "content/bundles/BundleCatalogue.h"
#include "content/bundles/BundleDownloads.h"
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
    void Construct(
        BundleDownloads& downloads, BundleAddresses& addresses, BundleCache& cache, IAsyncSpriteCreateService& sprites);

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

protected:
    virtual Task<> InitializeAsync() = 0;
    // Something that was asked for in vain can be had now.
    virtual void OnMissingCame() {}
    // Null, and logged, when there is none.
    Task<QImage> LoadPicture(QString key, AssetsGroups group, QSize shown = {});

    // What the menu can't open without is never given up.
    enum class Records
    {
        Spare,
        Needed
    };
    BaseAssetBundlesService(QString name, QString folder, QString catalogue, Records records = Records::Spare)
        : _name(std::move(name)), _folder(std::move(folder)), _catalogue(std::move(catalogue)), _records(records)
    {
    }

    template <class T>
    Task<std::optional<T>> LoadCatalogue(DownloadEffort effort = {})
    {
        auto catalogue = co_await _downloads->DownloadList<T>(GetCatalogueUrl(), {}, effort);
        if (!catalogue)
            Log::Error('[' + _name + "] Catalog is null or empty");
        co_return catalogue;
    }
    // Takes over what a new catalogue says. Bundles that it doesn't name any more are deleted from the device.
    void SetAssets(const BundlesByAddress& assets, const std::vector<const BundlesById*>& configs);

    // One for each entry, in their order; null where it can't be had.
    template <class T>
    Task<std::vector<Shared<T>>> LoadConfigs(BundlesById entries)
    {
        std::vector<Task<Shared<T>>> loading;
        for (const auto& [id, entry] : entries)
            loading.push_back(LoadConfig<T>(entry));
        return WhenAll(std::move(loading));
    }

private:
    QString GetCatalogueUrl() const;
    QString GetBundleUrl(const BundleInfo& entry) const;
    struct Wanted
    {
        BundleInfo Entry{};
        bool IsNeeded = false;
    };
    bool IsGivenUp(const Wanted& bundle) const;
    // A bundle that can't be had now is tried again later, unless it is damaged at the server. OnMissingCame tells when
    // it has come.
    Task<Shared<Bundle>> LoadAssetBundle(Wanted bundle);
    Task<Shared<Bundle>> Download(const Wanted& bundle, bool isTold);
    Task<> FetchMissing(std::stop_token stop);
    template <class T>
    Task<Shared<T>> LoadConfig(BundleInfo entry)
    {
        const auto bundle = co_await LoadAssetBundle({entry, _records == Records::Needed});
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

    const QString _name, _folder, _catalogue;
    const Records _records;
    BundleDownloads* _downloads = nullptr;
    BundleAddresses* _addresses = nullptr;
    BundleCache* _cache = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
    std::optional<Task<>> _reading;
    BundlesByAddress _assets;
    std::map<QString, Task<Shared<Bundle>>> _bundles; // by name; all who want one wait for the same download
    std::map<QString, Wanted> _missing;
    Routine _fetchingMissing;
};

} // namespace Code
