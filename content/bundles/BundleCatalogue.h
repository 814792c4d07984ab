#pragma once

#include "platform/Json.h"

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

using BundlesById = OrderedMap<int, BundleInfo>;
using BundlesByAddress = OrderedMap<QString, BundleInfo>;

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

} // namespace Code
