#include "story/gameplay/GameplayService.h"

#include "characters/CharacterModel.h"
#include "content/IAssetBundleService.h"
#include "content/IAsyncAudioClipsCreateService.h"
#include "content/IAsyncSpriteCreateService.h"
#include "core/AppSignals.h"
#include "core/ILocalizationManager.h"
#include "core/ParallelProgress.h"
#include "platform/LoggedGaps.h"
#include "platform/SettledWithin.h"
#include "save/INewChapters.h"
#include "save/ISlotsService.h"
#include "server/IAccountService.h"
#include "server/IGameUpdateService.h"
#include "server/INetworkService.h"
#include "server/INetworkWarningManager.h"
#include "server/IRequestService.h"
#include "story/gameplay/ChapterAhead.h"
#include "story/gameplay/ChapterFiles.h"
#include "story/gameplay/ChapterPictures.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/LoadedStories.h"
#include "story/gameplay/ReadersChapter.h"
#include "story/gameplay/StoryBanners.h"
#include "story/gameplay/StoryTranslation.h"
#include "story/model/CatalogueLoader.h"
#include "story/model/IChaptersServices.h"
#include "story/model/ISlidesServices.h"
#include "story/model/SlideMistakes.h"
#include "story/model/StoriesModelsStorage.h"
#include "story/widgets/items/ItemModel.h"
#include "ui/loading/ProgressStrategies.h"
#include "ui/parts/IconsService.h"

#include <algorithm>

namespace Code {

namespace {

constexpr float HalfTheWay = 0.5F;
constexpr float MostBeforeTheEnd = 0.99F;

template <class T>
StoryParts::Owners OwnersOf(const Models<T>& models)
{
    if (!models)
        return std::nullopt;
    std::map<int, int> owners;
    for (const auto& model : *models)
        if constexpr (requires { model->Character; })
            owners[model->Id] = model->Character;
        else
            owners[model->Id] = 0;
    return owners;
}

void LogLostParts(const OpenStory& open, const Slides& slides)
{
    StoryParts parts{.People = OwnersOf(open.CharactersModels),
        .Items = OwnersOf(open.ItemsModels),
        .Costumes = OwnersOf(open.AllCostumesModels),
        .HairStyles = OwnersOf(open.AllHairStylesModels),
        .Appearances = OwnersOf(open.AllAppearancesModels),
        .Accessories = OwnersOf(open.AllAccessoriesModels),
        .Makeup = OwnersOf(open.AllMakeupModels)};
    if (open.AllCompositeCostumesModels)
        parts.Costumes = OwnersOf(open.AllCompositeCostumesModels);
    for (const auto& character : open.CharactersModels.value_or(std::vector<Shared<CharacterModel>>()))
        if (character->Main)
            parts.Hero = character->Id;
    parts.Stats = StatsOf(*open.currentStoryModel);
    LoggedGaps lost;
    for (const auto& slide : slides)
        for (const auto& mistake : slide ? FindLostParts(*slide, parts) : SlideMistakes())
            lost.Add(
                QString("Chapter %1, slide %2, %3").arg(open.currentChapterId).arg(slide->id).arg(Describe(mistake)),
                int(mistake.What));
}

} // namespace

void GameplayService::Construct(OpenStory& open, IChaptersModelService& chaptersModelService,
    ISlidesModelService& slidesModelService, ReadersChapter& readersChapter, StoryHero& hero,
    StoryTranslation& translation, ChapterPictures& pictures, StoryModelsLoader& modelsLoader,
    const ChapterAhead& ahead, StoryBanners& banners, StoriesModelsStorage& storiesModelsStorage,
    ISlotsService& slotsService, INewChapters& newChapters, IAccountService& accountService, IRequestService& requests,
    ChapterFiles& files, IAsyncSpriteCreateService& spriteCreateService,
    IAsyncAudioClipsCreateService& audioCreateService, IAssetBundleService& assetBundleService,
    const AppSettingsConfig& settings, ILocalizationManager& localization, INetworkService& network,
    INetworkWarningManager& networkWarning, SignalBus& signalBus, CatalogueLoader& catalogue, LoadedStories& stories,
    IGameUpdateService* gameUpdateService, IconsService* iconsService, LoadingScreen::Factory* loadingScreenFactory)
{
    _open = &open;
    _chaptersModelService = &chaptersModelService;
    _slidesModelService = &slidesModelService;
    _readersChapter = &readersChapter;
    _hero = &hero;
    _translation = &translation;
    _pictures = &pictures;
    _modelsLoader = &modelsLoader;
    _ahead = &ahead;
    _banners = &banners;
    _storiesModelsStorage = &storiesModelsStorage;
    _slotsService = &slotsService;
    _newChapters = &newChapters;
    _accountService = &accountService;
    _requests = &requests;
    _files = &files;
    _spriteCreateService = &spriteCreateService;
    _audioCreateService = &audioCreateService;
    _assetBundleService = &assetBundleService;
    _settings = &settings;
    _localization = &localization;
    _network = &network;
    _networkWarning = &networkWarning;
    _signalBus = &signalBus;
    _catalogue = &catalogue;
    _stories = &stories;
    _gameUpdateService = gameUpdateService;
    _iconsService = iconsService;
    _loadingScreenFactory = loadingScreenFactory;
}

void GameplayService::Initialize()
{
    const auto stop = [this](const auto&) { CallOff(); };
    _needUpdate = _signalBus->Subscribe<NeedUpdateSignal>(stop);
    _calledOff = _signalBus->Subscribe<LoadingCalledOffSignal>(stop);
}

void GameplayService::Dispose()
{
    _bringingRest.Stop();
    _needUpdate.End();
    _calledOff.End();
}

void GameplayService::BeginPlayer()
{
    _bringingRest.Stop();
    HideLoadingScreen();
}

bool GameplayService::IsUpdateNeeded() const
{
    if (!_gameUpdateService || !_gameUpdateService->IsNeedUpdate())
        return false;
    Log::Error("Trying to load story, but need to update the game!");
    Forget(_gameUpdateService->CreatePopup());
    return true;
}

// What can be read already loads on.
void GameplayService::CallOff()
{
    if (const auto& story = _stories->Shown(); !story->IsRead)
        story->Loading.Stop();
}

Task<> GameplayService::InitStory(Shared<StoryModel> story, StorySlot slot)
{
    if (IsUpdateNeeded())
        co_return;
    _bringingRest.Stop();
    _storyBundles.reset();
    _stories->Begin(story, slot);
    if (_iconsService)
        co_await _iconsService->PreloadStoryIcons(_open->GetStoryIdOfUsedUi());
}

void GameplayService::ResetStory()
{
    if (const auto& story = _stories->Shown(); !story->IsRead)
        story->End();
}

void GameplayService::GoOn()
{
    _signalBus->Fire(LoadingCalledOffSignal());
    _stories->GoOn();
    BringRestOfChapter();
}

Task<bool> GameplayService::LoadStory(ToLoad what)
{
    if (IsUpdateNeeded())
        throw Cancelled(); // the player has been told why
    const auto story = _stories->Shown();
    const auto token = story->Loading.Restart();
    story->Translating.Stop();
    story->IsRead = false;
    _bringingRest.Stop();
    _assetBundleService->CancelLazyLoad();
    const bool isOffered = what.Costs != ToLoad::Price::Whatever;
    auto onlineModeChanged =
        _network->OnlineModeChanged.Subscribe([this] { _networkWarning->ToggleState(!_network->IsOnlineMode()); });
    const auto relations = LoadRelations(token); // with them it is certain in which chapter the slot is
    co_await LoadChapters(token);
    co_await relations;
    const bool isThere = co_await _readersChapter->Find(!what.IsWardrobe, token);
    if (isOffered && (!isThere || _readersChapter->IsAllRead()))
        co_await CallOffWithNews(token);
    if (!isThere)
        co_return false;
    if (!what.IsWardrobe)
        Forget(_slotsService->SaveStoryAndGameData(_open->Slot()));
    const auto save = _open->CanChangeHeroName() ? _slotsService->LoadUserStoryGameDataAsync(_open->Slot())
                                                 : Finished(Optional<StorySave>());
    // Another device may begin the same one while it opens here: that one's points haven't been read.
    const int knownId = _open->currentChapter->id;
    const bool isKnown = _slotsService->HasRegisteredChapter(_open->Slot(), knownId);
    _isRegistrationDue = !what.IsWardrobe && !isKnown;
    if (!co_await LoadChapter(what.IsWardrobe, isOffered, token))
        co_return false;
    onlineModeChanged.End();

    if (!_hero->Find()) {
        Log::Error(QString("Couldn't find a main character on slides for chapter %1!").arg(_open->currentChapterId));
        co_return false;
    }
    const int chapterId = _open->currentChapter->id;
    const auto isNamed = [&, now = _open->currentChapter] {
        return what.Costs == ToLoad::Price::Cup &&
               (what.Chapter->ContentId() == now->ContentId() || what.Chapter->order == now->order);
    };
    if (isOffered && !isNamed() && !_slotsService->HasRegisteredChapter(_open->Slot(), chapterId))
        co_await CallOffWithNews(token);
    if (!what.IsWardrobe)
        Forget(_readersChapter->LearnFollowing());
    const bool isRegistered = isKnown && chapterId == knownId;
    if (!what.IsWardrobe && !isRegistered && !co_await Within(RegisterChapter(), token))
        co_return false;
    _hero->TakeName(co_await Within(save, token));
    if (IsMediaCleared(what.IsWardrobe))
        co_await _spriteCreateService->ClearOnlyGroupsInStorage({AssetsGroups::Seasons});
    if (_loadingScreen)
        _loadingScreen->UpdateProgress(1);
    _assetBundleService->PrepareLazyBundles();
    story->IsWhole = !_assetBundleService->LazyLogic();
    if (!what.IsWardrobe)
        _stories->NoteRead();
    BringRestOfChapter();
    co_return true;
}

Task<> GameplayService::CallOffWithNews(std::stop_token token)
{
    co_await OrLogged(_catalogue->LoadNews(token));
    throw Cancelled();
}

// Only its slides tell whether the reader's is there, or any at all.
Task<bool> GameplayService::LoadChapter(bool isWardrobe, bool isOffered, std::stop_token token)
{
    const auto slot = _open->Slot();
    while (true) {
        const auto chapter = _open->currentChapter;
        co_await _translation->TakeTitles(token);
        if (!co_await LoadContent(ContentOfChapter(token), isWardrobe))
            co_return false;
        _readersChapter->LearnSlides(*chapter);
        if (!co_await _readersChapter->Find(!isWardrobe, token))
            co_return false;
        const bool isAllRead =
            !_readersChapter->IsPublished(*_open->currentChapter) || (!isWardrobe && _readersChapter->IsAllRead());
        if (isOffered && isAllRead)
            co_await CallOffWithNews(token);
        if (_open->currentChapter->ContentId() == chapter->ContentId()) {
            _open->currentChapterId = _open->currentChapter->id; // it may have turned out to be a part of the last one
            co_return !chapter->IsEmpty();
        }
        const bool isNotOut = chapter->IsEmpty() && !_slotsService->HasRegisteredChapter(slot, chapter->id);
        if (isNotOut || isAllRead) {
            _open->nextChapter = nullptr;
            co_return false;
        }
    }
}

StoryContent GameplayService::ContentOfChapter(std::stop_token token) const
{
    return {_open->currentStoryId(), _open->currentChapter->ContentId(), _settings->ContentDelivery,
        _localization->CurrentLocaleCode(), std::move(token)};
}

// A new chapter takes the points over from the one before it only when it is registered. That costs a cup, so it comes
// once the chapter can be read.
Task<bool> GameplayService::RegisterChapter()
{
    const auto chapter = _open->currentChapter;
    const auto result = co_await _slotsService->SaveNewChapterAsync(
        _open->Slot(), chapter, _open->previousChapter, _open->slides->front()->id);
    Forget(_accountService->UpdateAccount()); // it has cost a cup
    if (result != ChapterSaveResult::ReadOnElsewhere)
        co_return true;
    Log::Error(QString("Chapter %1 could not be registered").arg(chapter->id));
    co_return false;
}

Task<bool> GameplayService::LoadContent(StoryContent content, bool isWardrobe)
{
    const auto story = _open->currentStoryModel;
    const auto chapter = _open->currentChapter;
    auto prices = content;
    std::stop_source asking;
    prices.token = asking.get_token();
    const auto opened = qScopeGuard([&asking] { asking.request_stop(); });
    const auto preloads = _modelsLoader->Preload(story, prices);
    _open->ContentDelivery = content.delivery;
    if (!co_await LoadBundles(content, isWardrobe))
        co_return false;
    if (IsMediaCleared(isWardrobe)) {
        co_await _spriteCreateService->ClearStorageExcept(
            {AssetsGroups::MainMenu, AssetsGroups::Seasons, AssetsGroups::Stats, AssetsGroups::Outfits});
        co_await _audioCreateService->ClearAudioClipsInStorage();
    }
    ThrowIfStopped(content.token);
    _readersChapter->FindFollowing(*chapter);
    constexpr Seconds patience = 3s;
    const bool isServer = content.delivery == ContentDelivery::Server;
    const float done = _isRegistrationDue ? 0.75F : 0.95F; // that takes some answers more
    const float records = isServer ? 0.5F : done;
    const ParallelProgress parts(LoadingProgress(isServer ? 0.3F : 0.7F, records), 2);
    const auto background =
        SettledWithin(patience, _pictures->LoadBackgroundBefore(_stories->Shown(), content.token), content.token);
    const auto models = LoadModels(content, preloads, parts[1]);
    const auto slides = co_await LoadSlides(content, parts[0]);
    ThrowIfStopped(content.token); // a newer load has begun: its slides and its loading screen aren't ours
    _open->slides = slides;
    if (!_open->slides) {
        Log::Error("SlideModel array is null.");
        co_return false;
    }
    Forget(_pictures->LoadEndBanner(_stories->Shown(), content.token));
    co_await models;
    LogLostParts(*_open, *_open->slides);
    const auto files =
        isServer ? _files->Bring(AskingForRegistration(LoadingProgress(records, done)), content.token) : Finished();
    if (!isWardrobe)
        co_await files;
    co_await background;
    co_return true;
}

Progress GameplayService::AskingForRegistration(Progress tell)
{
    return [this, tell = std::move(tell)](float part) {
        Report(tell, part);
        if (part > HalfTheWay && std::exchange(_isRegistrationDue, false))
            _newChapters->ReadForNewChapter(_open->Slot());
    };
}

Task<> GameplayService::LoadModels(StoryContent content, Task<> preloads, Progress progress)
{
    constexpr Seconds patience = 10s; // with the server's prices: bundles name some, too
    if (content.delivery == ContentDelivery::Bundles)
        co_await SettledWithin(patience, preloads, content.token);
    else
        co_await Within(preloads, content.token);
    co_await _modelsLoader->Load(_stories->Shown(), content, progress);
}

Task<> GameplayService::LoadChapters(std::stop_token token)
{
    const auto chapters = co_await _chaptersModelService->GetChaptersModels(
        _open->currentStoryId(), _localization->CurrentLocaleCode(), _settings->ContentDelivery, token);
    ThrowIfStopped(token);
    _open->chapters = chapters ? *chapters : Chapters();
}

// Conditions look at other stories too. Only this one's points, the first, must be there.
Task<> GameplayService::LoadRelations(std::stop_token token)
{
    std::vector<StorySlot> slots_{_open->Slot()};
    for (const int id : _storiesModelsStorage->GetStoriesIdsIncludeClosed())
        if (id != _open->currentStoryId())
            slots_.push_back(_slotsService->GetActiveSlot(id));
    co_await Within(_newChapters->UntilRegistered(), token); // what is called off meanwhile reads no points
    try {
        co_await Within(_slotsService->AddRelationProgressAsync(std::move(slots_), LoadingProgress(0.1F, 0.3F)), token);
    } catch (const RelationsNotRead& error) {
        if (std::ranges::find(error.storyIds, _open->currentStoryId()) != error.storyIds.end())
            throw;
    }
}

void GameplayService::BeginStoryBundles()
{
    _storyBundles = _assetBundleService->LoadStoryBundles(_open->Slot(), LoadingProgress(0.3F, 0.5F));
}

Task<bool> GameplayService::LoadBundles(StoryContent content, bool isWardrobe)
{
    if (content.delivery == ContentDelivery::Server)
        co_return true;
    if (!_storyBundles)
        BeginStoryBundles();
    bool isLoaded = co_await Within(*std::exchange(_storyBundles, std::nullopt), content.token);
    isLoaded &= co_await _assetBundleService->LoadChapterBundles(_open->currentChapter, *_slidesModelService,
        AskingForRegistration(LoadingProgress(0.5F, 0.7F)), isWardrobe, content.token);
    co_return isLoaded;
}

Task<std::shared_ptr<Slides>> GameplayService::LoadSlides(StoryContent content, Progress progress)
{
    const auto bundles = _assetBundleService->GetChapterBundlesData(*_open->currentChapter);
    const int lastSlide = _assetBundleService->LazyLogic() && bundles ? bundles->PreloadSlides : -1;
    return _slidesModelService->GetSlidesModels(content, 0, lastSlide, progress, true);
}

void GameplayService::BringRestOfChapter()
{
    const auto story = _stories->Shown();
    LazySlidesReady = story->IsWhole;
    if (!story->IsWhole)
        Forget(LoadRestOfChapter(story, _bringingRest.Restart()));
}

// Fills the list that the story screen already plays.
Task<> GameplayService::LoadRestOfChapter(std::shared_ptr<LoadedStory> story, std::stop_token stop)
{
    const auto slides = _open->slides;
    const auto content = ContentOfChapter(story->Loading.Token());
    co_await WaitUntil([this] { return _assetBundleService->LazyBundlesReady.Value(); }, stop);
    const auto bundles = _assetBundleService->GetChapterBundlesData(*_open->currentChapter);
    const int first = bundles ? std::max(0, bundles->PreloadSlides) : 0;
    auto loading = _slidesModelService->GetSlidesModels(content, first, -1, {}, true);
    for (co_await Settled(loading); loading.IsFailed() || !loading.Result(); co_await Settled(loading)) {
        ThrowIfStopped(stop);
        _signalBus->Fire(ErrorLoadingDataSignal{"StoryScreen.RestMissing"});
        co_await DelayRealtime(10s, stop);
        loading = _slidesModelService->GetSlidesModels(content, first, -1, {}, true);
    }
    ThrowIfStopped(stop);
    const auto rest = loading.Result();
    LogLostParts(*_open, *rest);
    for (size_t i = first; i < std::min(slides->size(), rest->size()); ++i)
        (*slides)[i] = (*rest)[i];
    Log::Info("PrepareRestSlides");
    LazySlidesReady = story->IsWhole = true;
    _assetBundleService->DisableLazyLoadCancellation();
}

void GameplayService::ShowLoadingScreen(Shared<ChapterModel> chapter)
{
    if (IsUpdateNeeded())
        return;
    if (!chapter)
        return Log::Error("chapter is null.");
    _ahead->Ask(*_open->currentStoryModel, *chapter);
    if (!_loadingScreenFactory)
        return;
    _stories->Shown()->Loading.Stop();
    HideLoadingScreen();
    auto& screen = _loadingScreenFactory->Create(false);
    screen.SetProgressUpdateStrategy(std::make_unique<PercentageProgressStrategy>(screen.PercentText()));
    screen.SetStatusStrategy(std::make_unique<RandomStatusProgressStrategy>(screen.StatusText(), *_localization));
    screen.LetLeave([this] { _signalBus->Fire(LoadingCalledOffSignal()); });
    _loadingScreen = &screen;
    screen.MoveWithEach(_requests->AnsweredEvent);
    if (_settings->ContentDelivery == ContentDelivery::Bundles && !_open->currentChapter) // else it is still open
        BeginStoryBundles();
    Forget(_banners->ShowOn(_loadingScreen, _open->currentStoryModel, chapter->season));
}

void GameplayService::HideLoadingScreen()
{
    if (_loadingScreen)
        _loadingScreen->Close();
    _loadingScreen = nullptr;
}

Progress GameplayService::LoadingProgress(float from, float to)
{
    const auto show = [screen = _loadingScreen](float value) {
        if (screen)
            screen->UpdateProgress(std::min(value, MostBeforeTheEnd));
    };
    return ScaledProgress(show, from, to);
}

void GameplayService::CompleteFirstChapter()
{
    _open->IsFirstChapterCompleted = true;
    OnFirstChapterComplete(_open->currentStoryId());
}

} // namespace Code
