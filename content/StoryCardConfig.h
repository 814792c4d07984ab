#pragma once

#include "story/model/SeasonModel.h"

#include <optional>

namespace Code {

// A story's card in the bundle catalogue: what the content server's story record says, with texts in every language and
// the addresses of its pictures and sounds.

struct LocalizedFieldString
{
    QString Locale{};
    QString Value{};
};

// Null when there is nothing in that language.
QString TextIn(const std::vector<LocalizedFieldString>& texts, const QString& locale);

struct LocalizedFieldStringArray
{
    QString Locale{};
    std::vector<QString> Value{};
};

struct LocalizedAssetPng
{
    QString Locale{};
    QString AssetAddress{};
};

struct LocalizedTitleAssetPng : LocalizedAssetPng
{
    QString LowAssetAddress{};
};

struct SeasonData : ISeasonModel
{
    std::optional<LocalizedAssetPng> GetLocalizedTitleAsset(const QString& locale) const;

    QString BannerAssetAddress{};
    std::vector<LocalizedFieldString> LocalizedName{};
    std::vector<LocalizedAssetPng> LocalizedTitleAssets{};
};

struct StatData
{
    int Id = 0;
    int Order = 0;
    int CharacterId = 0;
    bool IsNonNegative = false;
    bool IsPersistent = false;
    QString AssetAddress{};
    std::vector<LocalizedFieldString> LocalizedNames{};
};

struct SpineSettingsData
{
    bool IsNull = true;
    bool IsLoop = true;
    int Speed = 100;
};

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
    std::vector<LayerData> Nodes{};
};

struct ChapterNames
{
    QString Locale{};
    std::vector<std::pair<int, QString>> PairsArray{}; // chapter id, name
};

struct StoryCardConfig
{
    // All of these are empty when there is nothing in that language.
    QString GetStoryName(const QString& locale) const;
    QString GetStoryDescription(const QString& locale) const;
    std::vector<QString> GetMainTags(const QString& locale) const;
    std::vector<QString> GetCardTags(const QString& locale) const;
    QString GetTitleAssetAddress(const QString& locale, bool isLowAsset) const;
    QString GetChapterName(int chapterId, const QString& locale) const;

    int Id = 0;
    QString Name{};
    QString BannerAssetAddress{};
    QString BannerLowAssetAddress{};
    QString EndBannerAssetAddress{};
    QString WardrobeBackgroundAddress{};
    QString WardrobeAudioClipAddress{};
    bool CanChangeHeroName = false;
    bool IsNewWardrobe = false;
    bool HasChoiceAppearance = false;
    bool SupportsFavouriteWardrobe = false;
    bool IsMigratedFromLegacyHeight = false;
    std::optional<std::vector<StatData>> StatsData{};
    std::vector<std::shared_ptr<const SeasonData>> SeasonsData{};
    std::vector<LayerData> LayersData{};
    std::vector<LocalizedFieldString> Names{};
    std::vector<LocalizedFieldString> Descriptions{};
    std::vector<LocalizedFieldStringArray> MainTags{};
    std::vector<LocalizedFieldStringArray> CardTags{};
    std::vector<LocalizedTitleAssetPng> TitleAssets{};
    std::vector<ChapterNames> LocalizedChapterNames{};
};

} // namespace Code
