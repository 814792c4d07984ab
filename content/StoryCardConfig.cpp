#include "content/StoryCardConfig.h"

#include <algorithm>

namespace Code {

namespace {

template <class T>
const T* FindLocale(const std::vector<T>& values, const QString& locale)
{
    const auto found = std::ranges::find_if(values, [&](const T& value) { return value.Locale == locale; });
    return found == values.end() ? nullptr : &*found;
}

template <class T>
auto ValueIn(const std::vector<T>& values, const QString& locale)
{
    const auto* found = FindLocale(values, locale);
    return found ? found->Value : decltype(found->Value)();
}

} // namespace

QString TextIn(const std::vector<LocalizedFieldString>& texts, const QString& locale)
{
    return ValueIn(texts, locale);
}

std::optional<LocalizedAssetPng> SeasonData::GetLocalizedTitleAsset(const QString& locale) const
{
    const auto* asset = FindLocale(LocalizedTitleAssets, locale);
    return asset ? std::optional(*asset) : std::nullopt;
}

QString StoryCardConfig::GetStoryName(const QString& locale) const
{
    return TextIn(Names, locale);
}

QString StoryCardConfig::GetStoryDescription(const QString& locale) const
{
    return TextIn(Descriptions, locale);
}

std::vector<QString> StoryCardConfig::GetMainTags(const QString& locale) const
{
    return ValueIn(MainTags, locale);
}

std::vector<QString> StoryCardConfig::GetCardTags(const QString& locale) const
{
    return ValueIn(CardTags, locale);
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
    const auto found = std::ranges::find(names->PairsArray, chapterId, &std::pair<int, QString>::first);
    return found == names->PairsArray.end() ? QString() : found->second;
}

} // namespace Code
