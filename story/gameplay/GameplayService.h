#pragma once

#include "platform/Container.h"
#include "platform/Progress.h"
#include "platform/Ref.h"
#include "platform/Routine.h"
#include "platform/SignalBus.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/StoryModelsLoader.h"
#include "ui/loading/LoadingScreen.h"

namespace Code {

class IAccountService;
class IAsyncAudioClipsCreateService;
class IAsyncSpriteCreateService;
class ILoadImageFromWeb;
class IChaptersModelService;
class IGameUpdateService;
class IMenuAssetBundlesService;
class INetworkService;
class INetworkWarningManager;
class ISlidesModelService;
class ISlotsService;
class IconsService;
class StoriesModelsStorage;
class StoryBanners;

class GameplayService : public IGameplayService, public IInitializable, public IDisposable
{
public:
    static constexpr auto SeasonKey = "Season";
    static constexpr auto ChapterKey = "ChapterLowerCase";

    // Without the last three, chapters are loaded all the same: nothing asks for an update, draws icons or covers the
    // screen meanwhile.
    void Construct(IChaptersModelService& chaptersModelService, ISlidesModelService& slidesModelService,
        StoryModelsLoader& modelsLoader, StoryBanners& banners, StoriesModelsStorage& storiesModelsStorage,
        ISlotsService& slotsService, IAccountService& accountService, ILoadImageFromWeb& images,
        IAsyncSpriteCreateService& spriteCreateService, IAsyncAudioClipsCreateService& audioCreateService,
        IAssetBundleService& assetBundleService, IMenuAssetBundlesService& menuAssetBundlesService,
        const AppSettingsConfig& settings, ILocalizationManager& localization, INetworkService& network,
        INetworkWarningManager& networkWarning, SignalBus& signalBus, IGameUpdateService* gameUpdateService,
        IconsService* iconsService, LoadingScreen::Factory* loadingScreenFactory);
    void Initialize() override;
    void Dispose() override;

    Task<> InitStory(Shared<StoryModel> story) override;
    void ResetStory() override;
    Task<bool> LoadStory(bool moveOnNextChapter, bool withSaveStory, bool isWardrobe) override;
    Task<> Translate() override;
    void ShowLoadingScreen(Shared<ChapterModel> chapter) override;
    void HideLoadingScreen() override;
    void CompleteFirstChapter() override;
    void ResetIsFirstChapterCompleted() override { _isFirstChapterCompleted = false; }
    void UpdateHeroName(const QString& newHeroName) override;

    const Shared<StoryModel>& currentStoryModel() const override { return _opened.story; }
    int currentStoryId() const override { return _opened.story ? _opened.story->id : 0; }
    const QString& StoryName() const override { return _opened.storyName; }
    const Chapters& chapters() const override { return _opened.chapters; }
    const Shared<ChapterModel>& previousChapter() const override { return _opened.previousChapter; }
    const Shared<ChapterModel>& currentChapter() const override { return _opened.currentChapter; }
    const Shared<ChapterModel>& nextChapter() const override { return _opened.nextChapter; }
    int currentChapterId() const override { return _opened.currentChapterId; }
    const std::shared_ptr<Slides>& slides() const override { return _slides; }
    int LastSlideId() const override;
    const Code::FirstSlideText& FirstSlideText() const override { return _opened.firstSlideText; }
    Code::ContentDelivery ContentDelivery() const override { return _opened.delivery; }
    QImage EndStoryBanner() const override { return _endStoryBanner; }
    QImage PreviousBackground() const override { return _opened.previousBackground; }
    int PreviousBackgroundPos() const override { return _opened.previousBackgroundPos; }
    bool IsFirstChapterCompleted() const override { return _isFirstChapterCompleted; }

    bool IsCompositeWardrobe() const override { return Supports(&StoryModel::isNewWardorbe); }
    bool IsCharactersWardrobeSupported() const override { return Supports(&StoryModel::supportsCharactersWardrobe); }
    bool IsGlossarySupported() const override { return Supports(&StoryModel::supportsGlossary); }
    bool IsAppearancesSupported() const override { return Supports(&StoryModel::hasChoiceAppearance); }
    bool IsAccessoriesSupported() const override { return Supports(&StoryModel::supportsAccessories); }
    bool IsMakeupSupported() const override { return Supports(&StoryModel::supportsMakeup); }
    bool IsMigratedFromLegacyHeight() const override { return Supports(&StoryModel::migratedFromLegacyHeight); }
    bool IsCompositeWardrobeForStory(int storyId) const override;
    bool IsAppearancesSupportedForStory(int storyId) const override;
    bool IsAccessoriesSupportedForStory(int storyId) const override;
    bool IsMakeupSupportedForStory(int storyId) const override;

    QString HeroName() const override { return _opened.heroName; }
    QString DefaultHeroName() const override;
    bool CanChangeHeroName() const override { return Supports(&StoryModel::canChangeHeroName); }
    bool CustomStoryUI() const override { return Supports(&StoryModel::isCustomUI); }
    int GetStoryIdOfUsedUi() const override;

    const Shared<CharacterModel>& MainCharacterModel() const override { return _mainCharacterModel; }
    const Models<CharacterModel>& CharactersModels() const override { return _modelsLoader->Characters(); }
    const Models<ItemModel>& ItemsModels() const override { return _modelsLoader->Items(); }
    const Models<CostumesModel>& AllOldCostumesModels() const override { return Looks().costumes; }
    const Models<CompositeCostumeModel>& AllNewCostumesModels() const override { return Looks().newCostumes; }
    const Models<CompositeCostumeModel>& AllNewHairStylesModels() const override { return Looks().hairStyles; }
    const Models<AppearanceModel>& AllAppearancesModels() const override { return Looks().appearances; }
    const Models<EmotionModel>& AllEmotionsModels() const override { return Looks().emotions; }
    const Models<BodyModel>& AllBodiesModels() const override { return Looks().bodies; }
    const Models<AccessoryModel>& AllAccessoriesModels() const override { return Looks().accessories; }
    const Models<MakeupModel>& AllMakeupModels() const override { return Looks().makeup; }
    const Models<FavoriteWardrobeModel>& FavoriteWardrobeModels() const override { return Looks().favoriteWardrobe; }

    bool IsCurrentStoryFinished() const override;
    Shared<ChapterModel> GetLastChapterForCurrentStory() const override;
    Shared<ChapterModel> GetLastChapterOfSeason(const Shared<ISeasonModel>& season) const override;
    Task<QImage> LoadSeasonLoadingBanner(Shared<ISeasonModel> season, std::stop_token stop) override;
    Task<QImage> LoadSeasonTitleBanner(Shared<ISeasonModel> season, std::stop_token stop) override;

private:
    // What is forgotten when another story is opened.
    struct Opened
    {
        Shared<StoryModel> story;
        Chapters chapters;
        Shared<ChapterModel> previousChapter;
        Shared<ChapterModel> currentChapter;
        Shared<ChapterModel> nextChapter;
        int currentChapterId = 0;
        QString storyName;
        Code::FirstSlideText firstSlideText;
        QImage previousBackground;
        int previousBackgroundPos = 0;
        Code::ContentDelivery delivery = Code::ContentDelivery::Server;
        QString heroName;
        std::shared_ptr<const SlideModel> slideWithMainChar;
    };

    bool IsUpdateNeeded() const;
    // Calls off what is still loading and gives the token for what comes now.
    std::stop_token RestartLoading();
    Task<bool> LoadChapters(bool moveOnNextChapter, std::stop_token token);
    Task<> LoadRelations(std::stop_token token);
    Task<bool> RegisterChapter();
    Task<> PrepareStory(std::stop_token token);
    Task<> LoadModels(StoryContent content, Task<> preloads, Progress progress);
    Task<bool> LoadContent(StoryContent content, bool isWardrobe);
    // Files would fill the memory from chapter to chapter; bundles are let go of as a whole.
    bool IsMediaCleared(bool isWardrobe) const
    {
        return _opened.delivery == Code::ContentDelivery::Server && !isWardrobe;
    }
    Task<bool> LoadBundles(StoryContent content, bool isWardrobe);
    Task<Code::FirstSlideText> CreateFirstSlideText();
    Task<> LoadPreviousBackground(std::stop_token token);
    Task<std::shared_ptr<Slides>> LoadSlides(StoryContent content, Progress progress);
    Task<> LoadHeroName(std::stop_token token);
    void FindMainCharacter();
    QString GetHeroNameOnSlide(const SlideModel& slide, const QString& locale) const;
    void WaitForRestOfChapter(StoryContent content);
    Task<> LoadRestOfChapter(std::shared_ptr<Slides> slides, StoryContent content);

    Shared<ChapterModel> FindPlayableChapter(int order) const;
    Task<> ShowBanners(Ref<LoadingScreen> screen, Shared<StoryModel> story, Shared<ISeasonModel> season);
    Progress LoadingProgress(float from, float to);
    bool Supports(bool StoryModel::* feature) const { return _opened.story && (*_opened.story).*feature; }
    const StoryModel& GetStory(int storyId) const;
    const LookModels& Looks() const { return _modelsLoader->Looks(); }

    IChaptersModelService* _chaptersModelService = nullptr;
    ISlidesModelService* _slidesModelService = nullptr;
    StoryModelsLoader* _modelsLoader = nullptr;
    StoryBanners* _banners = nullptr;
    StoriesModelsStorage* _storiesModelsStorage = nullptr;
    ISlotsService* _slotsService = nullptr;
    IAccountService* _accountService = nullptr;
    ILoadImageFromWeb* _images = nullptr;
    IAsyncSpriteCreateService* _spriteCreateService = nullptr;
    IAsyncAudioClipsCreateService* _audioCreateService = nullptr;
    IAssetBundleService* _assetBundleService = nullptr;
    IMenuAssetBundlesService* _menuAssetBundlesService = nullptr;
    const AppSettingsConfig* _settings = nullptr;
    ILocalizationManager* _localization = nullptr;
    INetworkService* _network = nullptr;
    INetworkWarningManager* _networkWarning = nullptr;
    SignalBus* _signalBus = nullptr;
    IGameUpdateService* _gameUpdateService = nullptr;
    IconsService* _iconsService = nullptr;
    LoadingScreen::Factory* _loadingScreenFactory = nullptr;

    Opened _opened;
    std::shared_ptr<Slides> _slides;
    QImage _endStoryBanner;
    Shared<CharacterModel> _mainCharacterModel;
    bool _isFirstChapterCompleted = false;
    Ref<LoadingScreen> _loadingScreen;
    std::stop_source _loading{std::nostopstate};
    Routine _translating;
    Subscription _needUpdate;
    Subscription _lazyBundlesReady;
};

} // namespace Code
