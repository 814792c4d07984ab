/*
 * Decides whether hints on choices are shown, from a switch saved for each story and the player's
 * right to them. AreShown needs both, while the switch alone is what SaveChoosesHintsFlagValue
 * stores and announces. The subscriptions service and the cheats may be null, and then grant
 * nothing. The switch is looked up for the story that is open at the time of the call.
 */
#include "story/widgets/choices/ChoicesHintsService.h"

#include "economy/ISubscriptionsService.h"
#include "save/ISaverService.h"
#include "story/cheats/StoryCheatsService.h"
#include "story/gameplay/OpenStory.h"
#include "story/menu_bar/ShowOverStory.h"
#include "story/widgets/choices/StoryStore.h"

namespace Code {

void ChoicesHintsService::Construct(const OpenStory& open, ISubscriptionsService* subscriptionsService,
    ISaverService& saverService, IPopupBuilderService& popupBuilder, IStoryScreen& screen, StoryStore& store,
    StoryCheatsService* cheats)
{
    _open = &open;
    _subscriptionsService = subscriptionsService;
    _saverService = &saverService;
    _popupBuilder = &popupBuilder;
    _screen = &screen;
    _store = &store;
    _cheats = cheats;
}

bool ChoicesHintsService::GetChoosesHintsFlagValue() const
{
    return _saverService->GetStoryFlagsData(_open->currentStoryId()).ChoosesHintsEnabled;
}

Task<> ChoicesHintsService::SaveChoosesHintsFlagValue(bool value)
{
    const int storyId = _open->currentStoryId();
    auto flags = _saverService->GetStoryFlagsData(storyId);
    // std::exchange writes the new value and returns the old one, so setting true over true saves
    // nothing and raises no event.
    if (std::exchange(flags.ChoosesHintsEnabled, value) == value)
        co_return;
    // The save is called before the event because listeners ignore its argument and read the
    // switch back from the saver. Waiting comes last, so they needn't wait for the save to finish.
    const auto saved = _saverService->SaveStoryFlagsData(storyId, flags);
    OnChangedValue(value);
    co_await saved;
}

bool ChoicesHintsService::IsFirstChapterOrSubscriptionActive() const
{
    if (_cheats && _cheats->IsHintsAwalable)
        return true;
    const auto& chapter = _open->currentChapter;
    // With no chapter open, the subscription alone decides.
    return (chapter && chapter->order == 1) || (_subscriptionsService && _subscriptionsService->IsSubscriptionActive());
}

Task<> ChoicesHintsService::ShowNoSubscriptionPopup()
{
    auto popup = _popupBuilder->NewStoryPopup("ShowNoSubscriptionPopup")
                     .WithTitle("ChoiceHintsPopup.Title")
                     .AddContent("ChoiceHintsPopup.Description")
                     .WithTopCloseButton();
    _store->OfferSubscription(popup);
    return ShowOverStory(*_screen, popup, {});
}

} // namespace Code
