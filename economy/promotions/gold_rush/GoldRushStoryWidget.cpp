/*
 * Shows the subscribers' rush inside a story and closes itself as soon as it no longer applies.
 * The countdown and the status both lead to LeaveWhenOver, unless the store is open above it.
 */
#include "economy/promotions/gold_rush/GoldRushStoryWidget.h"

#include "economy/ISubscriptionsService.h"
#include "economy/promotions/TimeLeft.h"
#include "economy/promotions/gold_rush/GoldRushService.h"
#include "economy/store/IStoreService.h"
#include "server/AnalyticsEvent.h"

namespace Code {

void GoldRushStoryWidget::Awake()
{
    _subscriptions += _goldRushService->RemainSecondsPremium().Watch([this](double seconds) {
        // 90061 seconds become "25:01:01".
        _time = seconds > 0 ? FormatHours(qint64(seconds * 1000)) : "";
        emit timeChanged();
        LeaveWhenOver();
    });
    _subscriptions += _goldRushService->OnStatusChanged.Subscribe([this] { LeaveWhenOver(); });
}

void GoldRushStoryWidget::LeaveWhenOver()
{
    const bool isOffered = _goldRushService->IsPremiumGoldRushRunning() && !_goldRushService->IsGoldRushAvailableNow();
    // Once the store is open, a purchase or the end of the rush mustn't close the widget, for the
    // story would go on beneath the store.
    if (!isOffered && !_isInStore)
        Close();
}

bool GoldRushStoryWidget::CanSubscribe() const
{
    // The store service may be null, and then there is nothing to subscribe with.
    return _storeService && _storeService->IsEnableStore() && _subscriptionsService->IsOnSale();
}

// It stays beneath the store, for the story waits until it has gone.
void GoldRushStoryWidget::OnClickBuyButton()
{
    auto* store = _storeService ? _storeService->TryGetStoreScreen(true) : nullptr;
    if (!store)
        return Close();
    _isInStore = true;
    store->SelectTab(StoreButtonType::Subscriptions);
    AnalyticsEvent::ShopOpen("GoldRushWidgetInStory");
    // From here on the store's closing takes the widget with it.
    _subscriptions += store->OnCloseEvent.Subscribe([this] { UIWidget::Close(); });
}

} // namespace Code
