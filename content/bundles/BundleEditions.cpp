/*
 * Supplies what the templates in the header need of the disk: the list that was kept, and a
 * cleanup that spares editions still in use.
 */
#include "content/bundles/BundleEditions.h"

namespace Code {

void BundleEditions::Construct(BundleCache& cache, const BundleDownloads& downloads)
{
    _cache = &cache;
    _downloads = &downloads;
}

Task<QByteArray> BundleEditions::ReadKept(QString uri, std::stop_token token) const
{
    // Empty when all is on disk anyway, so Choose takes the newest edition at once.
    return _downloads->AreOnDisk() ? Finished(QByteArray()) : _cache->ReadList(std::move(uri), std::move(token));
}

Task<> BundleEditions::DropOthers(QString uri, ListedBundles bundles)
{
    // Editions that nobody holds any more name nothing, so their bundles may go.
    for (const auto& held : _held[BundleCache::PathOf(uri)])
        std::ranges::move(held.Name(), std::back_inserter(bundles));
    return _cache->KeepOnly(std::move(bundles));
}

} // namespace Code
