/*
 * Declares the store's variant of a plan card, which differs from its base only in what buying
 * does and in the two services needed for that.
 */
#pragma once

#include "economy/subscriptions/SubscriptionItemView.h"
#include "platform/Ref.h"
#include "ui/popups/IInfoPopupWidget.h"

namespace Code {

class IPopupBuilderService;
class ISubscriptionsService;

// A plan in the store. While a subscription runs, a tap only says so.
class SubscriptionItemStoreView : public SubscriptionItemView
{
    Q_OBJECT
    QML_NAMED_ELEMENT(SubscriptionItemStoreViewBehaviour)
public:
    void Construct(const AppSettingsConfig& settings, IPurchasesService& purchasesService,
        ProductPriceManager& productPriceManager, PurchaseProgress& progress, SignalBus& signalBus,
        const SubscriptionsSettings& subscriptionsSettings, ISubscriptionsService& subscriptionsService,
        IPopupBuilderService& popupBuilder);

protected:
    // Replaces the purchase step alone; what StoreItem does around it still applies.
    void OnBuy() override;

private:
    Task<> CreateAvailableLaterWidget();

    ISubscriptionsService* _subscriptionsService = nullptr;
    IPopupBuilderService* _popupBuilder = nullptr;
    // Empty until a notice has been shown; CreateAvailableLaterWidget looks here before making
    // one.
    Ref<IInfoPopupWidget> _availableLaterWidget;
};

} // namespace Code
