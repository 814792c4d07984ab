#include "economy/store/StoreBindings.h"

#include "core/OptionalStep.h"
#include "economy/store/ProductPriceManager.h"
#include "economy/store/StoreItem.h"

namespace Code {

void BindStore(Container& application)
{
    application.Bind<ProductPriceManager>();
    BindOptionalStep<ProductPriceManager>(
        application, LoadingPlace::Menu, "prices", &ProductPriceManager::PullDownMissingPrices);
    Behaviour::Link<StoreItem>();
}

} // namespace Code
