#pragma once

#include "save/ChapterPlace.h"

#include <QString>

#include <boost/describe.hpp>

#include <algorithm>
#include <array>
#include <vector>

namespace Code {

// The lists that lie beside the bundles on the content network. The content builder writes them, the game reads them.
// Kinds are written by their names and compared exactly; an absent text is "", an absent list [].

BOOST_DEFINE_FIXED_ENUM_CLASS(BundleHierarchy, int, None, Preview, Common, Chapter)
BOOST_DEFINE_FIXED_ENUM_CLASS(BundlePriority, int, Required, Optional)
BOOST_DEFINE_FIXED_ENUM_CLASS(ContentType, int, None, Image, Audio, Text, LocalizedText, Animation, VideoClip)
BOOST_DEFINE_FIXED_ENUM_CLASS(PriceType, int, None, Free, Paid)
BOOST_DEFINE_FIXED_ENUM_CLASS(BundleType, int, None, IntegralCostumes, SlicedCostumes, Emotions, Hairstyles, Bodies,
    Backgrounds, IntegralCharacters, SlicedCharacters, StoryBanners, StatsIcons, Wardrobe, ChapterPreviewBackground,
    ChapterPreviewConfig, CharacterIcon, ItemsIcons, SeasonBanners, OutfitSet, WardrobeFavorites, Accessories,
    OutfitPack, CompositeBackground, CharacterLayers, StoryPosters, VideoClipLayer)

template <class Kind>
bool Is(const QString& name, Kind kind)
{
    return name == QLatin1String(boost::describe::enum_to_string(kind, ""));
}

struct AssetBundlesData
{
    int BundleId = 0; // of the one thing it is for, such as a costume; else 0
    QString BundleName = "";
    QString BundleHierarchy = "";
    QString BundlePriority = "";
    bool PreloadBundle = false; // needed by the slides with which the chapter can begin
    QString ContentType = "";
    QString BundleType = "";
    QString PriceType = "";
    uint32_t LastVersion = 0; // a larger one replaces what devices keep
    uint32_t FolderVersion = 0;
    QString Url = ""; // within the platform's folder
};
BOOST_DESCRIBE_STRUCT(AssetBundlesData, (),
    (BundleId, BundleName, BundleHierarchy, BundlePriority, PreloadBundle, ContentType, BundleType, PriceType,
        LastVersion, FolderVersion, Url))

struct ChapterBundlesData
{
    int ChapterOrder = 0;
    int ChapterId = 0;
    uint32_t FolderVersion = 0;
    int PreloadSlides = -1; // for games already out: with these a chapter begins; -1 for all
    std::vector<AssetBundlesData> AssetBundles{};
    IdRows Slides{}; // by which its parts are known again in other chapters
};
BOOST_DESCRIBE_STRUCT(
    ChapterBundlesData, (), (ChapterOrder, ChapterId, FolderVersion, PreloadSlides, AssetBundles, Slides))

struct StoryBundlesManifest
{
    static constexpr std::array Needed{"StoryId", "CommonBundles"};
    int StoryId = 0;
    bool IsSlicedCharacter = false; // its people are put together from layers
    uint32_t CommonFolderVersion = 0;
    std::vector<AssetBundlesData> CommonBundles{};
    std::vector<ChapterBundlesData> ChapterBundles{};
};
BOOST_DESCRIBE_STRUCT(
    StoryBundlesManifest, (), (StoryId, IsSlicedCharacter, CommonFolderVersion, CommonBundles, ChapterBundles))

inline const ChapterBundlesData* FindChapter(const StoryBundlesManifest& manifest, int chapterId)
{
    const auto found = std::ranges::find(manifest.ChapterBundles, chapterId, &ChapterBundlesData::ChapterId);
    return found == manifest.ChapterBundles.end() ? nullptr : &*found;
}

struct StoryManifest
{
    QString StoryName = "";
    int StoryId = 0;
    QString Url = "";
};
BOOST_DESCRIBE_STRUCT(StoryManifest, (), (StoryName, StoryId, Url))

struct AssetBundlesManifest
{
    static constexpr std::array Needed{"StoryManifestos"};
    bool IsProd = false;
    QString Platform = "";
    std::vector<StoryManifest> StoryManifestos{};
};
BOOST_DESCRIBE_STRUCT(AssetBundlesManifest, (), (IsProd, Platform, StoryManifestos))

} // namespace Code
