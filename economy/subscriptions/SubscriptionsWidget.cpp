/*
 * Shows what a subscription brings and leads to the store's tab, closing on that click or as soon
 * as a subscription becomes active.
 */
#include "economy/subscriptions/SubscriptionsWidget.h"

#include "economy/ISubscriptionsService.h"
#include "economy/subscriptions/SubscriptionsSettings.h"
#include "platform/Files.h"
#include "platform/Images.h"
#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

void SubscriptionsWidget::Construct(IMainMenuScreensManager& mainMenuScreensManager,
    const SubscriptionsSettings& settings, ISubscriptionsService& subscriptionsService)
{
    _subscriptionsService = &subscriptionsService;
    _mainMenuScreensManager = &mainMenuScreensManager;
    _settings = &settings;
}

void SubscriptionsWidget::Start()
{
    // The screen doesn't wait for the picture: _art is an empty image until artChanged.
    Forget(ShowArt());
    _begins = _subscriptionsService->SubscriptionStatus().Watch([this](bool isActive) { // on another device, too
        if (isActive)
            Close();
    });
}

Task<> SubscriptionsWidget::ShowArt()
{
    // Tied to Life(), so that decoding needn't outlast the widget.
    _art = co_await DecodeImageAsync(ReadFile(":/Game/offer_subscription.webp"), Life());
    emit artChanged();
}

QStringList SubscriptionsWidget::Advantages() const
{
    // The whole list, whereas the store's tab takes the first four.
    return {_settings->AdvantagesStrings.begin(), _settings->AdvantagesStrings.end()};
}

void SubscriptionsWidget::OnClickTryItButton()
{
    _mainMenuScreensManager->OpenScreen(ScreenName::Store, StoreButtonType::Subscriptions);
    Close();
}

} // namespace Code
