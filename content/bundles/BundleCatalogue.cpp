#include "content/bundles/BundleCatalogue.h"

namespace Code {

namespace {

constexpr std::array TextsOfBundle{
    &BundleInfo::FileName, &BundleInfo::AssetAddress, &BundleInfo::BundleName, &BundleInfo::Hash};

}

// No other key has the same.
size_t PackedBundles::HashOf(QByteArrayView key) const
{
    auto hash = qHash(key);
    for (auto found = _places.find(hash); found != _places.end() && KeyAt(found->second) != key;
         found = _places.find(hash))
        ++hash;
    return hash;
}

std::optional<size_t> PackedBundles::PlaceOf(QByteArrayView key) const
{
    const auto found = _places.find(HashOf(key));
    return found == _places.end() ? std::nullopt : std::optional<size_t>(found->second);
}

BundleInfo PackedBundles::At(size_t place) const
{
    BundleInfo entry;
    const char* text = KeyAt(place).end();
    for (const auto member : TextsOfBundle) {
        const QByteArrayView next(text + 1);
        entry.*member = QString::fromUtf8(next);
        text = next.end();
    }
    return entry;
}

void PackedBundles::Put(const QByteArray& key, const BundleInfo& entry)
{
    const auto begin = uint32_t(_texts.size());
    _texts += key + '\0';
    for (const auto member : TextsOfBundle)
        _texts += (entry.*member).toUtf8() + '\0';
    const auto [found, isNew] = _places.try_emplace(HashOf(key), uint32_t(size()));
    if (isNew)
        _begins.push_back(begin);
    else
        _begins[found->second] = begin;
}

} // namespace Code
