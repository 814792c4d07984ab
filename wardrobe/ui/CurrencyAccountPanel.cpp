#include "wardrobe/ui/CurrencyAccountPanel.h"

#include "server/AnalyticsEvent.h"

namespace Code {

using PriceKind = StoryCurrencyPanel::CurrencyType;

// The balance is shown before the first frame, so that it is there at once: only what changes later is counted up.
void CurrencyAccountPanel::Awake()
{
    const bool hasStore = _storeService && _storeService->IsEnableStore();
    _storeButton->Show(_isInStars ? PriceKind::Star : PriceKind::Donut, hasStore);
    _clicks = _storeButton->ClickEvent.Subscribe([this](PriceKind) { OpenStore(); });
}

void CurrencyAccountPanel::OpenStore()
{
    auto* store = _storeService->TryGetStoreScreen(true);
    if (!store)
        return;
    store->SelectTab(_isInStars ? StoreButtonType::Stars : StoreButtonType::Donuts);
    AnalyticsEvent::ShopOpen("Dress");
}

} // namespace Code
