#include "story/StoryLoadService.h"

#include "content/IMainAudioSource.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scenes.h"
#include "platform/SignalBus.h"
#include "save/ICatalogueMemory.h"
#include "save/ISlotsService.h"
#include "server/AnalyticsEvent.h"
#include "server/IAnalyticsService.h"
#include "server/IAppServerService.h"
#include "server/INetworkService.h"
#include "server/IRequestService.h"
#include "story/WardrobeStoryScreenFactory.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/LoadedStories.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/CharacterOutfitModel.h"
#include "story/model/StoriesModelsStorage.h"
#include "story/screen/StoryWidgetFactory.h"
#include "ui/popups/IPopupBuilderService.h"
#include "ui/popups/StoryInfoPopupWidgetFactory.h"

#include <QScopedValueRollback>

namespace Code {

void StoryLoadService::Construct(IGameplayService& gameplay, const OpenStory& open, ICatalogueMemory& catalogueMemory,
    IAnalyticsService& analytics, IMainAudioSource& mainAudioSource, ISlotsService& slotsService,
    IPopupBuilderService& popups, IScenes& scenes, WardrobeStoryScreenFactory& wardrobeScreens,
    const StoriesModelsStorage& stories, const ChaptersModelsStorage& chapters,
    StoryInfoPopupWidgetFactory& storyPopups, SignalBus& signalBus, const INetworkService& network,
    IRequestService& requests, const IAppServerService& server, const LoadedStories& loaded)
{
    _gameplayService = &gameplay;
    _open = &open;
    _catalogueMemory = &catalogueMemory;
    _analyticsService = &analytics;
    _mainAudioSource = &mainAudioSource;
    _slotsService = &slotsService;
    _popupBuilder = &popups;
    _scenes = &scenes;
    _wardrobeScreens = &wardrobeScreens;
    _stories = &stories;
    _chapters = &chapters;
    _storyPopups = &storyPopups;
    _signalBus = &signalBus;
    _network = &network;
    _requests = &requests;
    _server = &server;
    _loaded = &loaded;
}

Task<bool> StoryLoadService::LoadAndOpenStoryScreen(
    Shared<StoryModel> story, StorySlot slot, Shared<ChapterModel> chapter)
{
    if (!co_await Load(story, slot, chapter, false))
        co_return false;
    // The loading screen stays until the first picture stands.
    co_await _scenes->Load("Scenes/StoryScene");
    co_return true;
}

Task<bool> StoryLoadService::LoadAndOpenWardrobeStoryScreen(WardrobeStoryScreenFactoryArgs args, StorySlot slot)
{
    if (!co_await Load(args.StoryModel, slot, _chapters->GetCurrentChapter(slot), true))
        co_return false;
    // It hides the loading screen once it can be seen.
    _wardrobeScreens->Create(std::move(args));
    co_return true;
}

Task<bool> StoryLoadService::LoadAndOpenWardrobeStoryScreen(Shared<CharacterOutfitModel> outfit)
{
    const auto story = _stories->GetStoryModelById(outfit->StoryId);
    if (!story) {
        Log::Error(QString("StoryModel [%1] is null!").arg(outfit->StoryId));
        co_return false;
    }
    co_return co_await LoadAndOpenWardrobeStoryScreen({.StoryModel = story,
                                                          .IsMainCharacter = outfit->IsMain,
                                                          .CharacterId = outfit->CharacterId,
                                                          .EquipCostumeId = outfit->OutfitId,
                                                          .EquipHairStyleId = outfit->HairId,
                                                          .EquipMakeupId = outfit->MakeupId,
                                                          .EquipAccessoryId = outfit->AccessoryId},
        _slotsService->GetActiveSlot(story->id));
}

Task<bool> StoryLoadService::Load(
    Shared<StoryModel> story, StorySlot slot, Shared<ChapterModel> chapter, bool isWardrobe)
{
    if (_isOpening)
        co_return false;
    const QScopedValueRollback opening(_isOpening, true);
    if (!chapter) {
        Log::Error("ChapterModel is null!");
        co_await NewSimpleOkPopup(*_popupBuilder, "ComingSoon.Header", "ComingSoon.Description").CreateAndShow();
        co_return false;
    }
    const bool wasBegun = _chapters->FindPlace(slot).IsBegun;
    while (true) {
        bool isCalledOff = false;
        try {
            const auto loading = LoadBehindScreen(story, slot, chapter, isWardrobe, wasBegun);
            if (_loaded->MayGoOn(slot) && co_await IsServerSilent(loading) && _loaded->MayGoOn(slot))
                _gameplayService->GoOn();
            else
                co_await Within(loading, _end.get_token());
            _storyPopups->UseTemplate(FindOwnTemplate(*_open, "BaseInfoPopupWidget"));
            co_return true;
        } catch (const Cancelled&) {
            isCalledOff = true;
        } catch (const std::exception& error) {
            Log::Error(QString("Story %1 didn't open: %2").arg(story->id).arg(error.what()));
        }
        ThrowIfStopped(_end.get_token());
        _gameplayService->HideLoadingScreen();
        _mainAudioSource->Play();
        // Its slides may have told that there is nothing to read in it: then the story's page says so.
        const bool isNotOut = !isWardrobe && (chapter->IsEmpty() || _chapters->FindPlace(slot).IsAllRead);
        if (isCalledOff || isNotOut || !co_await AskForAnotherTry())
            co_return false;
    }
}

Task<bool> StoryLoadService::IsServerSilent(Task<> loading)
{
    constexpr Seconds patience = 5s;
    const auto now = [] { return FrameLoop::Current().RealTime(); };
    bool isAnswered = true;
    const auto answers = _requests->AnsweredEvent.Subscribe([&](const QString&) { isAnswered = true; });
    while (std::exchange(isAnswered, false)) {
        std::stop_source asking;
        const auto stop = qScopeGuard([&] { asking.request_stop(); });
        auto question = RequestData::Get(_server->GetBackendURL() + "account/get");
        question.IsOutOfTurn = true;
        question.IsResendAfterError = false;
        question.IsNeedPingServer = false;
        question.Source = asking.get_token();
        const auto answer = _requests->SendWebRequest(std::move(question));
        const auto hasFailed = [&] {
            return answer.IsDone() && (answer.IsFailed() || answer.Result().ResponseCode == 0);
        };
        const auto isDecided = [&, end = now() + patience] {
            return loading.IsDone() || !_network->IsOnlineMode() || (hasFailed() && !isAnswered) || now() >= end;
        };
        co_await WaitUntil(isDecided, _end.get_token());
        if (loading.IsDone())
            co_return false;
        isAnswered |= answer.IsDone() && !hasFailed();
    }
    co_return true;
}

Task<bool> StoryLoadService::AskForAnotherTry()
{
    const auto isWanted = std::make_shared<bool>(false);
    const auto popup =
        co_await _popupBuilder->NewAnimatedPopup("StoryLoading")
            .WithErrorTitle("Settings.Error.Exclamation")
            .AddContent("StoryLoading.Failed")
            .AddPrimaryButton("StartUp.TryAgain", [isWanted](auto& popup) { *isWanted = true, popup.Close(); })
            .WithCloseButtons()
            .CreateAndShow(_end.get_token());
    if (popup)
        co_await Within(popup->WaitForClose(), _end.get_token());
    co_return *isWanted;
}

Task<> StoryLoadService::LoadBehindScreen(
    Shared<StoryModel> story, StorySlot slot, Shared<ChapterModel> chapter, bool isWardrobe, bool wasBegun)
{
    std::stop_source leaving;
    const auto calledOff =
        _signalBus->Subscribe<LoadingCalledOffSignal>([&leaving](const auto&) { leaving.request_stop(); });
    const auto name = _analyticsService->GetStoryAnalyticsParam(story->id);
    isWardrobe ? AnalyticsEvent::OpenWardrobe(name, false) : AnalyticsEvent::StoryOpen(name, chapter->order);
    _mainAudioSource->Stop();
    _catalogueMemory->SetLastViewStoryId(story->id);
    const auto icons = _gameplayService->InitStory(story, slot);
    const auto saves = _slotsService->PrepareSlot(slot);
    _gameplayService->ShowLoadingScreen(chapter);
    co_await Within(saves, leaving.get_token());
    // Another device has finished it meanwhile, or begun anew: the next cup is the player's to give.
    if (!isWardrobe && wasBegun && !_chapters->FindPlace(slot).IsBegun)
        throw Cancelled();
    co_await Within(icons, leaving.get_token());
    using Price = ToLoad::Price;
    const auto price = isWardrobe ? Price::Whatever : wasBegun ? Price::Nothing : Price::Cup;
    if (!co_await _gameplayService->LoadStory({isWardrobe, price, chapter}))
        throw std::runtime_error("its chapter can't be played");
}

} // namespace Code
