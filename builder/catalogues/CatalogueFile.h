#pragma once

#include "content/bundles/BundleCatalogue.h"

#include <QStringList>

namespace Code {

// What belongs to no single story has three catalogues: cards, outfits, posters.
struct CatalogueGroup
{
    QString Folder{};    // on the content network, and in the tool's own
    QString File{};      // in it
    QStringList Lists{}; // in the file, that of pictures and sounds last
    QString Name{};      // for those who build it
};

inline const CatalogueGroup MainMenuGroup{"MainMenu", "menu_assets_catalog.json", {"Configs", "Assets"}, "меню"};
inline const CatalogueGroup OutfitsGroup{
    "Outfits", "outfits_assets_catalog.json", {"SetsConfigs", "PacksConfigs", "Assets"}, "наряды"};
inline const CatalogueGroup PostersGroup{
    "MenuPosters", "posters_assets_catalog.json", {"Configs", "Assets"}, "постеры"};

inline QString ListPathOf(const CatalogueGroup& group)
{
    return group.Folder + '/' + group.File;
}

// Any of the three, as the builder sees it: lists of bundles, by id or address.
using CatalogueFile = OrderedMap<QString, OrderedMap<QString, BundleInfo>>;

} // namespace Code
