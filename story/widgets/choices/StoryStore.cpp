/*
 * Opens the store on top of a story and keeps the story covered until the store closes. OpenFor
 * and the button of OfferSubscription both end in Open, which returns false when no store screen
 * can be had. Construct comes first, since Open uses the screen unchecked once it has a store.
 */
#include "story/widgets/choices/StoryStore.h"

#include "economy/ISubscriptionsService.h"
#include "server/AnalyticsEvent.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

using PriceKind = StoryCurrencyPanel::CurrencyType;

void StoryStore::Construct(
    IStoryScreen& screen, IStoreService* storeService, ISubscriptionsService* subscriptionsService)
{
    _screen = &screen;
    _storeService = storeService;
    _subscriptionsService = subscriptionsService;
}

bool StoryStore::Open(StoreButtonType tab)
{
    auto* store = IsThere() ? _storeService->TryGetStoreScreen(true) : nullptr;
    if (!store)
        return false;
    if (tab != StoreButtonType::None)
        store->SelectTab(tab);
    AnalyticsEvent::ShopOpen("Game");
    // The hold lasts as long as the store is open. It is dropped before ClosedEvent, so listeners
    // run when this class no longer covers the story.
    _hold = _screen->Cover();
    _closing = store->OnCloseEvent.Subscribe([this] {
        _hold.reset();
        ClosedEvent();
    });
    return true;
}

void StoryStore::OfferSubscription(PopupBuilder& popup)
{
    if (!IsThere() || !_subscriptionsService || !_subscriptionsService->IsOnSale())
        return;
    popup.AddButton("Rewind.BuySubscription",
        {PopupButtonType::Primary, PopupIconType::Subscription, PopupIconType::Disabled},
        [this](IInfoPopupWidget& opened) {
            Open(StoreButtonType::Subscriptions);
            opened.Close();
        });
}

bool StoryStore::OpenFor(PriceKind currency)
{
    // Stars lead to no particular tab, and whatever is neither coffee nor stars ends at the
    // donuts.
    return Open(currency == PriceKind::Coffee ? StoreButtonType::Coffee
                : currency == PriceKind::Star ? StoreButtonType::None
                                              : StoreButtonType::Donuts);
}

} // namespace Code
