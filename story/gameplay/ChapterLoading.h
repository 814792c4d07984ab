#pragma once

#include "platform/Progress.h"
#include "platform/Task.h"
#include "story/model/SlideModel.h"
#include "story/model/StoryContent.h"

namespace Code {

class ChapterFiles;
class ChapterPictures;
class ChapterRegistration;
class IAssetBundleService;
class IAsyncAudioClipsCreateService;
class IAsyncSpriteCreateService;
class ISlidesModelService;
class LoadedStory;
class StoryLoadingScreen;
class StoryModelsLoader;

// Loads all that a chapter consists of, from single files or from bundles, into its LoadedStory.
class ChapterLoading
{
public:
    void Construct(ISlidesModelService& slides, StoryModelsLoader& models, ChapterPictures& pictures,
        const ChapterFiles& files, IAsyncSpriteCreateService& sprites, IAsyncAudioClipsCreateService& sounds,
        IAssetBundleService& bundles, const AppSettingsConfig& settings, const StoryLoadingScreen& screen,
        ChapterRegistration& registration);

    // Begins to load the bundles that all chapters of the story share, while the saves still have to tell which chapter
    // will open. Does nothing when the content comes in single files.
    void BeginStoryBundles(LoadedStory& story);
    // False when something is missing without which nobody can read it.
    Task<bool> LoadContent(std::shared_ptr<LoadedStory> story, StoryContent content, bool isWardrobe);

private:
    Task<bool> LoadBundles(std::shared_ptr<LoadedStory> story, StoryContent content, bool isWardrobe);
    Task<> LoadModels(std::shared_ptr<LoadedStory> story, StoryContent content, Task<> preloads, Progress progress);

    ISlidesModelService* _slides = nullptr;
    StoryModelsLoader* _models = nullptr;
    ChapterPictures* _pictures = nullptr;
    const ChapterFiles* _files = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
    IAsyncAudioClipsCreateService* _sounds = nullptr;
    IAssetBundleService* _bundles = nullptr;
    const AppSettingsConfig* _settings = nullptr;
    const StoryLoadingScreen* _screen = nullptr;
    ChapterRegistration* _registration = nullptr;
};

} // namespace Code
