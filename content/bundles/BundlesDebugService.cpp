/*
 * Keeps the latest record of each bundle's download and tells subscribers whether it was added,
 * replaced or removed.
 */
#include "content/bundles/BundlesDebugService.h"

#include <cmath>

namespace Code {

namespace {

QString KeyOf(QString name)
{
    return name.remove(".bundle");
}

} // namespace

double BundlesExtention::Round(double value, int digits)
{
    const double scale = std::pow(10, digits);
    // With two digits 0.125 becomes 12.5, then 12, and so 0.12.
    return std::nearbyint(value * scale) / scale;
}

double BundlesExtention::BytesToMegabytes(int64_t bytes, int digits)
{
    return Round(double(bytes) / (1 << 20), digits);
}

double BundlesExtention::GetDownloadedSpeedToMbit(double megabytes, double seconds, int digits)
{
    // Eight bits to the byte: 10 megabytes in 4 seconds make 20.
    return seconds <= 0 ? 0 : Round(megabytes * 8 / seconds, digits);
}

void BundlesDebugService::AddDownloadInfo(const BundleDownloadInfo& info)
{
    if (!_isEnabled)
        return;
    auto [place, isNew] = _infos.emplace(KeyOf(info.Name), info);
    // A replaced record keeps its place in the order, so an update doesn't move it.
    if (!isNew)
        place.value() = info;
    (isNew ? NewItemAddedEvent : ItemUpdatedEvent)(info);
}

void BundlesDebugService::RemoveDownloadedInfo(const QString& bundleName)
{
    const auto key = KeyOf(bundleName);
    if (_infos.erase(key) > 0)
        RemovedItemEvent(key);
}

} // namespace Code
