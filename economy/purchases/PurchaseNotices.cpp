/*
 * Turns purchase signals into what the player sees. A failure goes through Tell(), which picks the
 * error widget, the popup about a pending order, or nothing but a log entry. A purchase started
 * too early leads straight to the error widget, and one that RuStore still works on leads to the
 * popup.
 */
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
    _subscriptions +=
        _signalBus->Subscribe<PurchaseFailedSignal>([this](const PurchaseFailedSignal& purchase) { Tell(purchase); });
    _subscriptions += _signalBus->Subscribe<StartPurchasingWithoutInitializationSignal>(
        [this](const StartPurchasingWithoutInitializationSignal& purchase) {
            Log::Info("Start purchasing without initialization. Reason: " + purchase.Reason);
            ShowErrorWidget();
        });
    _subscriptions += _signalBus->Subscribe<RustorePurchaseProcessingSignal>(
        [this](const RustorePurchaseProcessingSignal&) { TellThatPending(false); });
}

void PurchaseNotices::Tell(const PurchaseFailedSignal& purchase)
{
    // A value that the enum has no name for is logged as empty text.
    Log::Info(QString("Error: ") + boost::describe::enum_to_string(purchase.Error, ""));
    switch (purchase.Error) {
    case PurchaseFailureError::StorePurchasingUnavailable:
    case PurchaseFailureError::StoreProductUnavailable:
    case PurchaseFailureError::StorePaymentDeclined: return ShowErrorWidget();
    case PurchaseFailureError::StoreExistingPurchasePending: return TellThatPending(purchase.IsAnothersInTheWay);
    // Whatever isn't listed above, such as StoreUserCancelled, is logged but not shown.
    default: return;
    }
}

void PurchaseNotices::TellThatPending(bool isAnothers)
{
    // The prefix picks both texts: for another player's order they are "Purchase.Anothers.Header"
    // and "Purchase.Anothers.Description".
    const QString texts = isAnothers ? "Purchase.Anothers." : "Purchase.Pending.";
    Forget(NewSimpleOkPopup(
        *_popups, texts + "Header", texts + "Description", "GameUpdateWidget.Ok", "PurchaseNotices.Pending")
            .CreateAndShow());
}

void PurchaseNotices::ShowErrorWidget()
{
    // While one error widget is there, further failures don't put another on top of it.
    if (!_errorWidget)
        _errorWidget = &_errorWidgets->Create();
}

} // namespace Code
