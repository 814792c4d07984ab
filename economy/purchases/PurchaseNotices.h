#pragma once

#include "economy/purchases/PurchaseErrorWidget.h"
#include "economy/purchases/PurchaseSignals.h"

namespace Code {

class IPopupBuilderService;

// Tells the player once what came of a purchase that didn't come about, whatever screen sold it.
class PurchaseNotices : public IInitializable
{
public:
    void Construct(SignalBus& signalBus, PurchaseErrorWidget::Factory& errorWidgets, IPopupBuilderService& popups);
    void Initialize() override;

private:
    void Tell(const PurchaseFailedSignal& purchase);
    void ShowErrorWidget();
    void TellThatPending(bool isAnothers);

    SignalBus* _signalBus = nullptr;
    PurchaseErrorWidget::Factory* _errorWidgets = nullptr;
    IPopupBuilderService* _popups = nullptr;
    Ref<PurchaseErrorWidget> _errorWidget;
    Subscriptions _subscriptions;
};

} // namespace Code
