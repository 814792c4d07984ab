#pragma once

#include "platform/Container.h"
#include "platform/Task.h"
#include "save/StorySlot.h"
#include "story/model/ChapterModel.h"
#include "story/model/StoryModel.h"

namespace Code {

class ChaptersModelsStorage;
class IGameplayService;
struct OpenStory;
class IMainAudioSource;
class IPopupBuilderService;
class IScenes;
class ISlotsProgress;
class LoadedStories;
class ServerSilence;
class StoriesModelsStorage;
class StoryInfoPopupWidgetFactory;
class StoryPreparation;
class WardrobeStoryScreenFactory;
struct CharacterOutfitModel;
struct WardrobeStoryScreenFactoryArgs;

// The road from the menu into a story, in the slot that was active when it was tapped. It ends when the story's scene
// has begun, or when it is certain that it won't: then the player is still in the menu, and has been told unless it was
// called off. While one story opens, no other does.
class StoryLoadService : public IDisposable
{
public:
    void Construct(IGameplayService& gameplay, const OpenStory& open, const LoadedStories& loaded,
        StoryPreparation& preparation, const ServerSilence& silence, const StoriesModelsStorage& stories,
        const ChaptersModelsStorage& chapters, const ISlotsProgress& progress, IMainAudioSource& mainAudioSource,
        IPopupBuilderService& popups, StoryInfoPopupWidgetFactory& storyPopups, IScenes& scenes,
        WardrobeStoryScreenFactory& wardrobeScreens);
    void Dispose() override { _end.request_stop(); }

    Task<bool> LoadAndOpenStoryScreen(Shared<StoryModel> story, StorySlot slot, Shared<ChapterModel> chapter);
    // The room in which the story's people are dressed, as they are in that slot. It lies over the menu.
    Task<bool> LoadAndOpenWardrobeStoryScreen(WardrobeStoryScreenFactoryArgs args, StorySlot slot);
    // The same for whoever wears that outfit, with it on. The story needn't have begun.
    Task<bool> LoadAndOpenWardrobeStoryScreen(Shared<CharacterOutfitModel> outfit);

private:
    Task<bool> Load(Shared<StoryModel> story, StorySlot slot, Shared<ChapterModel> chapter, bool isWardrobe);
    Task<bool> AskForAnotherTry();

    IGameplayService* _gameplayService = nullptr;
    const OpenStory* _open = nullptr;
    const LoadedStories* _loaded = nullptr;
    StoryPreparation* _preparation = nullptr;
    const ServerSilence* _silence = nullptr;
    const StoriesModelsStorage* _stories = nullptr;
    const ChaptersModelsStorage* _chapters = nullptr;
    const ISlotsProgress* _progress = nullptr;
    IMainAudioSource* _mainAudioSource = nullptr;
    IPopupBuilderService* _popupBuilder = nullptr;
    StoryInfoPopupWidgetFactory* _storyPopups = nullptr;
    IScenes* _scenes = nullptr;
    WardrobeStoryScreenFactory* _wardrobeScreens = nullptr;
    bool _isOpening = false;
    std::stop_source _end; // ends what still loads when the menu ends; a story that is open by then goes on
};

} // namespace Code
