#pragma once

#include "platform/Json.h"

#include <boost/unordered/unordered_flat_map.hpp>

namespace Code {

// In which bundle a part of the menu lies: of a story's card, an outfit, a poster.
struct BundleInfo
{
    QString FileName = "";     // the asset's name in its bundle
    QString AssetAddress = ""; // how records point at it: "Assets/…/banner.png"
    QString BundleName = "";   // the bundle's file
    QString Hash = "";         // its version, 32 hexadecimal digits
};
BOOST_DESCRIBE_STRUCT(BundleInfo, (), (FileName, AssetAddress, BundleName, Hash))

// Thousands of them in the order in which they came. They lie in one text: each is made anew when it is asked for.
class PackedBundles
{
public:
    size_t size() const { return _entries.size(); }
    bool empty() const { return _entries.empty(); }

protected:
    std::optional<size_t> PlaceOf(QByteArrayView key) const;
    QByteArrayView KeyAt(size_t place) const { return TextOf(_entries[place].Key); }
    BundleInfo At(size_t place) const;
    void Put(const QByteArray& key, const BundleInfo& entry);

private:
    struct Part
    {
        uint32_t Begin = 0, Size = 0;
    };
    struct Entry
    {
        Part Key;
        std::array<Part, 4> Texts;
    };
    QByteArrayView TextOf(Part part) const { return QByteArrayView(_text).sliced(part.Begin, part.Size); }
    size_t HashOf(QByteArrayView key) const;

    QByteArray _text;
    std::vector<Entry> _entries;
    boost::unordered_flat_map<size_t, uint32_t> _places; // by HashOf(key)
};

// As a map, by the ids of what they describe or by the addresses of what lies in them.
template <class Key>
class BundlesBy : public PackedBundles
{
public:
    using key_type = Key;
    using mapped_type = BundleInfo;

    std::optional<BundleInfo> Find(const Key& key) const
    {
        const auto place = PlaceOf(ToText(key));
        return place ? std::optional(At(*place)) : std::nullopt;
    }
    void insert_or_assign(const Key& key, const BundleInfo& entry) { Put(ToText(key), entry); }
    void Add(const BundlesBy& others) // those whose keys it doesn't have
    {
        for (const auto& [key, entry] : others)
            if (!PlaceOf(ToText(key)))
                Put(ToText(key), entry);
    }
    void clear() { *this = {}; }

    class Iterator
    {
    public:
        Iterator(const BundlesBy& all, size_t place) : _all(&all), _place(place) {}
        std::pair<Key, BundleInfo> operator*() const { return {FromText(_all->KeyAt(_place)), _all->At(_place)}; }
        Iterator& operator++() { return ++_place, *this; }
        bool operator==(const Iterator&) const = default;

    private:
        const BundlesBy* _all;
        size_t _place;
    };
    Iterator begin() const { return {*this, 0}; }
    Iterator end() const { return {*this, size()}; }

private:
    static QByteArray ToText(const QString& key) { return key.toUtf8(); }
    static QByteArray ToText(int key) { return QByteArray::number(key); }
    static Key FromText(QByteArrayView text)
    {
        if constexpr (std::is_same_v<Key, int>)
            return text.toInt();
        else
            return QString::fromUtf8(text);
    }
};
using BundlesById = BundlesBy<int>;
using BundlesByAddress = BundlesBy<QString>;

// Of the story cards, and of the posters: a record for each, and their pictures, sounds and animations.
struct Catalog
{
    static constexpr std::array Needed{"Configs"};
    BundlesById Configs{};
    BundlesByAddress Assets{};
};
BOOST_DESCRIBE_STRUCT(Catalog, (), (Configs, Assets))

struct OutfitsCatalog
{
    BundlesById SetsConfigs{};
    BundlesById PacksConfigs{};
    BundlesByAddress Assets{};
};
BOOST_DESCRIBE_STRUCT(OutfitsCatalog, (), (SetsConfigs, PacksConfigs, Assets))

inline std::vector<const BundlesById*> RecordsIn(const Catalog& catalogue)
{
    return {&catalogue.Configs};
}
inline std::vector<const BundlesById*> RecordsIn(const OutfitsCatalog& catalogue)
{
    return {&catalogue.SetsConfigs, &catalogue.PacksConfigs};
}

// What the other one has besides.
inline void Add(Catalog& catalogue, const Catalog& other)
{
    catalogue.Configs.Add(other.Configs);
    catalogue.Assets.Add(other.Assets);
}
inline void Add(OutfitsCatalog& catalogue, const OutfitsCatalog& other)
{
    catalogue.SetsConfigs.Add(other.SetsConfigs);
    catalogue.PacksConfigs.Add(other.PacksConfigs);
    catalogue.Assets.Add(other.Assets);
}

} // namespace Code
