#pragma once

#include "platform/Container.h"
#include "platform/Progress.h"
#include "platform/Ref.h"
#include "platform/Routine.h"
#include "platform/SignalBus.h"
#include "save/IPlayerMemory.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/StoryHero.h"
#include "story/gameplay/StoryModelsLoader.h"
#include "ui/loading/LoadingScreen.h"

namespace Code {

class ChapterAhead;
class CatalogueLoader;
class ChapterFiles;
class ChapterPictures;
class IAccountService;
class IAsyncAudioClipsCreateService;
class IAsyncSpriteCreateService;
class IChaptersModelService;
class IGameUpdateService;
class INetworkService;
class INetworkWarningManager;
class INewChapters;
class IRequestService;
class ISlidesModelService;
class ISlotsService;
class IconsService;
class LoadedStories;
class LoadedStory;
class ReadersChapter;
class StoriesModelsStorage;
class StoryBanners;
class StoryTranslation;

class GameplayService : public IGameplayService, public IPlayerMemory, public IInitializable, public IDisposable
{
public:
    // Without the last three, chapters are loaded all the same: nothing asks for an update, draws icons or covers the
    // screen meanwhile.
    void Construct(OpenStory& open, IChaptersModelService& chaptersModelService,
        ISlidesModelService& slidesModelService, ReadersChapter& readersChapter, StoryHero& hero,
        StoryTranslation& translation, ChapterPictures& pictures, StoryModelsLoader& modelsLoader,
        const ChapterAhead& ahead, StoryBanners& banners, StoriesModelsStorage& storiesModelsStorage,
        ISlotsService& slotsService, INewChapters& newChapters, IAccountService& accountService,
        IRequestService& requests, ChapterFiles& files, IAsyncSpriteCreateService& spriteCreateService,
        IAsyncAudioClipsCreateService& audioCreateService, IAssetBundleService& assetBundleService,
        const AppSettingsConfig& settings, ILocalizationManager& localization, INetworkService& network,
        INetworkWarningManager& networkWarning, SignalBus& signalBus, CatalogueLoader& catalogue,
        LoadedStories& stories, IGameUpdateService* gameUpdateService, IconsService* iconsService,
        LoadingScreen::Factory* loadingScreenFactory);
    void Initialize() override;
    void Dispose() override;
    void BeginPlayer() override;

    Task<> InitStory(Shared<StoryModel> story, StorySlot slot) override;
    void ResetStory() override;
    Task<bool> LoadStory(ToLoad what) override;
    void GoOn() override;
    void ShowLoadingScreen(Shared<ChapterModel> chapter) override;
    void HideLoadingScreen() override;
    void SetCurrentSlide(int slideId) override { _open->CurrentSlideId = slideId; }
    void CompleteFirstChapter() override;
    void ResetIsFirstChapterCompleted() override { _open->IsFirstChapterCompleted = false; }
    void UpdateHeroName(const QString& newHeroName) override { _hero->Rename(newHeroName); }

private:
    bool IsUpdateNeeded() const;
    void CallOff();
    Task<> LoadChapters(std::stop_token token);
    // The button will name what comes next by now.
    Task<> CallOffWithNews(std::stop_token token);
    Task<bool> LoadChapter(bool isWardrobe, bool isOffered, std::stop_token token);
    StoryContent ContentOfChapter(std::stop_token token) const;
    Task<> LoadRelations(std::stop_token token);
    Task<bool> RegisterChapter();
    Task<> LoadModels(StoryContent content, Task<> preloads, Progress progress);
    Task<bool> LoadContent(StoryContent content, bool isWardrobe);
    // Files would fill the memory from chapter to chapter; bundles are let go of as a whole.
    bool IsMediaCleared(bool isWardrobe) const
    {
        return _open->ContentDelivery == ContentDelivery::Server && !isWardrobe;
    }
    Task<bool> LoadBundles(StoryContent content, bool isWardrobe);
    void BeginStoryBundles();
    // While the first files come, it asks for what a new chapter's registration goes by.
    Progress AskingForRegistration(Progress tell);
    Task<std::shared_ptr<Slides>> LoadSlides(StoryContent content, Progress progress);
    // Its slides are made of the bundles that are shown.
    void BringRestOfChapter();
    Task<> LoadRestOfChapter(std::shared_ptr<LoadedStory> story, std::stop_token stop);

    Progress LoadingProgress(float from, float to);

    OpenStory* _open = nullptr;
    IChaptersModelService* _chaptersModelService = nullptr;
    ISlidesModelService* _slidesModelService = nullptr;
    ReadersChapter* _readersChapter = nullptr;
    StoryHero* _hero = nullptr;
    StoryTranslation* _translation = nullptr;
    ChapterPictures* _pictures = nullptr;
    StoryModelsLoader* _modelsLoader = nullptr;
    const ChapterAhead* _ahead = nullptr;
    StoryBanners* _banners = nullptr;
    StoriesModelsStorage* _storiesModelsStorage = nullptr;
    ISlotsService* _slotsService = nullptr;
    INewChapters* _newChapters = nullptr;
    IAccountService* _accountService = nullptr;
    IRequestService* _requests = nullptr;
    ChapterFiles* _files = nullptr;
    IAsyncSpriteCreateService* _spriteCreateService = nullptr;
    IAsyncAudioClipsCreateService* _audioCreateService = nullptr;
    IAssetBundleService* _assetBundleService = nullptr;
    const AppSettingsConfig* _settings = nullptr;
    ILocalizationManager* _localization = nullptr;
    INetworkService* _network = nullptr;
    INetworkWarningManager* _networkWarning = nullptr;
    SignalBus* _signalBus = nullptr;
    CatalogueLoader* _catalogue = nullptr;
    LoadedStories* _stories = nullptr;
    IGameUpdateService* _gameUpdateService = nullptr;
    IconsService* _iconsService = nullptr;
    LoadingScreen::Factory* _loadingScreenFactory = nullptr;

    Ref<LoadingScreen> _loadingScreen;
    bool _isRegistrationDue = false;         // what it goes by hasn't been asked for yet
    std::optional<Task<bool>> _storyBundles; // of a story that opens, while its saves are read
    Subscription _needUpdate, _calledOff;
    Routine _bringingRest;
};

} // namespace Code
