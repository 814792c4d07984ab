/*
 * Fills a store item with what the product list says of its product, and signals when another try
 * at buying is pointless. The base class's steps are kept: its Construct and Awake run before the
 * additions here, its InitPrice after them.
 */
#include "economy/promotions/OfferItem.h"

#include "economy/purchases/IAPDataSettings.h"
#include "economy/purchases/PurchaseSignals.h"
#include "platform/SignalBus.h"

namespace Code {

void OfferItem::Construct(const AppSettingsConfig& settings, IPurchasesService& purchasesService,
    ProductPriceManager& productPriceManager, PurchaseProgress& progress, SignalBus& signalBus,
    const IAPDataSettings& products)
{
    StoreItem::Construct(settings, purchasesService, productPriceManager, progress, signalBus);
    _products = &products;
}

void OfferItem::Awake()
{
    StoreItem::Awake();
    _subscriptions += _signalBus->Subscribe<PurchaseFailedSignal>([this](const PurchaseFailedSignal& purchase) {
        using enum PurchaseFailureError;
        // Other errors don't emit gaveUp, so the offer isn't given up for them.
        for (const auto error : {StorePurchasingUnavailable, StoreProductUnavailable, StorePaymentDeclined})
            if (purchase.Error == error)
                emit gaveUp();
    });
}

void OfferItem::InitPrice()
{
    // A product missing from the list keeps the amounts it has, and the base's InitPrice still
    // runs.
    if (const auto* product = _products->GetById(ProductId())) {
        _softCurrency = product->Coffee;
        _hardCurrency = product->Donuts;
        _trophyCurrency = product->Stars;
        QVariantList oldPrices;
        for (const auto& [currency, price] : product->OldPrices)
            oldPrices << QVariantMap{{"currency", currency}, {"price", price}};
        _oldPricesByCurrency = oldPrices;
    }
    StoreItem::InitPrice();
}

} // namespace Code
