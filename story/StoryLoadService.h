#pragma once

#include "platform/Container.h"
#include "platform/Task.h"
#include "save/StorySlot.h"
#include "story/model/ChapterModel.h"
#include "story/model/StoryModel.h"

namespace Code {

class ChaptersModelsStorage;
class IAnalyticsService;
class IGameplayService;
class INetworkService;
class IRequestService;
struct OpenStory;
class IMainAudioSource;
class IPopupBuilderService;
class IScenes;
class ISlotsService;
class IAppServerService;
class ICatalogueMemory;
class LoadedStories;
class SignalBus;
class StoriesModelsStorage;
class StoryInfoPopupWidgetFactory;
class WardrobeStoryScreenFactory;
struct CharacterOutfitModel;
struct WardrobeStoryScreenFactoryArgs;

// The road from the menu into a story, in the slot that was active when it was tapped. It ends when the story's scene
// has begun, or when it is certain that it won't: then the player is still in the menu, and has been told unless it was
// called off. While one story opens, no other does.
class StoryLoadService : public IDisposable
{
public:
    void Construct(IGameplayService& gameplay, const OpenStory& open, ICatalogueMemory& catalogueMemory,
        IAnalyticsService& analytics, IMainAudioSource& mainAudioSource, ISlotsService& slotsService,
        IPopupBuilderService& popups, IScenes& scenes, WardrobeStoryScreenFactory& wardrobeScreens,
        const StoriesModelsStorage& stories, const ChaptersModelsStorage& chapters,
        StoryInfoPopupWidgetFactory& storyPopups, SignalBus& signalBus, const INetworkService& network,
        IRequestService& requests, const IAppServerService& server, const LoadedStories& loaded);
    void Dispose() override { _end.request_stop(); }

    Task<bool> LoadAndOpenStoryScreen(Shared<StoryModel> story, StorySlot slot, Shared<ChapterModel> chapter);
    // The room in which the story's people are dressed, as they are in that slot. It lies over the menu.
    Task<bool> LoadAndOpenWardrobeStoryScreen(WardrobeStoryScreenFactoryArgs args, StorySlot slot);
    // The same for whoever wears that outfit, with it on. The story needn't have begun.
    Task<bool> LoadAndOpenWardrobeStoryScreen(Shared<CharacterOutfitModel> outfit);

private:
    Task<bool> Load(Shared<StoryModel> story, StorySlot slot, Shared<ChapterModel> chapter, bool isWardrobe);
    // Before the story has loaded: the way into it may lead into a tunnel.
    Task<bool> IsServerSilent(Task<> loading);
    Task<bool> AskForAnotherTry();
    Task<> LoadBehindScreen(
        Shared<StoryModel> story, StorySlot slot, Shared<ChapterModel> chapter, bool isWardrobe, bool wasBegun);

    IGameplayService* _gameplayService = nullptr;
    const OpenStory* _open = nullptr;
    ICatalogueMemory* _catalogueMemory = nullptr;
    IAnalyticsService* _analyticsService = nullptr;
    IMainAudioSource* _mainAudioSource = nullptr;
    ISlotsService* _slotsService = nullptr;
    IPopupBuilderService* _popupBuilder = nullptr;
    IScenes* _scenes = nullptr;
    WardrobeStoryScreenFactory* _wardrobeScreens = nullptr;
    const StoriesModelsStorage* _stories = nullptr;
    const ChaptersModelsStorage* _chapters = nullptr;
    StoryInfoPopupWidgetFactory* _storyPopups = nullptr;
    SignalBus* _signalBus = nullptr;
    const INetworkService* _network = nullptr;
    IRequestService* _requests = nullptr;
    const IAppServerService* _server = nullptr;
    const LoadedStories* _loaded = nullptr;
    bool _isOpening = false;
    std::stop_source _end; // of what still loads; a story that is open has ended the menu, and goes on
};

} // namespace Code
