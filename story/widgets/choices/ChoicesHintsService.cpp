#include "story/widgets/choices/ChoicesHintsService.h"

#include "economy/ISubscriptionsService.h"
#include "save/ISaverService.h"
#include "story/gameplay/IGameplayService.h"
#include "ui/popups/IPopupBuilderService.h"
#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

void ChoicesHintsService::Construct(IGameplayService& gameplayService, ISubscriptionsService* subscriptionsService,
    ISaverService& saverService, IPopupBuilderService& popupBuilder, IMainMenuScreensManager* screens)
{
    _gameplayService = &gameplayService;
    _subscriptionsService = subscriptionsService;
    _saverService = &saverService;
    _popupBuilder = &popupBuilder;
    _screens = screens;
}

bool ChoicesHintsService::GetChoosesHintsFlagValue() const
{
    return _saverService->GetStoryFlagsData(_gameplayService->currentStoryId()).ChoosesHintsEnabled;
}

Task<> ChoicesHintsService::SaveChoosesHintsFlagValue(bool value)
{
    const int storyId = _gameplayService->currentStoryId();
    auto flags = _saverService->GetStoryFlagsData(storyId);
    if (std::exchange(flags.ChoosesHintsEnabled, value) == value)
        co_return;
    const auto saved = _saverService->SaveStoryFlagsData(storyId, flags);
    OnChangedValue(value);
    co_await saved;
}

bool ChoicesHintsService::IsFirstChapterOrSubscriptionActive() const
{
    const auto& chapter = _gameplayService->currentChapter();
    return (chapter && chapter->order == 1) || (_subscriptionsService && _subscriptionsService->IsSubscriptionActive());
}

Task<> ChoicesHintsService::ShowNoSubscriptionPopup()
{
    co_await _popupBuilder->NewStoryPopup("ShowNoSubscriptionPopup")
        .WithTitle("ChoiceHintsPopup.Title")
        .AddContent("ChoiceHintsPopup.Description")
        .AddPrimaryButton("Rewind.BuySubscription",
            [screens = _screens](IInfoPopupWidget& popup) {
                if (screens)
                    screens->OpenStoreScreen(StoreButtonType::Subscriptions, "Game");
                popup.Close();
            })
        .WithTopCloseButton()
        .CreateAndShow();
}

} // namespace Code
