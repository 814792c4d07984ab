/*
 * Describes a story's card as nested records with plain values, each followed by a Boost.Describe
 * list of its members. StoryCardConfig is the root and holds the seasons, stats, background layers
 * and localized texts. Its getters choose among the localized lists for a locale, while the other
 * fields are read directly. Each field has a default, so a record that was filled in part still
 * has defined values.
 */
#pragma once

#include "content/LocalizedFields.h"
#include "story/model/SeasonModel.h"

#include <optional>

namespace Code {

// A story's card in the catalogue of bundles: what the content server's story record says, with texts in every language
// and the addresses of its pictures and sounds.

struct SeasonData : ISeasonModel
{
    // Gives nullopt when no title picture fits the locale.
    std::optional<LocalizedAssetPng> GetLocalizedTitleAsset(const QString& locale) const;

    QString BannerAsset{};
    QString BannerAssetAddress{};
    std::vector<LocalizedFieldString> LocalizedName{};
    std::vector<LocalizedAssetPng> LocalizedTitleAssets{};
};
// Boost.Describe knows just what is listed, so a new field must be added here too, or code that
// walks the members passes it by. The base is named in its own list for the same reason.
BOOST_DESCRIBE_STRUCT(
    SeasonData, (ISeasonModel), (BannerAsset, BannerAssetAddress, LocalizedName, LocalizedTitleAssets))

struct StatData
{
    int Id = 0;
    int Order = 0;
    int CharacterId = 0;
    bool IsNonNegative = false;
    bool IsPersistent = false;
    QString Asset{};
    QString AssetAddress{};
    std::vector<LocalizedFieldString> LocalizedNames{};
};
BOOST_DESCRIBE_STRUCT(
    StatData, (), (Id, Order, CharacterId, IsNonNegative, IsPersistent, Asset, AssetAddress, LocalizedNames))

struct SpineSettingsData
{
    // True until something sets it, so a layer without such settings can be told from one whose
    // settings equal the defaults.
    bool IsNull = true;
    bool IsLoop = true;
    int Speed = 100;
};
BOOST_DESCRIBE_STRUCT(SpineSettingsData, (), (IsNull, IsLoop, Speed))

// Of the background behind the card, two levels deep.
struct LayerData
{
    int Id = 0;
    QString LayerName{};
    int DataType = 0;
    int PartType = 0;
    int Order = 0;
    QString Image{};
    int LayerType = 0;
    SpineSettingsData SpineSettings{};
    int Z = 0;
    // The record holds a list of its own type, which std::vector allows while that type is still
    // incomplete.
    std::vector<LayerData> Nodes{};
};
BOOST_DESCRIBE_STRUCT(
    LayerData, (), (Id, LayerName, DataType, PartType, Order, Image, LayerType, SpineSettings, Z, Nodes))

struct ChapterName
{
    int Key = 0; // the chapter's id
    QString Value{};
};
BOOST_DESCRIBE_STRUCT(ChapterName, (), (Key, Value))

struct ChapterNames
{
    // One language with its names as a list of pairs, not a map. A chapter may therefore be listed
    // twice; GetChapterName takes the first name that isn't empty.
    QString Locale{};
    std::vector<ChapterName> PairsArray{};
};
BOOST_DESCRIBE_STRUCT(ChapterNames, (), (Locale, PairsArray))

struct StoryCardConfig
{
    QString GetStoryName(const QString& locale) const { return ValueIn(Names, locale); }
    QString GetStoryDescription(const QString& locale) const { return ValueIn(Descriptions, locale); }
    std::vector<QString> GetMainTags(const QString& locale) const { return ValueIn(MainTags, locale); }
    std::vector<QString> GetCardTags(const QString& locale) const { return ValueIn(CardTags, locale); }
    // Empty when no title fits the locale. `isLowAsset` chooses between the two addresses of the
    // same title and doesn't fall back from one to the other.
    QString GetTitleAssetAddress(const QString& locale, bool isLowAsset) const;
    // Goes by the chapter's id, not by its place in the list.
    QString GetChapterName(int chapterId, const QString& locale) const;

    int Id = 0;
    int Order = 0;
    // Not localized. GetStoryName doesn't read it but looks in Names.
    QString Name{};
    bool IsEnabled = false;
    // Kept as a number, so any value can be held, even one that the enum doesn't name.
    int Status = 4; // a StoryStatusEnum

    bool CanChangeHeroName = false;
    bool IsNewWardrobe = false;
    bool HasChoiceAppearance = false;
    bool SupportsFavouriteWardrobe = false;
    bool IsCustomUi = false;
    int UiSourceStoryId = 0;
    bool IsMigratedFromLegacyHeight = false;
    bool IsFinished = false;
    bool IsSupportsGlossary = false;
    bool IsFresh = false;

    QString BannerAsset{};
    QString BannerAssetAddress{};
    QString BannerLowAsset{};
    QString BannerLowAssetAddress{};
    QString EndBannerAsset{};
    QString EndBannerAssetAddress{};
    QString WardrobeBackgroundAsset{};
    QString WardrobeBackgroundAddress{};
    QString WardrobeAudioClipAsset{};
    QString WardrobeAudioClipAddress{};

    // Optional, so that a record without stats differs from one with an empty list.
    std::optional<std::vector<StatData>> StatsData{};
    std::vector<SeasonData> SeasonsData{};
    std::vector<LayerData> LayersData{};
    std::vector<LocalizedFieldString> Names{};
    std::vector<LocalizedFieldString> Descriptions{};
    std::vector<LocalizedFieldStringArray> MainTags{};
    std::vector<LocalizedFieldStringArray> CardTags{};
    std::vector<LocalizedTitleAssetPng> TitleAssets{};
    // One entry for a language, with all its chapters inside, unlike Names, which GetStoryName
    // hands to ValueIn.
    std::vector<ChapterNames> LocalizedChapterNames{};
};
// The order here follows that of the fields above, which makes a forgotten one easier to spot.
BOOST_DESCRIBE_STRUCT(StoryCardConfig, (),
    (Id, Order, Name, IsEnabled, Status, CanChangeHeroName, IsNewWardrobe, HasChoiceAppearance,
        SupportsFavouriteWardrobe, IsCustomUi, UiSourceStoryId, IsMigratedFromLegacyHeight, IsFinished,
        IsSupportsGlossary, IsFresh, BannerAsset, BannerAssetAddress, BannerLowAsset, BannerLowAssetAddress,
        EndBannerAsset, EndBannerAssetAddress, WardrobeBackgroundAsset, WardrobeBackgroundAddress,
        WardrobeAudioClipAsset, WardrobeAudioClipAddress, StatsData, SeasonsData, LayersData, Names, Descriptions,
        MainTags, CardTags, TitleAssets, LocalizedChapterNames))

} // namespace Code
