#include "content/bundles/BundleEditions.h"

namespace Code {

void BundleEditions::Construct(BundleCache& cache, const BundleDownloads& downloads)
{
    _cache = &cache;
    _downloads = &downloads;
}

Task<QByteArray> BundleEditions::ReadKept(QString uri, std::stop_token token) const
{
    return _downloads->AreOnDisk() ? Finished(QByteArray()) : _cache->ReadList(std::move(uri), std::move(token));
}

void BundleEditions::Hold(const QString& uri, std::weak_ptr<const void> list, ListedBundles bundles)
{
    auto& held = _held[BundleCache::PathOf(uri)];
    std::erase_if(held, [](const Held& one) { return one.By.expired(); });
    held.push_back({std::move(list), std::move(bundles)});
}

Task<> BundleEditions::DropOthers(QString uri, ListedBundles bundles)
{
    for (const auto& one : _held[BundleCache::PathOf(uri)])
        if (!one.By.expired())
            bundles.insert(bundles.end(), one.Bundles.begin(), one.Bundles.end());
    return _cache->KeepOnly(std::move(bundles));
}

} // namespace Code
