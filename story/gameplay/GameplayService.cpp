#include "story/gameplay/GameplayService.h"

#include "content/IAssetBundleService.h"
#include "core/AppSignals.h"
#include "platform/Log.h"
#include "save/ISlotsService.h"
#include "server/IGameUpdateService.h"
#include "story/gameplay/ChapterAhead.h"
#include "story/gameplay/ChapterLoading.h"
#include "story/gameplay/ChapterRegistration.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/LoadedStories.h"
#include "story/gameplay/LostParts.h"
#include "story/gameplay/ReadersChapter.h"
#include "story/gameplay/StoryHero.h"
#include "story/gameplay/StoryLoadingScreen.h"
#include "story/gameplay/StoryTranslation.h"
#include "story/model/ISlidesServices.h"
#include "ui/parts/IconsService.h"

namespace Code {

void GameplayService::Construct(OpenStory& open, LoadedStories& stories, ReadersChapter& readersChapter,
    const ChapterAhead& ahead, StoryLoadingScreen& loadingScreen, ChapterLoading& loading,
    ChapterRegistration& registration, StoryTranslation& translation, StoryHero& hero, ISlotsService& slotsService,
    ISlidesModelService& slidesModelService, IAssetBundleService& assetBundleService, SignalBus& signalBus,
    IGameUpdateService* gameUpdateService, IconsService* iconsService)
{
    _open = &open;
    _stories = &stories;
    _readersChapter = &readersChapter;
    _ahead = &ahead;
    _loadingScreen = &loadingScreen;
    _loading = &loading;
    _registration = &registration;
    _translation = &translation;
    _hero = &hero;
    _slotsService = &slotsService;
    _slidesModelService = &slidesModelService;
    _assetBundleService = &assetBundleService;
    _signalBus = &signalBus;
    _gameUpdateService = gameUpdateService;
    _iconsService = iconsService;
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
    auto warning = _loadingScreen->WarnWhenOffline();
    // With the points it is certain in which chapter the slot is.
    const auto relations = _registration->LoadRelations(_loadingScreen->Part(0.1F, 0.3F), token);
    co_await _readersChapter->LoadChapters(token);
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
    _registration->Prepare(!what.IsWardrobe);
    if (!co_await LoadChapter(what.IsWardrobe, isOffered, token))
        co_return false;
    warning.End();
    if (!_hero->Find()) {
        Log::Error(QString("Couldn't find a main character on slides for chapter %1!").arg(_open->currentChapterId));
        co_return false;
    }
    const auto isNamed = [&, now = _open->currentChapter] {
        return what.Costs == ToLoad::Price::Cup &&
               (what.Chapter->ContentId() == now->ContentId() || what.Chapter->order == now->order);
    };
    if (isOffered && !isNamed() && !_slotsService->HasRegisteredChapter(_open->Slot(), _open->currentChapter->id))
        co_await CallOffWithNews(token);
    if (!what.IsWardrobe) {
        Forget(_readersChapter->LearnFollowing());
        if (!co_await Within(_registration->RegisterChapter(), token))
            co_return false;
    }
    _hero->TakeName(co_await Within(save, token));
    if (!what.IsWardrobe)
        co_await _loadingScreen->ClearBanners();
    _loadingScreen->Fill();
    _assetBundleService->PrepareLazyBundles();
    story->IsWhole = !_assetBundleService->LazyLogic();
    if (!what.IsWardrobe)
        _stories->NoteRead();
    BringRestOfChapter();
    co_return true;
}

Task<> GameplayService::CallOffWithNews(std::stop_token token)
{
    co_await _readersChapter->LoadNews(token);
    throw Cancelled();
}

// Only its slides tell whether the reader's is there, or any at all.
Task<bool> GameplayService::LoadChapter(bool isWardrobe, bool isOffered, std::stop_token token)
{
    const auto slot = _open->Slot();
    while (true) {
        const auto chapter = _open->currentChapter;
        co_await _translation->TakeTitles(token);
        if (!co_await _loading->LoadContent(_stories->Shown(), _readersChapter->ContentOfChapter(token), isWardrobe))
            co_return false;
        _readersChapter->FindFollowing(*chapter);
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
    const auto content = _readersChapter->ContentOfChapter(story->Loading.Token());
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
    const auto story = _stories->Shown();
    story->Loading.Stop();
    _loadingScreen->Show(_open->currentStoryModel, chapter->season);
    if (!_open->currentChapter) // else they are still open
        _loading->BeginStoryBundles(*story);
}

void GameplayService::CompleteFirstChapter()
{
    _open->IsFirstChapterCompleted = true;
    OnFirstChapterComplete(_open->currentStoryId());
}

} // namespace Code
