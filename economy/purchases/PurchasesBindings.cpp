#include "economy/purchases/PurchasesBindings.h"

#include "economy/purchases/IAPDataSettings.h"
#include "economy/purchases/PurchaseCover.h"
#include "economy/store/ProductPriceManager.h"
#include "economy/store/StoreItem.h"

namespace Code {

void BindPurchases(Container& application)
{
    application.BindValue(ReadProducts());
    application.Bind<PurchaseProgress>();
    Behaviour::Link<PurchaseCover>();
    application.Bind<ProductPriceManager>();
    Behaviour::Link<StoreItem>();
}

} // namespace Code
