#include "economy/purchases/PurchaseNotices.h"

#include "platform/Log.h"
#include "platform/SignalBus.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

void PurchaseNotices::Construct(
    SignalBus& signalBus, PurchaseErrorWidget::Factory& errorWidgets, IPopupBuilderService& popups)
{
    _signalBus = &signalBus;
    _errorWidgets = &errorWidgets;
    _popups = &popups;
}

void PurchaseNotices::Initialize()
{
    _subscriptions += _signalBus->Subscribe<PurchaseFailedSignal>(
        [this](const PurchaseFailedSignal& purchase) { Tell(purchase.Error); });
    _subscriptions += _signalBus->Subscribe<StartPurchasingWithoutInitializationSignal>(
        [this](const StartPurchasingWithoutInitializationSignal& purchase) {
            Log::Info("Start purchasing without initialization. Reason: " + purchase.Reason);
            ShowErrorWidget();
        });
    _subscriptions += _signalBus->Subscribe<RustorePurchaseProcessingSignal>(
        [this](const RustorePurchaseProcessingSignal&) { TellThatPending(); });
}

void PurchaseNotices::Tell(PurchaseFailureError error)
{
    Log::Info(QString("Error: ") + boost::describe::enum_to_string(error, ""));
    switch (error) {
    case PurchaseFailureError::StorePurchasingUnavailable:
    case PurchaseFailureError::StoreProductUnavailable:
    case PurchaseFailureError::StorePaymentDeclined:
        return ShowErrorWidget();
    case PurchaseFailureError::StoreExistingPurchasePending:
        return TellThatPending();
    default:
        return;
    }
}

void PurchaseNotices::TellThatPending()
{
    Forget(NewSimpleOkPopup(*_popups, "Purchase.Pending.Header", "Purchase.Pending.Description", "GameUpdateWidget.Ok",
        "PurchaseNotices.Pending")
               .CreateAndShow());
}

void PurchaseNotices::ShowErrorWidget()
{
    if (!_errorWidget)
        _errorWidget = &_errorWidgets->Create();
}

} // namespace Code
