#include "economy/promotions/StorePromotionViewController.h"

#include "economy/promotions/PromotionService.h"
#include "economy/purchases/IPurchasesService.h"
#include "ui/screens/PlayerReturns.h"

namespace Code {

void StorePromotionViewController::Construct(
    PromotionService& promotions, IPurchasesService& purchases, PlayerReturns& returns)
{
    _promotions = &promotions;
    _purchases = &purchases;
    _returns = &returns;
}

void StorePromotionViewController::Awake()
{
    _subscriptions += _promotions->Changed.Subscribe([this] { ShowPromotions(); });
    _subscriptions += _returns->WhenSeenAgain(*this, [this] { Forget(_promotions->RefreshPromotionsAsync()); });
    ShowPromotions();
}

void StorePromotionViewController::OnEnable()
{
    _isOpen = false;
    ShowPromotions();
    _isOpen = true;
}

// Those that there are when the tab is opened. Until it is opened again nothing in it moves, as a thumb may be on its
// way: the cards follow each new list by themselves, and say so when their offer is gone.
void StorePromotionViewController::ShowPromotions()
{
    if (_isOpen)
        return;
    QStringList now;
    if (!_purchases->PurchaseInitializationStatus().IsStoreAway())
        for (const auto& promotion : _promotions->GetActivePromotions())
            now << promotion->Id;
    if (now == _shown)
        return;
    _shown = now;
    emit promotionsChanged();
}

} // namespace Code
