#pragma once

#include "builder/JobLog.h"
#include "content/bundles/BundleManifests.h"

#include <optional>

namespace Code {

// The lists of the menu's and the outfits' bundles as an older game read them. Names are spelt as it expects them.

struct StoryCardManifest
{
    int StoryId = 0;
    std::vector<AssetBundlesData> AssetBundle{};
    uint32_t LastVersion = 0;
};
BOOST_DESCRIBE_STRUCT(StoryCardManifest, (), (StoryId, AssetBundle, LastVersion))

struct SeasonsManifest
{
    std::optional<AssetBundlesData> ConfigBundle{};
    std::vector<AssetBundlesData> SeasonsBanners{};
};
BOOST_DESCRIBE_STRUCT(SeasonsManifest, (), (ConfigBundle, SeasonsBanners))

struct MainMenuManifest
{
    bool IsProd = false;
    QString Platform = "";
    std::vector<AssetBundlesData> MenuCommonBundles{};
    std::vector<StoryCardManifest> StoryManifestos{};
    SeasonsManifest Seasons{};
};
BOOST_DESCRIBE_STRUCT(MainMenuManifest, (), (IsProd, Platform, MenuCommonBundles, StoryManifestos, Seasons))

struct OutfitSetsMaifest
{
    bool IsProd = false;
    QString Platform = "";
    uint32_t LastVersion = 0;
    std::vector<AssetBundlesData> AssetBundles{};
};
BOOST_DESCRIBE_STRUCT(OutfitSetsMaifest, (), (IsProd, Platform, LastVersion, AssetBundles))

struct SeasonsBundles
{
    AssetBundlesData ConfigBundle{};
    std::vector<AssetBundlesData> BannersBundles{};
};

namespace LegacyManifests {

// Four bundles for each card; they are the same for all.
std::vector<StoryCardManifest> GetManifestosArray(const std::vector<int>& stories, uint32_t folderVersion);
// Banners that the new ones lack are dropped.
void UpdateMainMenuSeasons(
    MainMenuManifest& manifest, SeasonsBundles seasons, uint32_t folderVersion, const JobLog& log);
// Every known bundle gets the next version; new ones are added.
void UpdateOutfitSetsMaifest(OutfitSetsMaifest& manifest, const std::vector<AssetBundlesData>& bundles,
    uint32_t folderVersion, const JobLog& log);

} // namespace LegacyManifests

} // namespace Code
