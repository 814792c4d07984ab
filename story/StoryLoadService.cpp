#include "story/StoryLoadService.h"

#include "content/IMainAudioSource.h"
#include "platform/Log.h"
#include "platform/Scenes.h"
#include "save/ISlotsProgress.h"
#include "story/ServerSilence.h"
#include "story/StoryPreparation.h"
#include "story/WardrobeStoryScreenFactory.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/LoadedStories.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/CharacterOutfitModel.h"
#include "story/model/StoriesModelsStorage.h"
#include "story/screen/StoryWidgetFactory.h"
#include "ui/popups/IPopupBuilderService.h"
#include "ui/popups/StoryInfoPopupWidgetFactory.h"

#include <QScopedValueRollback>

#include <set>

namespace Code {

namespace {

// Once in a run. The story looks as usual then.
void NoteMissingInterface(const OpenStory& open)
{
    static std::set<int> noted;
    const int owner = open.GetStoryIdOfUsedUi();
    if (open.CustomStoryUI() && !HasOwnInterface(owner) && noted.insert(owner).second)
        Log::Error(QString("This game has no template of the interface of story %1").arg(owner));
}

} // namespace

void StoryLoadService::Construct(IGameplayService& gameplay, const OpenStory& open, const LoadedStories& loaded,
    StoryPreparation& preparation, const ServerSilence& silence, const StoriesModelsStorage& stories,
    const ChaptersModelsStorage& chapters, const ISlotsProgress& progress, IMainAudioSource& mainAudioSource,
    IPopupBuilderService& popups, StoryInfoPopupWidgetFactory& storyPopups, IScenes& scenes,
    WardrobeStoryScreenFactory& wardrobeScreens)
{
    _gameplayService = &gameplay;
    _open = &open;
    _loaded = &loaded;
    _preparation = &preparation;
    _silence = &silence;
    _stories = &stories;
    _chapters = &chapters;
    _progress = &progress;
    _mainAudioSource = &mainAudioSource;
    _popupBuilder = &popups;
    _storyPopups = &storyPopups;
    _scenes = &scenes;
    _wardrobeScreens = &wardrobeScreens;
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
    co_return co_await _wardrobeScreens->Open(std::move(args));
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
        _progress->GetActiveSlot(story->id));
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
            const auto loading = _preparation->Load(story, slot, chapter, isWardrobe, wasBegun);
            // When the server can't be reached meanwhile, the slot is read on with what was loaded before.
            if (_loaded->MayGoOn(slot) && co_await _silence->IsCertain(loading, _end.get_token()) &&
                _loaded->MayGoOn(slot))
                _gameplayService->GoOn();
            else
                co_await Within(loading, _end.get_token());
            NoteMissingInterface(*_open);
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

} // namespace Code
