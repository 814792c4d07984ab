/*
 * Registers everything that subscriptions need in the application's container, in one call. The
 * settings go in as a finished value, then the service, whose own methods are hooked into the
 * menu's loading and the purchase flow. After that come the screens, the store's tab and the
 * behaviours that show a subscription, cancel it or hand out its rewards.
 */
#include "economy/subscriptions/SubscriptionsBindings.h"

#include "core/OptionalStep.h"
#include "economy/purchases/PurchaseFollowUp.h"
#include "economy/purchases/SoldOnce.h"
#include "economy/store/StoreTabContent.h"
#include "economy/subscriptions/SubscribeTimeView.h"
#include "economy/subscriptions/SubscriptionItemStoreView.h"
#include "economy/subscriptions/SubscriptionPages.h"
#include "economy/subscriptions/SubscriptionRewardWidgets.h"
#include "economy/subscriptions/SubscriptionsService.h"
#include "economy/subscriptions/SubscriptionsSettings.h"
#include "economy/subscriptions/SubscriptionsStoreViews.h"
#include "economy/subscriptions/SubscriptionsWidget.h"
#include "economy/subscriptions/UnsubscribeManager.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

void BindSubscriptions(Container& application)
{
    // Read() runs during this call, so a settings file that yields no value throws here and not in
    // a later screen.
    application.BindValue(SubscriptionsSettings::Read());
    application.Bind<SubscriptionsService>().As<ISubscriptionsService, IPlayerMemory>();
    // This hook and the next two name the concrete class, since the methods they pass aren't part
    // of ISubscriptionsService.
    BindOptionalStep<SubscriptionsService>(
        application, LoadingPlace::Stories, "the subscription", &SubscriptionsService::LoadForMenu);
    BindPurchaseFollowUp<SubscriptionsService>(application, &SubscriptionsService::RefreshAfterPurchase);
    BindSoldOnce(application, &SubscriptionsService::IsBoughtMeanwhile);

    BindScreen<SubscriptionsWidget>(application);
    // AppSettingsConfig must be in the container already. With StoreName::None nothing is bound as
    // ISubscriptionsOffer.
    if (application.Get<AppSettingsConfig>().ReleaseStoreName != StoreName::None)
        application.Bind<SubscriptionsOffer>().As<ISubscriptionsOffer>();
    BindStoreTabContent<SubscriptionsStoreViews>(application, StoreButtonType::Subscriptions);
    Behaviour::Link<SubscriptionItemView>();
    Behaviour::Link<SubscriptionItemStoreView>();
    Behaviour::Link<SubscribeTimeView>();

    application.Bind<SubscriptionPages>();
    BindScreen<UnsubscribeConfWidget>(application);
    BindScreen<SubscribeConfWidget>(application);
    BindScreen<UnsubscribeCompliteWidget>(application);
    Behaviour::Link<UnsubscribeManager>();

    BindScreen<GetRewardForSubscriptionWidget>(application);
    BindScreen<GetInstantlyRewardForSubscriptionWidget>(application);
    BindScreen<AvailableLaterWidget>(application);
}

} // namespace Code
