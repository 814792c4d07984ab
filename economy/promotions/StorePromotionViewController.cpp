#include "economy/promotions/StorePromotionViewController.h"

#include "economy/promotions/PromotionDisplayService.h"
#include "economy/promotions/PromotionService.h"

namespace Code {

void StorePromotionViewController::Construct(PromotionService& promotions, PromotionDisplayService& display)
{
    _promotions = &promotions;
    _display = &display;
}

void StorePromotionViewController::Awake()
{
    _changes = _promotions->Changed.Subscribe([this] { ShowPromotions(); });
    _countRequests = _display->OnViewCountRequest.Subscribe([this] { return int(_shown.size()); });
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
