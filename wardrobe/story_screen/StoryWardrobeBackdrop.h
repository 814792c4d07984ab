#pragma once

#include "platform/Container.h"
#include "platform/Mixer.h"
#include "story/model/StoryModel.h"
#include "story/stage/SlideBackground.h"

namespace Code {

class BackgroundCompositionSystem;
class BackgroundLoader;
class IAsyncAudioClipsCreateService;
class IAsyncSpriteCreateService;
class IGameplayService;
class IMainAudioSource;
class IMenuAssetBundlesService;
struct SlideModel;

// What surrounds whoever is dressed outside the story: the story's own room and its music, else those of the first
// slide.
class StoryWardrobeBackdrop : public IDisposable
{
public:
    ~StoryWardrobeBackdrop() override { Dispose(); }
    void Construct(IGameplayService& gameplayService, BackgroundLoader& backgroundLoader,
        IAsyncSpriteCreateService& asyncSpriteCreateService,
        IAsyncAudioClipsCreateService& asyncAudioClipsCreateService, IMenuAssetBundlesService& menuAssetBundlesService,
        IMainAudioSource& mainAudioSource, Mixer& mixer);
    void Dispose() override { _life.request_stop(); }
    std::stop_token Life() const { return _life.get_token(); }

    // The picture stands when it ends. The music begins when it is there.
    Task<> Show(BackgroundCompositionSystem& background, Shared<StoryModel> story);
    void StopMusic() { _audioSource->Stop(); }
    // Lets go of what was loaded for the story.
    Task<> Clear();

private:
    Shared<SlideModel> FirstSlide() const;
    Task<std::vector<BackLayerGroup>> Load(Shared<StoryModel> story);
    Task<> PlayMusic(Shared<StoryModel> story);

    IGameplayService* _gameplayService = nullptr;
    BackgroundLoader* _backgroundLoader = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
    IAsyncAudioClipsCreateService* _clips = nullptr;
    IMenuAssetBundlesService* _menuBundles = nullptr;
    IMainAudioSource* _mainAudioSource = nullptr;
    std::unique_ptr<AudioSource> _audioSource;
    std::stop_source _life;
};

} // namespace Code
