#pragma once

#include "platform/Task.h"
#include "story/model/ChapterModel.h"
#include "story/model/StoryContent.h"

namespace Code {

class IChaptersModelService;
class ILocalizationManager;
class ISlidesModelService;
class LoadedStories;
class LoadedStory;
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
    void Construct(OpenStory& open, const LoadedStories& loaded, const StoryHero& hero, StoryModelsLoader& modelsLoader,
        IChaptersModelService& chapters, ISlidesModelService& slides, StoriesModelsStorage& stories,
        const AppSettingsConfig& settings, ILocalizationManager& localization);

    Task<> TakeTitles(std::stop_token token);
    // Puts the open chapter into the language that is chosen now. The list of its slides stays the same object, the
    // slides in it are replaced.
    Task<> Translate();

private:
    Task<FirstSlideText> CreateFirstSlideText(const OpenStory& open) const;
    Task<> TranslatePoints(std::shared_ptr<LoadedStory> story, StoryContent content);
    static void TakeChapters(OpenStory& open, const Chapters& chapters);

    OpenStory* _open = nullptr;
    const LoadedStories* _loaded = nullptr;
    const StoryHero* _hero = nullptr;
    StoryModelsLoader* _modelsLoader = nullptr;
    IChaptersModelService* _chapters = nullptr;
    ISlidesModelService* _slides = nullptr;
    StoriesModelsStorage* _stories = nullptr;
    const AppSettingsConfig* _settings = nullptr;
    ILocalizationManager* _localization = nullptr;
};

} // namespace Code
