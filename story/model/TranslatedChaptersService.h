#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Task.h"
#include "story/model/ChapterModel.h"

namespace Code {

class IAssetBundleService;
class ILocalizationManager;
struct StoryBundlesManifest;

struct TranslatedChaptersData
{
    QString LocaleCode;
    int TotalChapters = 0; // of the story, open or not
    std::vector<int> TranslatedChapters;
};

// Which of a story's chapters can be read in which language. When content comes in files, only the language in which
// stories are written is certain.
class TranslatedChaptersService
{
public:
    using Translations = std::vector<TranslatedChaptersData>;

    void Construct(
        const AppSettingsConfig& settings, IAssetBundleService& assetBundleService, ILocalizationManager& localization);

    // One entry for each language that any open chapter has; nothing when the bundles can't tell.
    Task<std::optional<Translations>> GetTranslatedChaptersDataArray(int storyId, Shared<Chapters> chapters);
    Task<std::optional<TranslatedChaptersData>> GetTranslatedChaptersData(
        int storyId, Shared<Chapters> chapters, QString localeCode);
    // Whether the chapter has a translation into this language, which mustn't be the base one. Knows only the stories
    // that were asked for before.
    bool IsChapterTranslated(int storyId, int chapterId, const QString& localeCode) const;
    // Forgets what the bundles have told: a chapter may have come out since, or its translation. Questions that are
    // still open are asked once more.
    void ForgetAll() { _known.clear(), ++_edition; }

private:
    Task<Shared<StoryBundlesManifest>> FindManifest(int storyId);
    Translations FindTranslations(const StoryBundlesManifest& manifest, const Chapters& chapters) const;
    TranslatedChaptersData InBaseLanguage(const Chapters& chapters, int total) const;
    bool IsOpen(const ChapterModel& chapter) const { return chapter.isEnabled || _settings->ShowHiddenChapters; }

    const AppSettingsConfig* _settings = nullptr;
    IAssetBundleService* _assetBundleService = nullptr;
    ILocalizationManager* _localization = nullptr;
    std::unordered_map<int, Shared<StoryBundlesManifest>> _known;
    int _edition = 0; // grows with ForgetAll: an answer to an older question isn't kept
};

} // namespace Code
