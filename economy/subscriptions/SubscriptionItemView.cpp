/*
 * Turns a plan id into what a card shows: length, old prices and the saving against the shortest
 * plan. SetPlanId picks the plan from the shared settings, and the getters read it, giving empty
 * or zero values before that. The price itself comes from StoreItem.
 */
#include "economy/subscriptions/SubscriptionItemView.h"

#include "economy/purchases/PurchaseProgress.h"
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
    // Points into the settings, so their items must stay in place while the card lives.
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
// What as many days of the shortest plan cost in this store.
double SubscriptionItemView::CostByShortest() const
{
    if (!_plan)
        return 0;
    // Needs at least one plan in the settings. If the shortest has 30 days and costs 300, a plan
    // of 180 days gives 300 * 6 = 1800.
    const auto& shortest = *std::ranges::min_element(_subscriptionsSettings->Items, {}, &SubscriptionData::Days);
    return AmountIn(PriceOf(shortest.InnerProductId)) * (_plan->Days / shortest.Days);
}
int SubscriptionItemView::Sale() const
{
    const double before = CostByShortest();
    // A price of 1350 against 1800 gives 25. Without a price, or without a gain, it is 0, never
    // negative.
    return Cost() > 0 && before > Cost() ? qRound(100 * (1 - Cost() / before)) : 0;
}
bool SubscriptionItemView::IsOldPriceTrue() const
{
    const double before = CostByShortest();
    // Against 1800 the old price may be off by less than 18.
    return before > 0 && std::abs(AmountIn(OldPrice()) - before) < 0.01 * before; // it may be rounded
}

QVariantList SubscriptionItemView::OldPrices() const
{
    QVariantList prices;
    if (_plan)
        for (const auto& [currency, price] : _plan->OldPrices)
            prices << QVariantMap{{"currency", currency}, {"price", price}};
    return prices;
}

bool SubscriptionItemView::IsBusy() const
{
    // Asks about all plans, not just this one, so one purchase makes every plan's card busy.
    return std::ranges::any_of(_subscriptionsSettings->Items,
        [this](const SubscriptionData& plan) { return _progress->IsBusy(plan.InnerProductId); });
}

// RuStore sells no subscriptions, the web shop does.
void SubscriptionItemView::InitPrice()
{
    _settings->ReleaseStoreName == StoreName::RuStore ? SetPriceForOnlineShopProduct() : StoreItem::InitPrice();
}

} // namespace Code
