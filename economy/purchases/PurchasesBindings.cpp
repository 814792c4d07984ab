/*
 * Registers the purchase classes in the container: the catalogue, one of two stores behind
 * IPurchasesService, what follows a purchase, the screens and the web shop. BindStores chooses by
 * the release store name, so the app settings must be bound before. An optional loading step then
 * waits for the service and has it check pending orders.
 */
#include "economy/purchases/PurchasesBindings.h"

#include "core/OptionalStep.h"
#include "economy/purchases/AwardPurchaseRule.h"
#include "economy/purchases/IAPDataSettings.h"
#include "economy/purchases/PaidOrders.h"
#include "economy/purchases/PurchaseCover.h"
#include "economy/purchases/PurchaseFollowUps.h"
#include "economy/purchases/PurchaseNotices.h"
#include "economy/purchases/PurchaseSounds.h"
#include "economy/purchases/PurchaseVerificationErrorWidget.h"
#include "economy/purchases/PurchaseVerificationService.h"
#include "economy/purchases/PurchasesService.h"
#include "economy/purchases/RuStorePurchasesService.h"
#include "economy/purchases/practice/PracticeMobileStore.h"
#include "economy/purchases/practice/PracticeRuStorePay.h"
#include "economy/purchases/yookassa/YookassaService.h"
#include "platform/Log.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

namespace {

void BindStores(Container& application)
{
    BindScreen<PracticeSheet>(application);
    // Under RuStore neither IMobileStore nor PaidOrders is bound here, so what needs them can't
    // rely on this function there.
    if (application.Get<AppSettingsConfig>().ReleaseStoreName == StoreName::RuStore) {
        application.Bind<PracticeRuStorePay>().As<IRuStorePay>();
        // One object answers to both interfaces, since it also remembers a player's unfinished
        // purchases. The other branch leaves paid orders to PaidOrders.
        application.Bind<RuStorePurchasesService>().As<IPurchasesService, IPlayerMemory>().Eager();
    } else {
        application.Bind<PracticeMobileStore>().As<IMobileStore>();
        application.Bind<PaidOrders>();
        application.Bind<PurchasesService>().As<IPurchasesService>().Eager();
    }
}

// A service that isn't ready in time leaves only a log entry, and the step still comes to its end.
Task<> CheckOrders(IPurchasesService& purchases)
{
    if (co_await purchases.CheckAndWaitPurchaseInitialization())
        co_await purchases.CheckPendingOrders();
    else
        Log::Error("The purchase service was not initialized!");
}

} // namespace

void BindPurchases(Container& application)
{
    application.BindValue(ReadProducts());
    BindStores(application);
    application.Bind<PurchaseVerificationService>();
    application.Bind<PurchaseProgress>();
    application.Bind<AwardPurchaseRule>().Eager(); // before those who ask what was bought
    application.Bind<PurchaseFollowUps>().Eager();
    application.Bind<PurchaseSounds>().Eager();
    application.Bind<PurchaseNotices>().Eager();
    BindScreen<PurchaseErrorWidget>(application);
    BindScreen<PurchaseVerificationErrorWidget>(application);
    application.Bind<WebShop>().Eager();
    Behaviour::Link<PurchaseCover>();
    application.BindValue(YookassaAccess::FromEnvironment());
    application.Bind<YookassaService>().As<IYookassaService>();
    BindOptionalStep<IPurchasesService>(application, LoadingPlace::Stories, "paid orders", CheckOrders);
}

} // namespace Code
