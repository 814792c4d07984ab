#pragma once

#include "platform/Behaviour.h"
#include "platform/Event.h"

#include <QVariant>
#include <QtQml/qqmlregistration.h>

#include <boost/describe.hpp>

namespace Code {

struct AppSettingsConfig;
struct StartPurchasingWithoutInitializationSignal;
class IPurchasesService;
class ProductPriceManager;
class PurchaseProgress;
class SignalBus;

BOOST_DEFINE_FIXED_ENUM_CLASS(CurrencyTypeEnum, int, Rub, Dollar, Tenge, Euro)

// One product that costs real money, wherever it stands: what it brings, its price, and a tap that buys it. How it
// looks is up to its template:
//
//     StoreItem {
//         id: item
//         productId: "pack_1"; hardCurrency: 120; oldPricesByCurrency: [{ currency: "Rub", price: "499 ₽" }]
//         GameButton { text: item.price; busy: item.isWaiting; onClicked: item.Click() }
//     }
class StoreItem : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QString productId MEMBER _productId NOTIFY changed)
    Q_PROPERTY(QString description MEMBER _description NOTIFY changed)
    Q_PROPERTY(int softCurrency MEMBER _softCurrency NOTIFY changed)     // coffee
    Q_PROPERTY(int hardCurrency MEMBER _hardCurrency NOTIFY changed)     // donuts
    Q_PROPERTY(int trophyCurrency MEMBER _trophyCurrency NOTIFY changed) // stars
    Q_PROPERTY(QVariantList oldPricesByCurrency MEMBER _oldPricesByCurrency NOTIFY changed)
    Q_PROPERTY(QString price READ LocalizedPrice NOTIFY changed) // empty until it is known
    Q_PROPERTY(double cost READ Cost NOTIFY changed)             // the price as a number; 0 until it is known
    Q_PROPERTY(QString oldPrice MEMBER _oldPrice NOTIFY changed)
    // Being bought, or without a price yet.
    Q_PROPERTY(bool isWaiting READ IsWaiting NOTIFY changed)
    QML_ELEMENT
public:
    void Construct(const AppSettingsConfig& settings, IPurchasesService& purchasesService,
        ProductPriceManager& productPriceManager, PurchaseProgress& progress, SignalBus& signalBus);

    const QString& ProductId() const { return _productId; }
    const QString& Description() const { return _description; }
    int SoftCurrency() const { return _softCurrency; }
    int HardCurrency() const { return _hardCurrency; }
    const QString& LocalizedPrice() const { return _localizedPrice; }
    const QString& OldPrice() const { return _oldPrice; }
    double Cost() const { return AmountIn(_localizedPrice); }
    // "1 490,90 ₽", "$2.99".
    static double AmountIn(const QString& price);
    bool IsWaiting() const;

    Q_INVOKABLE void Click();

signals:
    void changed();

protected:
    void Awake() override;

    // Shows the price, now or as soon as the store is there.
    virtual void InitPrice();
    virtual void OnBuy();
    // Whether it, or something that would take its place, is being bought.
    virtual bool IsBusy() const;

    // The price of another product that is sold in the same place; empty until it is known.
    QString PriceOf(const QString& productId) const;
    void SetPrice();
    // Follows the price list from then on.
    void SetPriceForOnlineShopProduct();
    void OpenWebStore();

    const AppSettingsConfig* _settings = nullptr;
    IPurchasesService* _purchasesService = nullptr;
    PurchaseProgress* _progress = nullptr;
    SignalBus* _signalBus = nullptr;
    Subscriptions _subscriptions;
    int _softCurrency = 0, _hardCurrency = 0, _trophyCurrency = 0;
    QVariantList _oldPricesByCurrency;

private:
    QString OldPriceIn(const QString& isoCurrencyCode) const;
    void ShowPrices(const QString& price, const QString& oldPrice);
    void ShowOnlineShopPrice();

    ProductPriceManager* _productPriceManager = nullptr;

    QString _productId, _description;
    QString _localizedPrice, _oldPrice;
    bool _isInWebShop = false;
    Subscription _initialization, _pricesRead;
};

} // namespace Code
