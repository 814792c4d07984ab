#pragma once

#include "platform/Routine.h"
#include "platform/Task.h"
#include "story/model/ChapterModel.h"
#include "story/model/StoryContent.h"

namespace Code {

class IChaptersModelService;
class ILocalizationManager;
class IMenuAssetBundlesService;
class ISlidesModelService;
class LeftStory;
class StoriesModelsStorage;
class StoryHero;
class StoryModelsLoader;
struct AppSettingsConfig;
struct FirstSlideText;
struct OpenStory;

// The open story in the player's language: its titles, and all of it when that changes.
class StoryTranslation
{
public:
    void Construct(OpenStory& open, StoryHero& hero, StoryModelsLoader& modelsLoader, LeftStory& left,
        IChaptersModelService& chapters, ISlidesModelService& slides, StoriesModelsStorage& stories,
        IMenuAssetBundlesService& menuBundles, const AppSettingsConfig& settings, ILocalizationManager& localization);

    Task<> TakeTitles(std::stop_token token);
    // What the open chapter says, in the language that is chosen now. Its slides stay the same objects.
    Task<> Translate();
    void Stop() { _translating.Stop(); }

private:
    Task<FirstSlideText> CreateFirstSlideText() const;
    Task<> TranslatePoints(StoryContent content);
    void TakeChapters(const Chapters& chapters);

    OpenStory* _open = nullptr;
    StoryHero* _hero = nullptr;
    StoryModelsLoader* _modelsLoader = nullptr;
    LeftStory* _left = nullptr;
    IChaptersModelService* _chapters = nullptr;
    ISlidesModelService* _slides = nullptr;
    StoriesModelsStorage* _stories = nullptr;
    IMenuAssetBundlesService* _menuBundles = nullptr;
    const AppSettingsConfig* _settings = nullptr;
    ILocalizationManager* _localization = nullptr;
    Routine _translating;
};

} // namespace Code
