#include "economy/subscriptions/SubscriptionItemView.h"

#include "economy/subscriptions/SubscriptionsSettings.h"

namespace Code {

void SubscriptionItemView::Construct(const AppSettingsConfig& settings, IPurchasesService& purchasesService,
    ProductPriceManager& productPriceManager, PurchaseProgress& progress, SignalBus& signalBus,
    const SubscriptionsSettings& subscriptionsSettings)
{
    StoreItem::Construct(settings, purchasesService, productPriceManager, progress, signalBus);
    _subscriptionsSettings = &subscriptionsSettings;
}

void SubscriptionItemView::SetPlanId(int id)
{
    _plan = &_subscriptionsSettings->GetById(id);
    emit planChanged();
}

int SubscriptionItemView::PlanId() const
{
    return _plan ? _plan->Id : 0;
}
QString SubscriptionItemView::InnerProductId() const
{
    return _plan ? _plan->InnerProductId : QString();
}
QString SubscriptionItemView::Days() const
{
    return _plan ? QString::number(_plan->Days) + _plan->Prefix : QString();
}
// Beside as many of the shortest plan, at what each costs in this store.
int SubscriptionItemView::Sale() const
{
    if (!_plan || Cost() <= 0)
        return 0;
    const auto& shortest = *std::ranges::min_element(_subscriptionsSettings->Items, {}, &SubscriptionData::Days);
    const double asMany = AmountIn(PriceOf(shortest.InnerProductId)) * (_plan->Days / shortest.Days);
    return asMany > Cost() ? qRound(100 * (1 - Cost() / asMany)) : 0;
}

QVariantList SubscriptionItemView::OldPrices() const
{
    QVariantList prices;
    if (_plan)
        for (const auto& [currency, price] : _plan->OldPrices)
            prices << QVariantMap{{"currency", currency}, {"price", price}};
    return prices;
}

// RuStore sells no subscriptions, the web shop does.
void SubscriptionItemView::InitPrice()
{
    _settings->ReleaseStoreName == StoreName::RuStore ? SetPriceForOnlineShopProduct() : StoreItem::InitPrice();
}

} // namespace Code
