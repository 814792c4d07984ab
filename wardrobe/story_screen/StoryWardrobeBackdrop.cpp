/*
 * Gives the wardrobe its room and music, taken from the story or, where it names none, from the
 * first slide. Show starts both, waits a short while for the layers and leaves the rest to
 * Complete, which goes on updating the background by itself. What runs for a visit shares the stop
 * token from _visit; Leave stops it, so late results are dropped. Clear releases stored assets and
 * is a separate step.
 */
#include "wardrobe/story_screen/StoryWardrobeBackdrop.h"

#include "content/IAsyncAudioClipsCreateService.h"
#include "content/IAsyncSpriteCreateService.h"
#include "content/ILoadImageFromWeb.h"
#include "content/IMainAudioSource.h"
#include "content/IMenuAssetBundlesService.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/StoriesModelsStorage.h"
#include "story/stage/BackgroundCompositionSystem.h"
#include "story/stage/BackgroundLoader.h"

namespace Code {

namespace {

// All animations in front of the picture. In a story, conditions may decide which of them are shown; here all are.
std::vector<SlideBackInfo> FindAnimations(const std::vector<SlideGroupModel>& groups)
{
    std::vector<SlideBackInfo> animations;
    for (const auto& group : groups)
        for (const auto& layer : group.Layers)
            if (layer->LayerType == SlideBackInfo::Animation)
                animations.push_back({layer->Z, layer->LayerType,
                    layer->IsResolved() ? layer->ResolvedPath : layer->SourcePath, layer->SpineSettings});
    return animations;
}

} // namespace

void StoryWardrobeBackdrop::Construct(const OpenStory& open, BackgroundLoader& backgroundLoader,
    IAsyncSpriteCreateService& asyncSpriteCreateService, IAsyncAudioClipsCreateService& asyncAudioClipsCreateService,
    IMenuAssetBundlesService& menuAssetBundlesService, IMainAudioSource& mainAudioSource, Mixer& mixer,
    ILoadImageFromWeb& files, StoriesModelsStorage& stories)
{
    _stories = &stories;
    _open = &open;
    _backgroundLoader = &backgroundLoader;
    _sprites = &asyncSpriteCreateService;
    _clips = &asyncAudioClipsCreateService;
    _menuBundles = &menuAssetBundlesService;
    _mainAudioSource = &mainAudioSource;
    _files = &files;
    _audioSource = std::make_unique<AudioSource>(mixer);
    _audioSource->SetLoop(true);
}

// Null when the open story has no slides, which Load and PlayMusic both allow for.
Shared<SlideModel> StoryWardrobeBackdrop::FirstSlide() const
{
    const auto& slides = _open->slides;
    return slides && !slides->empty() ? slides->front() : nullptr;
}

Task<> StoryWardrobeBackdrop::Show(BackgroundCompositionSystem& background, Shared<StoryModel> story)
{
    constexpr Seconds patience = 3s;
    const auto leaving = _visit.Restart();
    Forget(PlayMusic(story, leaving));
    const auto loading = Load(story, leaving);
    co_await SettledWithin(patience, loading, leaving);
    // Tells whether the layers came or the time ran out. If they came, they are put up at once and
    // not softly; otherwise Complete puts them up later, softly.
    const bool isThere = loading.IsDone();
    if (isThere)
        co_await Furnish(background, loading, false, leaving);
    Forget(Complete(background, story, loading, isThere, leaving));
}

// Shows what was late as soon as it comes, for as long as the player is there.
Task<> StoryWardrobeBackdrop::Complete(BackgroundCompositionSystem& background, Shared<StoryModel> story,
    Task<Layers> loading, bool isShown, std::stop_token leaving)
{
    // The loop has no exit of its own: it ends with the exception that a stopped token raises.
    // `isShown` can skip only the first Furnish, since the exchange clears it; later rounds put up
    // what was newly loaded.
    while (true) {
        if (!std::exchange(isShown, false))
            co_await Furnish(background, loading, true, leaving);
        // Result() can be read here because the task is done: Show has seen that, or Furnish has
        // awaited it.
        co_await _backgroundLoader->UntilMoreIsThere(loading.Result(), leaving);
        loading = Load(story, leaving);
    }
}

Task<> StoryWardrobeBackdrop::Furnish(
    BackgroundCompositionSystem& background, Task<Layers> layers, bool isSoft, std::stop_token leaving)
{
    co_await background.ConfigureLayers(co_await Within(layers, leaving), isSoft);
    // The player may have left during the await, and the background may be gone with the screen,
    // so the token is tested before it is touched again.
    ThrowIfStopped(leaving);
    background.SetBackgroundPosition(BackgroundPos::Default, false);
}

void StoryWardrobeBackdrop::Leave()
{
    // Stopping the source alone wouldn't be enough: PlayMusic may still be waiting for its clip
    // and would start it afterwards.
    _visit.Stop();
    _audioSource->Stop();
}

Task<StoryWardrobeBackdrop::Layers> StoryWardrobeBackdrop::Load(Shared<StoryModel> story, std::stop_token leaving)
{
    story = co_await _stories->GetWhole(story, leaving);
    // The reference stays valid across the awaits because the local `story` holds the model.
    const QString& address = story->wardrobeBackground;
    if (address.isEmpty()) {
        const auto slide = FirstSlide();
        // Without a usable path the loader is still called, with an empty one, after the error is
        // logged.
        if (!slide || slide->backgroundPath.isEmpty())
            Log::Error("background path is empty!");
        co_return co_await _backgroundLoader->Load(
            {{.ResolvedPath = slide ? slide->backgroundPath : QString()}}, leaving);
    }
    auto layers = FindAnimations(story->wardrobeBackgroundNodes);
    if (_open->ContentDelivery != ContentDelivery::Bundles) {
        layers.insert(layers.begin(), {.ResolvedPath = _files->PathOf(address)});
        co_return co_await _backgroundLoader->Load(std::move(layers), leaving);
    }
    // The animations are requested before the picture is awaited, so that neither has to wait for
    // the other to begin. The picture's group goes first in the result, just as the picture leads
    // the list in the branch above.
    const auto animations = _backgroundLoader->Load(std::move(layers), leaving);
    const auto picture = co_await _menuBundles->LoadAssetAsync(address);
    std::vector<BackLayerGroup> groups{{SlideBackInfo::Picture, {{.Sprite = {address, picture}}}}};
    std::ranges::copy(co_await animations, std::back_inserter(groups));
    co_return groups;
}

Task<> StoryWardrobeBackdrop::PlayMusic(Shared<StoryModel> story, std::stop_token leaving)
{
    if (!_mainAudioSource->IsOnSound())
        co_return;
    story = co_await _stories->GetWhole(story, leaving);
    std::shared_ptr<const Clip> music;
    if (!story->wardrobeMusic.isEmpty()) {
        music = co_await _clips->CreateAudioClipFromUrlAsync(story->wardrobeMusic, AssetsGroups::Story, leaving);
    } else if (const auto slide = FirstSlide()) { // its music may still be on its way
        // The lambda holds the slide by value, which keeps it alive during the wait. If no clip
        // comes, the wait lasts until Leave.
        co_await WaitUntil([slide] { return ClipOf(slide->MusicPrimary) != nullptr; }, leaving);
        music = ClipOf(slide->MusicPrimary);
    }
    // Leave has stopped the source by then; without this test the music would start again after
    // the player has gone.
    ThrowIfStopped(leaving);
    _audioSource->SetClip(music);
    _audioSource->Play();
}

Task<> StoryWardrobeBackdrop::Clear()
{
    // PlayMusic loads the story's clip under this same group, so it is released here as well.
    const std::vector group{AssetsGroups::Story};
    co_await _sprites->ClearOnlyGroupsInStorage(group);
    co_await _clips->ClearOnlyGroupsInStorage(group);
}

} // namespace Code
