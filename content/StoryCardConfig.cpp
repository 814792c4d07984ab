#include "content/StoryCardConfig.h"

namespace Code {

std::optional<LocalizedAssetPng> SeasonData::GetLocalizedTitleAsset(const QString& locale) const
{
    const auto* asset = FindLocale(LocalizedTitleAssets, locale);
    return asset ? std::optional(*asset) : std::nullopt;
}

QString StoryCardConfig::GetTitleAssetAddress(const QString& locale, bool isLowAsset) const
{
    const auto* title = FindLocale(TitleAssets, locale);
    if (!title)
        return {};
    return isLowAsset ? title->LowAssetAddress : title->AssetAddress;
}

QString StoryCardConfig::GetChapterName(int chapterId, const QString& locale) const
{
    const auto* names = FindLocale(LocalizedChapterNames, locale);
    if (!names)
        return {};
    const auto found = std::ranges::find(names->PairsArray, chapterId, &ChapterName::Key);
    return found == names->PairsArray.end() ? QString() : found->Value;
}

} // namespace Code
