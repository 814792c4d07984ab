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
    // The `waiting` chapters need their title pictures and films, too, which a reader would only miss.
    StoryProofreading(const AppSettingsConfig& settings, const QString& folder, StoryBundlesManifest story,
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
    // What the chapter has in a language, and in no other.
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
    // Of what all chapters share. That may be newer than its translation.
    Task<> FindUntranslated(std::stop_token token);
    Task<> FindUntranslated(Shared<Bundle> translation, QString locale, bool isOlder, std::stop_token token);
    // Bundles that aren't there, each told where it belongs.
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
