/*
 * Packs entries into one UTF-8 text and notes only where each piece begins and how long it is. Put
 * writes the pieces and At builds an entry from them again. Both Put and PlaceOf reach a key
 * through HashOf, which relies on entries never being removed one by one.
 */
#include "content/bundles/BundleCatalogue.h"

namespace Code {

namespace {

// Most of them are part of another one that stands before them.
constexpr std::array TextsOfBundle{
    &BundleInfo::AssetAddress, &BundleInfo::FileName, &BundleInfo::BundleName, &BundleInfo::Hash};

}

// No other key has the same.
size_t PackedBundles::HashOf(QByteArrayView key) const
{
    // If another key already has this number, say 70, the search goes on to 71. It ends at the key
    // itself or at the first free number, which Put then takes.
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
    for (size_t i = 0; i < TextsOfBundle.size(); ++i)
        entry.*TextsOfBundle[i] = QString::fromUtf8(TextOf(_entries[place].Texts[i]));
    return entry;
}

void PackedBundles::Put(const QByteArray& key, const BundleInfo& entry)
{
    const auto begin = _text.size();
    const auto add = [&](const QByteArray& text) {
        // The search starts where this entry begins. After the key Assets/a/banner.png at 0, the
        // same address adds nothing, and banner.png is the part that begins at 9 with size 10.
        auto found = _text.indexOf(text, begin);
        if (found < 0) {
            found = _text.size();
            if (const auto needed = found + text.size(); needed > _text.capacity())
                _text.reserve(needed + needed / 8); // by itself it would take room for twice as many
            _text += text;
        }
        return Part{uint32_t(found), uint32_t(text.size())};
    };
    Entry added{.Key = add(key)};
    for (size_t i = 0; i < TextsOfBundle.size(); ++i)
        added.Texts[i] = add((entry.*TextsOfBundle[i]).toUtf8());
    const auto [known, isNew] = _places.try_emplace(HashOf(key), uint32_t(size()));
    if (isNew)
        _entries.push_back(added);
    else
        _entries[known->second] = added;
}

} // namespace Code
