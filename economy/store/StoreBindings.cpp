#include "economy/store/StoreBindings.h"

#include "core/OptionalStep.h"
#include "economy/store/PaymentDataWidget.h"
#include "economy/store/ProductPriceManager.h"
#include "economy/store/RestoreTransactionsWidget.h"
#include "economy/store/StoreItem.h"
#include "economy/store/StoreService.h"
#include "economy/store/UnavailableIOSShopWidget.h"

namespace Code {

void BindStore(Container& application)
{
    application.Bind<ProductPriceManager>();
    BindOptionalStep<ProductPriceManager>(
        application, LoadingPlace::Menu, "prices", &ProductPriceManager::PullDownPricesOnProducts);
    Behaviour::Link<StoreItem>();
    BindScreenPrefab<StoreScreen>(application);
    BindResourceScreenFactory<StoreScreen::Factory>(application);
    BindResourceScreenFactory<StoreScreen::OverlayFactory>(application);
    application.Bind<StoreService>().As<IStoreService>();
    BindScreen<PaymentDataWidget>(application);
    BindScreen<RestoreTransactionsWidget>(application);
    BindScreen<UnavailableIOSShopWidget>(application);
}

} // namespace Code
