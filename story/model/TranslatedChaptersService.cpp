#include "story/model/TranslatedChaptersService.h"

#include "content/IAssetBundleService.h"
#include "core/ILocalizationManager.h"
#include "platform/Log.h"

#include <algorithm>

namespace Code {

namespace {

const TranslatedChaptersData* Find(const TranslatedChaptersService::Translations& translations, const QString& locale)
{
    const auto found = std::ranges::find(translations, locale, &TranslatedChaptersData::LocaleCode);
    return found == translations.end() ? nullptr : &*found;
}

} // namespace

void TranslatedChaptersService::Construct(
    const AppSettingsConfig& settings, IAssetBundleService& assetBundleService, ILocalizationManager& localization)
{
    _settings = &settings;
    _assetBundleService = &assetBundleService;
    _localization = &localization;
}

Task<std::optional<TranslatedChaptersService::Translations>> TranslatedChaptersService::GetTranslatedChaptersDataArray(
    int storyId, Shared<Chapters> chapters)
{
    if (const auto known = _known.find(storyId); known != _known.end())
        co_return known->second;
    if (!chapters) {
        Log::Error("Open chapters array is null.");
        co_return std::nullopt;
    }
    if (_settings->ContentDelivery == ContentDelivery::Server)
        co_return Translations{InBaseLanguage(*chapters, int(chapters->size()))};
    const auto manifest = co_await _assetBundleService->LoadStoryBundlesManifest(storyId, false, {});
    if (!manifest) {
        Log::Error("Story manifest isn't loaded.");
        co_return std::nullopt;
    }
    if (_localization->GetLocales().empty()) {
        Log::Error("The locales list does not contain any elements.");
        co_return std::nullopt;
    }
    auto translations = FindTranslations(*manifest, *chapters);
    _known.try_emplace(storyId, translations);
    co_return translations;
}

TranslatedChaptersService::Translations TranslatedChaptersService::FindTranslations(
    const StoryBundlesManifest& manifest, const Chapters& chapters) const
{
    Translations translations;
    const auto translationTo = [&](const QString& locale) -> TranslatedChaptersData& {
        const auto found = std::ranges::find(translations, locale, &TranslatedChaptersData::LocaleCode);
        if (found != translations.end())
            return *found;
        return translations.emplace_back(locale, int(manifest.ChapterBundles.size()));
    };
    for (const auto& entry : manifest.ChapterBundles) {
        const auto chapter = std::ranges::find(chapters, entry.ChapterId, [](const auto& one) { return one->id; });
        if (chapter == chapters.end() || !IsOpen(**chapter))
            continue;
        for (const auto& bundle : entry.AssetBundles) {
            if (bundle.ContentType != u"LocalizedText")
                continue;
            for (const auto& locale : _localization->GetLocales())
                if (locale.Code == _localization->RuLocaleCode())
                    translationTo(locale.Code);
                else if (bundle.BundleName.contains("chapter_localized_texts_" + locale.Code))
                    translationTo(locale.Code).TranslatedChapters.push_back(entry.ChapterId);
        }
    }
    const auto base =
        std::ranges::find(translations, _localization->RuLocaleCode(), &TranslatedChaptersData::LocaleCode);
    if (base != translations.end())
        *base = InBaseLanguage(chapters, base->TotalChapters);
    return translations;
}

// Stories are written in it, so that each chapter that can be read counts.
TranslatedChaptersData TranslatedChaptersService::InBaseLanguage(const Chapters& chapters, int total) const
{
    TranslatedChaptersData translation{.LocaleCode = _localization->RuLocaleCode(), .TotalChapters = total};
    for (const auto& chapter : chapters)
        if (IsOpen(*chapter))
            translation.TranslatedChapters.push_back(chapter->id);
    return translation;
}

Task<std::optional<TranslatedChaptersData>> TranslatedChaptersService::GetTranslatedChaptersData(
    int storyId, Shared<Chapters> chapters, QString localeCode)
{
    const auto translations = co_await GetTranslatedChaptersDataArray(storyId, std::move(chapters));
    const auto* found = translations ? Find(*translations, localeCode) : nullptr;
    co_return found ? std::optional(*found) : std::nullopt;
}

bool TranslatedChaptersService::IsChapterTranslated(int storyId, int chapterId, const QString& localeCode) const
{
    const auto known = _known.find(storyId);
    const auto* found = known == _known.end() ? nullptr : Find(known->second, localeCode);
    return found && std::ranges::find(found->TranslatedChapters, chapterId) != found->TranslatedChapters.end();
}

} // namespace Code
