#include "economy/promotions/StorePromotionViewController.h"

#include "economy/promotions/PromotionService.h"
#include "ui/screens/PlayerReturns.h"

namespace Code {

void StorePromotionViewController::Construct(PromotionService& promotions, PlayerReturns& returns)
{
    _promotions = &promotions;
    _returns = &returns;
}

void StorePromotionViewController::Awake()
{
    _subscriptions += _promotions->Changed.Subscribe([this] { ShowPromotions(); });
    _subscriptions += _returns->WhenSeenAgain(*this, [this] { Forget(_promotions->RefreshPromotionsAsync()); });
    ShowPromotions();
}

// As long as it is the same offers, their cards follow a new list by themselves.
void StorePromotionViewController::ShowPromotions()
{
    QStringList now;
    for (const auto& promotion : _promotions->GetActivePromotions())
        now << promotion->Id;
    if (now == _shown)
        return;
    _shown = now;
    emit promotionsChanged();
}

} // namespace Code
