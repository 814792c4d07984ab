#include "economy/store/StoreBindings.h"

#include "core/OptionalStep.h"
#include "economy/store/ProductPriceManager.h"
#include "economy/store/StoreItem.h"
#include "economy/store/StoreService.h"

namespace Code {

void BindStore(Container& application)
{
    application.Bind<ProductPriceManager>();
    BindOptionalStep<ProductPriceManager>(
        application, LoadingPlace::Menu, "prices", &ProductPriceManager::PullDownMissingPrices);
    Behaviour::Link<StoreItem>();
    BindScreenPrefab<StoreScreen>(application);
    BindResourceScreenFactory<StoreScreen::Factory>(application);
    BindResourceScreenFactory<StoreScreen::OverlayFactory>(application);
    application.Bind<StoreService>().As<IStoreService>();
}

} // namespace Code
