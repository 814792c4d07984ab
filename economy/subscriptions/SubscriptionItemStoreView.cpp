/*
 * Decides what a tap on a plan does in the store: a notice, the web shop or an ordinary purchase.
 * Prices and the busy state stay with SubscriptionItemView.
 */
#include "economy/subscriptions/SubscriptionItemStoreView.h"

#include "core/AppSettingsConfig.h"
#include "economy/ISubscriptionsService.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

void SubscriptionItemStoreView::Construct(const AppSettingsConfig& settings, IPurchasesService& purchasesService,
    ProductPriceManager& productPriceManager, PurchaseProgress& progress, SignalBus& signalBus,
    const SubscriptionsSettings& subscriptionsSettings, ISubscriptionsService& subscriptionsService,
    IPopupBuilderService& popupBuilder)
{
    SubscriptionItemView::Construct(
        settings, purchasesService, productPriceManager, progress, signalBus, subscriptionsSettings);
    _subscriptionsService = &subscriptionsService;
    _popupBuilder = &popupBuilder;
}

void SubscriptionItemStoreView::OnBuy()
{
    // The running subscription is checked first, so that on RuStore, too, the notice comes up
    // instead of the web shop.
    if (_subscriptionsService->IsSubscriptionActive())
        Forget(CreateAvailableLaterWidget());
    else if (_settings->ReleaseStoreName == StoreName::RuStore)
        OpenWebStore();
    else
        StoreItem::OnBuy();
}

Task<> SubscriptionItemStoreView::CreateAvailableLaterWidget()
{
    // While the notice is still referred to, another tap adds no second one.
    if (_availableLaterWidget)
        co_return;
    // Tied to Life(), the lifetime of this card; the popup is kept to let the check above find it.
    _availableLaterWidget = co_await _popupBuilder->NewAnimatedPopup("CreateAvailableLaterWidget")
                                .WithErrorTitle("Resrart.Attention")
                                .AddContent("AvailableLaterWidget.Header")
                                .AddSmallContent("AvailableLaterWidget.Description")
                                .WithTopCloseButton()
                                .CreateAndShow(Life());
}

} // namespace Code
