#pragma once

#include "builder/BuilderSettings.h"
#include "builder/checks/DiskGame.h"
#include "builder/checks/StoryProof.h"
#include "content/bundles/BundleManifests.h"
#include "content/bundles/TextTables.h"
#include "story/model/ChapterModel.h"

namespace Code {

class AssetBundleService;
struct SlideDto;

// One story, opened as its readers open it.
class StoryProofreading
{
public:
    // The chapters in `waiting` also need their title pictures and films, without which others can be read.
    StoryProofreading(const AppSettingsConfig& settings, std::vector<SharedFolder> folders, StoryBundlesManifest story,
        Chapters waiting, std::vector<VideoClipRow> films);
    Task<StoryProof> Read(std::stop_token token);

private:
    using Slides = std::vector<SlideDto>;
    struct Tables
    {
        AssetBundlesData Entry{};
        Shared<Bundle> In{};
        TextTables Texts{};
        QString Locale{};
    };

    Task<bool> OpenStory(std::stop_token token);
    Task<> ReadCommon(std::stop_token token);
    Task<> ReadChapter(ChapterBundlesData chapter, std::stop_token token);
    Task<Flaws> FindMissing(std::set<QString> addresses, QString button);
    // Opens a bundle, and reads the slides' texts in this language, if one is named.
    Task<Tables> Open(AssetBundlesData entry, QString locale, std::stop_token token);
    Flaws CheckLines(const Slides& slides, const Tables& russian, const QString& button) const;
    Flaws CheckWay(const Slides& slides) const;
    Flaws CheckParts(const Slides& slides, const Tables& russian) const;
    template <class T>
    Task<T> ReadCommonTable(QString name) const;
    Task<Flaws> CheckTitleAndFilms(int chapterId, Shared<Slides> slides) const;
    static std::set<int> FindMoved(const Slides& slides, const Tables& russian, const Tables& translated);
    Flaws CheckTranslation(
        const Slides& slides, const Tables& russian, const Tables& translated, const QString& button) const;
    Task<Flaws> CheckCommonTranslation(QString locale, std::stop_token token);
    // Tells what isn't translated of that which all chapters share, and names the button where the translation hasn't
    // met the text yet.
    Task<> FindUntranslated(std::stop_token token);
    Task<> FindUntranslated(Shared<Bundle> translation, QString locale, std::stop_token token);
    // Notes the bundles that were asked for in vain: common ones in the proof of the story, others in `ofChapter`.
    void TellMissingBundles(Flaws& ofChapter, const QString& button);

    const StoryBundlesManifest _story;
    const Chapters _waiting;
    const std::vector<VideoClipRow> _films;
    DiskGame _game;
    AssetBundleService& _bundles;
    StoryProof _proof;
    std::vector<Shared<Slides>> _read; // chapter by chapter
};

} // namespace Code
