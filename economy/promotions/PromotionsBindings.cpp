/*
 * Registers what the offers and the newcomer's pack need in the container: services, screens,
 * contents of the store tabs and hooks around a purchase. The settings must be bound before, as
 * the store's name decides whether any of it is registered.
 */
#include "economy/promotions/PromotionsBindings.h"

#include "core/AppSettingsConfig.h"
#include "core/OptionalStep.h"
#include "economy/promotions/OfferArt.h"
#include "economy/promotions/OfferItem.h"
#include "economy/promotions/PromotionDisplayService.h"
#include "economy/promotions/PromotionFactory.h"
#include "economy/promotions/PromotionService.h"
#include "economy/promotions/PromotionTriggerService.h"
#include "economy/promotions/PromotionViewBase.h"
#include "economy/promotions/StorePromotionViewController.h"
#include "economy/promotions/newbie/NewbiePackageService.h"
#include "economy/promotions/newbie/NewbieView.h"
#include "economy/purchases/PurchaseFollowUp.h"
#include "economy/purchases/SoldOnce.h"
#include "economy/store/StoreTabContent.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

void BindPromotions(Container& application)
{
    const auto store = application.Get<AppSettingsConfig>().ReleaseStoreName;
    if (store == StoreName::None || store == StoreName::Amazon) // nothing can be bought there
        return;

    Behaviour::Link<OfferArt>();
    Behaviour::Link<OfferItem>();

    application.Bind<NewbiePackageService>().As<IPlayerMemory>();
    BindPurchaseFollowUp<NewbiePackageService>(application, &NewbiePackageService::RefreshAfterPurchase);
    BindScreen<NewbieWidget>(application);

    application.Bind<PromotionFactory>();
    application.Bind<PromotionService>().As<IOffers, IPlayerMemory>();
    application.Bind<PromotionDisplayService>();
    application.Bind<PromotionTriggerService>().As<IPromotionTriggerService, IPlayerMemory>();
    // Runs LoadForMenu as a step of loading, so that the list may be there when the menu opens.
    // OnMainMenuLoaded waits for the reading that it started.
    BindOptionalStep<PromotionTriggerService>(
        application, LoadingPlace::Player, "offers", &PromotionTriggerService::LoadForMenu);
    // After a purchase the list is read anew; without an answer the bought offer is taken out.
    BindPurchaseFollowUp<PromotionService>(application, &PromotionService::RefreshAfterPurchase);
    // Bound to the display service and not to PromotionService, as its check also covers the
    // newcomer's pack and shows the popup.
    BindSoldOnce(application, &PromotionDisplayService::IsOverByNow);
    BindScreen<PromotionWidget>(application);
    Behaviour::Link<PromotionViewBase>();

    for (const auto tab : {StoreButtonType::Coffee, StoreButtonType::Donuts}) {
        BindStoreTabContent<NewbieView>(application, tab);
        BindStoreTabContent<StorePromotionViewController>(application, tab);
    }
}

} // namespace Code
