#pragma once

#include "platform/Container.h"
#include "platform/Mixer.h"
#include "platform/Routine.h"
#include "story/model/StoryModel.h"
#include "story/stage/SlideBackground.h"

namespace Code {

class BackgroundCompositionSystem;
class BackgroundLoader;
class IAsyncAudioClipsCreateService;
class IAsyncSpriteCreateService;
struct OpenStory;
class ILoadImageFromWeb;
class IMainAudioSource;
class IMenuAssetBundlesService;
struct SlideModel;
class StoriesModelsStorage;

// What surrounds whoever is dressed outside the story: the story's own room and its music, else those of the first
// slide.
class StoryWardrobeBackdrop
{
public:
    void Construct(const OpenStory& open, BackgroundLoader& backgroundLoader,
        IAsyncSpriteCreateService& asyncSpriteCreateService,
        IAsyncAudioClipsCreateService& asyncAudioClipsCreateService, IMenuAssetBundlesService& menuAssetBundlesService,
        IMainAudioSource& mainAudioSource, Mixer& mixer, ILoadImageFromWeb& files, StoriesModelsStorage& stories);

    // Ends when the picture is there, or after some seconds: then it appears later. The music begins when it has come.
    Task<> Show(BackgroundCompositionSystem& background, Shared<StoryModel> story);
    // To be called before the background is destroyed. Whatever hasn't come by then isn't shown any more.
    void Leave();
    // Lets go of what was loaded for the story.
    Task<> Clear();

private:
    Shared<SlideModel> FirstSlide() const;
    using Layers = std::vector<BackLayerGroup>;
    Task<Layers> Load(Shared<StoryModel> story, std::stop_token leaving);
    Task<> Furnish(BackgroundCompositionSystem& background, Task<Layers> layers, bool isSoft, std::stop_token leaving);
    Task<> Complete(BackgroundCompositionSystem& background, Shared<StoryModel> story, Task<Layers> loading,
        bool isShown, std::stop_token leaving);
    Task<> PlayMusic(Shared<StoryModel> story, std::stop_token leaving);

    const OpenStory* _open = nullptr;
    BackgroundLoader* _backgroundLoader = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
    IAsyncAudioClipsCreateService* _clips = nullptr;
    IMenuAssetBundlesService* _menuBundles = nullptr;
    IMainAudioSource* _mainAudioSource = nullptr;
    ILoadImageFromWeb* _files = nullptr;
    StoriesModelsStorage* _stories = nullptr;
    std::unique_ptr<AudioSource> _audioSource;
    Routine _visit;
};

} // namespace Code
