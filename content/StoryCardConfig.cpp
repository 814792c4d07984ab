/*
 * Looks up a card's titles and chapter names for a locale; where nothing fits, the caller gets an
 * empty value and no error.
 */
#include "content/StoryCardConfig.h"

namespace Code {

std::optional<LocalizedAssetPng> SeasonData::GetLocalizedTitleAsset(const QString& locale) const
{
    // A copy is returned, so it stays valid when the season goes.
    const auto* asset = FindFor(LocalizedTitleAssets, locale);
    return asset ? std::optional(*asset) : std::nullopt;
}

QString StoryCardConfig::GetTitleAssetAddress(const QString& locale, bool isLowAsset) const
{
    const auto* title = FindFor(TitleAssets, locale);
    if (!title)
        return {};
    return isLowAsset ? title->LowAssetAddress : title->AssetAddress;
}

QString StoryCardConfig::GetChapterName(int chapterId, const QString& locale) const
{
    // Languages are the outermost loop, so a name in an earlier language wins wherever it stands
    // in the lists. An empty name counts as none, and the search goes on to the next language.
    for (const auto& language : LanguagesFor(locale))
        for (const auto& names : LocalizedChapterNames)
            for (const auto& [chapter, name] : names.PairsArray)
                if (names.Locale == language && chapter == chapterId && !name.isEmpty())
                    return name;
    return {};
}

} // namespace Code
