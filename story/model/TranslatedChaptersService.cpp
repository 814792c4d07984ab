/*
 * Works out for each language which open chapters of a story can be read in it. With server
 * delivery the chapter list alone gives the answer. Otherwise the story's bundle manifest is
 * fetched once, kept in _known by story id, and its text bundles are matched against the locales
 * by name. The base language is counted from the open chapters instead of from bundles.
 * IsChapterTranslated reads the same _known without loading, so a request for the story has to
 * come before it.
 */
#include "story/model/TranslatedChaptersService.h"

#include "content/IAssetBundleService.h"
#include "core/ILocalizationManager.h"
#include "platform/Log.h"

#include <algorithm>

namespace Code {

namespace {

// Without a locale, any localized text bundle passes. With "en", the bundle's name must also
// contain "chapter_localized_texts_en".
bool IsTranslation(const AssetBundlesData& bundle, const QString& locale = {})
{
    return bundle.ContentType == u"LocalizedText" &&
           (locale.isEmpty() || bundle.BundleName.contains("chapter_localized_texts_" + locale));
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
    if (!chapters) {
        Log::Error("Open chapters array is null.");
        co_return std::nullopt;
    }
    // No manifest is needed here: the one entry is for the base language, and its total is the
    // number of chapters given.
    if (_settings->ContentDelivery == ContentDelivery::Server)
        co_return Translations{InBaseLanguage(*chapters, int(chapters->size()))};
    const auto manifest = co_await FindManifest(storyId);
    if (!manifest) {
        Log::Error("Story manifest isn't loaded.");
        co_return std::nullopt;
    }
    if (_localization->GetLocales().empty()) {
        Log::Error("The locales list does not contain any elements.");
        co_return std::nullopt;
    }
    co_return FindTranslations(*manifest, *chapters);
}

Task<Shared<StoryBundlesManifest>> TranslatedChaptersService::FindManifest(int storyId)
{
    // Goes round again when ForgetAll ran during the load. If the question was asked in edition 3
    // and the edition is 4 when the answer comes, the answer is dropped and the manifest is asked
    // for anew. A failed load ends the loop and isn't remembered, so the next call tries again.
    while (!_known.contains(storyId)) {
        const int asked = _edition;
        const auto manifest = co_await _assetBundleService->LoadStoryBundlesManifest(storyId, false, {});
        if (!manifest)
            co_return nullptr;
        if (asked == _edition)
            _known.emplace(storyId, manifest);
    }
    co_return _known.at(storyId);
}

TranslatedChaptersService::Translations TranslatedChaptersService::FindTranslations(
    const StoryBundlesManifest& manifest, const Chapters& chapters) const
{
    Translations translations;
    // Finds the language's entry or adds an empty one. The reference is good only until the next
    // entry is added, since the vector may move, so it is used at once and not kept.
    const auto translationTo = [&](const QString& locale) -> TranslatedChaptersData& {
        const auto found = std::ranges::find(translations, locale, &TranslatedChaptersData::LocaleCode);
        if (found != translations.end())
            return *found;
        return translations.emplace_back(locale, int(manifest.ChapterBundles.size()));
    };
    for (const auto& entry : manifest.ChapterBundles) {
        const auto chapter = std::ranges::find(chapters, entry.ChapterId, [](const auto& one) { return one->id; });
        // A chapter that the manifest has but the list lacks is passed over like a closed one.
        // Both still count in the total, which is the size of the manifest.
        if (chapter == chapters.end() || !IsOpen(**chapter))
            continue;
        for (const auto& bundle : entry.AssetBundles) {
            if (!IsTranslation(bundle))
                continue;
            // The base language only gets its entry here; its chapters are filled in below. If
            // chapter 7 is open and has just an English text bundle, English gets 7 and the base
            // language gets an entry that is still empty.
            for (const auto& locale : _localization->GetLocales())
                if (locale.Code == _localization->RuLocaleCode())
                    translationTo(locale.Code);
                else if (IsTranslation(bundle, locale.Code))
                    translationTo(locale.Code).TranslatedChapters.push_back(entry.ChapterId);
        }
    }
    const auto base =
        std::ranges::find(translations, _localization->RuLocaleCode(), &TranslatedChaptersData::LocaleCode);
    // Replaces the empty list by all open chapters but keeps the total from the manifest. Without
    // any text bundle in an open chapter there is no base entry, and none is added.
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
    if (!translations)
        co_return std::nullopt;
    // An empty result can thus mean two things: the translations couldn't be found out, or this
    // language has no entry.
    const auto found = std::ranges::find(*translations, localeCode, &TranslatedChaptersData::LocaleCode);
    co_return found == translations->end() ? std::nullopt : std::optional(*found);
}

bool TranslatedChaptersService::IsChapterTranslated(int storyId, int chapterId, const QString& localeCode) const
{
    // A story whose manifest isn't kept gives false, and so does a chapter that its manifest
    // doesn't have.
    const auto known = _known.find(storyId);
    const auto* chapter = known == _known.end() ? nullptr : FindChapter(*known->second, chapterId);
    return chapter && std::ranges::any_of(
                          chapter->AssetBundles, [&](const auto& bundle) { return IsTranslation(bundle, localeCode); });
}

} // namespace Code
