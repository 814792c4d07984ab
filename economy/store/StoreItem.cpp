#include "economy/store/StoreItem.h"

#include "core/AppSettingsConfig.h"
#include "core/AppSignals.h"
#include "economy/purchases/IPurchasesService.h"
#include "economy/purchases/PurchaseProgress.h"
#include "economy/purchases/PurchaseSignals.h"
#include "economy/store/ProductPriceManager.h"
#include "platform/Log.h"
#include "platform/SignalBus.h"

#include <QRegularExpression>

namespace Code {

namespace {

CurrencyTypeEnum CurrencyOf(const QString& isoCode)
{
    return isoCode == "RUB"   ? CurrencyTypeEnum::Rub
           : isoCode == "KZT" ? CurrencyTypeEnum::Tenge
           : isoCode == "EUR" ? CurrencyTypeEnum::Euro
                              : CurrencyTypeEnum::Dollar;
}

} // namespace

void StoreItem::Construct(const AppSettingsConfig& settings, IPurchasesService& purchasesService,
    ProductPriceManager& productPriceManager, PurchaseProgress& progress, SignalBus& signalBus)
{
    _settings = &settings;
    _purchasesService = &purchasesService;
    _productPriceManager = &productPriceManager;
    _progress = &progress;
    _signalBus = &signalBus;
}

void StoreItem::Awake()
{
    _subscriptions += _progress->Changed.Subscribe([this] { emit changed(); });
    InitPrice();
}

void StoreItem::InitPrice()
{
    if (_settings->ReleaseStoreName == StoreName::None) // no store of its own, but the web shop has it
        return SetPriceForOnlineShopProduct();
    _initialization = _purchasesService->InitializeEvent.Subscribe([this] { SetPrice(); });
    if (_purchasesService->PurchaseInitializationStatus().IsInitialize)
        SetPrice();
}

void StoreItem::SetPrice()
{
    const auto price = _purchasesService->GetProductPriceData(_productId);
    if (!price)
        return Log::Error("Price data is null for " + _productId + "!");
    ShowPrices(price->LocalizedPriceString, OldPriceIn(price->IsoCurrencyCode));
}

QString StoreItem::OldPriceIn(const QString& isoCurrencyCode) const
{
    for (const auto currency : {CurrencyOf(isoCurrencyCode), CurrencyTypeEnum::Dollar})
        for (const auto& entry : _oldPricesByCurrency)
            if (const auto old = entry.toMap();
                old["currency"].toString() == boost::describe::enum_to_string(currency, ""))
                return old["price"].toString();
    return {};
}

QString StoreItem::PriceOf(const QString& productId) const
{
    if (_isInWebShop) {
        const auto* price = _productPriceManager->GetPriceDataByInnerId(productId);
        return price ? price->price : QString();
    }
    if (!_purchasesService->PurchaseInitializationStatus().IsInitialize)
        return {};
    const auto price = _purchasesService->GetProductPriceData(productId);
    return price ? price->LocalizedPriceString : QString();
}

void StoreItem::SetPriceForOnlineShopProduct()
{
    _isInWebShop = true;
    _pricesRead = _productPriceManager->PricesRead.Subscribe([this] { ShowOnlineShopPrice(); });
    ShowOnlineShopPrice();
}

void StoreItem::ShowOnlineShopPrice()
{
    if (const auto* price = _productPriceManager->GetPriceDataByInnerId(_productId))
        return ShowPrices(price->price, price->oldPrice);
    Log::Error("Failed to retrieve price data for: " + _productId);
}

void StoreItem::ShowPrices(const QString& price, const QString& oldPrice)
{
    _localizedPrice = price;
    _oldPrice = oldPrice;
    emit changed();
}

// Behind the last sign there may be cents; three figures there are thousands.
double StoreItem::AmountIn(const QString& price)
{
    static const QRegularExpression signs("\\D+");
    auto figures = price.split(signs, Qt::SkipEmptyParts);
    const auto cents = figures.size() > 1 && figures.last().size() < 3 ? figures.takeLast() : QString();
    return (figures.join("") + '.' + cents).toDouble();
}

bool StoreItem::IsBusy() const
{
    return _progress->IsBusy(_productId);
}

bool StoreItem::IsWaiting() const
{
    return _localizedPrice.isEmpty() || IsBusy();
}

void StoreItem::Click()
{
    if (_settings->ReleaseStoreName == StoreName::None)
        return Log::Error("Selected store type does not support purchasing: StoreName: None");
    if (!IsBusy())
        OnBuy();
}

void StoreItem::OnBuy()
{
    const auto& status = _purchasesService->PurchaseInitializationStatus();
    Log::Info(QString("OnBuy(IsInitialize: %1). ProductId: ").arg(status.IsInitialize ? "true" : "false") + _productId);
    if (status.IsInitialize)
        _purchasesService->BuyProduct(_productId);
    else
        _signalBus->Fire(StartPurchasingWithoutInitializationSignal{status.Reason});
}

void StoreItem::OpenWebStore()
{
    _signalBus->Fire(RedirectToWebStoreSignal());
}

} // namespace Code
