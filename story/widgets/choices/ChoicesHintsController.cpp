/*
 * Ties the menu bar's ChoosesHints button to the state of the hints. Begin enables the button,
 * lights it if hints are shown, and sets the light again whenever the switch or the subscription
 * status changes. A click changes the switch or offers the subscription, and the light follows
 * through the switch's event, not from OnClick.
 */
#include "story/widgets/choices/ChoicesHintsController.h"

#include "economy/ISubscriptionsService.h"
#include "story/widgets/choices/ChoicesHintsService.h"

namespace Code {

void ChoicesHintsController::Construct(
    ChoicesHintsService& choicesHintsService, ISubscriptionsService* subscriptionsService)
{
    _choicesHintsService = &choicesHintsService;
    _subscriptionsService = subscriptionsService;
}

void ChoicesHintsController::Begin(IStoryMenuBar& bar)
{
    bar.ChangeButtonInteractable(MenuBarButton::ChoosesHints, true);
    // Holds the bar by reference, and the subscriptions keep copies of this lambda, so the bar
    // must outlive them.
    const auto refresh = [this, &bar] {
        bar.SetButtonHighlighted(MenuBarButton::ChoosesHints, _choicesHintsService->AreShown());
    };
    refresh();
    _subscriptions += _choicesHintsService->OnChangedValue.Subscribe([refresh](bool) { refresh(); });
    if (_subscriptionsService)
        _subscriptions += _subscriptionsService->SubscriptionStatus().Watch([refresh](bool) { refresh(); });
    _subscriptions += bar.ClickEvent.Subscribe([this](MenuBarButton button) {
        if (button == MenuBarButton::ChoosesHints)
            OnClick();
    });
}

void ChoicesHintsController::OnClick()
{
    auto& hints = *_choicesHintsService;
    // Without the right to hints the saved switch stays as it was.
    Forget(hints.IsFirstChapterOrSubscriptionActive()
               ? hints.SaveChoosesHintsFlagValue(!hints.GetChoosesHintsFlagValue())
               : hints.ShowNoSubscriptionPopup());
}

} // namespace Code
