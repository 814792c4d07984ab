#pragma once

#include "economy/store/StoreItem.h"

namespace Code {

struct SubscriptionData;
struct SubscriptionsSettings;

// A plan on a card: how long it runs, what it saves, and its price.
//
//     SubscriptionItemView { planId: 1; selected: true; onClicked: … }
class SubscriptionItemView : public StoreItem
{
    Q_OBJECT
    Q_PROPERTY(int planId READ PlanId WRITE SetPlanId NOTIFY planChanged)
    Q_PROPERTY(QString innerProductId READ InnerProductId NOTIFY planChanged)
    Q_PROPERTY(QString days READ Days NOTIFY planChanged)
    Q_PROPERTY(int sale READ Sale NOTIFY changed) // per cent
    // Whether the old price is what as many days of the shortest plan cost in this store.
    Q_PROPERTY(bool isOldPriceTrue READ IsOldPriceTrue NOTIFY changed)
    Q_PROPERTY(QVariantList oldPrices READ OldPrices NOTIFY planChanged)
    QML_NAMED_ELEMENT(SubscriptionItemViewBehaviour)
public:
    void Construct(const AppSettingsConfig& settings, IPurchasesService& purchasesService,
        ProductPriceManager& productPriceManager, PurchaseProgress& progress, SignalBus& signalBus,
        const SubscriptionsSettings& subscriptionsSettings);

signals:
    void planChanged();

protected:
    void InitPrice() override;
    bool IsBusy() const override; // nobody is to pay for two plans

private:
    int PlanId() const;
    void SetPlanId(int id);
    QString InnerProductId() const;
    QString Days() const;
    double CostByShortest() const;
    int Sale() const;
    bool IsOldPriceTrue() const;
    QVariantList OldPrices() const;

    const SubscriptionsSettings* _subscriptionsSettings = nullptr;
    const SubscriptionData* _plan = nullptr;
};

} // namespace Code
