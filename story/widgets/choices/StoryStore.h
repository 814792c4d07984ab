#pragma once

#include "economy/store/IStoreService.h"
#include "story/model/StoryCurrencyType.h"
#include "story/screen/IStoryScreen.h"

namespace Code {

class ISubscriptionsService;
class PopupBuilder;

// The store as it opens over the story, which rests meanwhile.
class StoryStore
{
public:
    void Construct(IStoryScreen& screen, IStoreService* storeService, ISubscriptionsService* subscriptionsService);

    Event<> ClosedEvent;

    bool IsThere() const { return _storeService && _storeService->IsEnableStore(); }
    // False when there is none.
    bool Open(StoreButtonType tab);
    // Adds a button that leads to the subscription to a popup; does nothing when none is on sale.
    void OfferSubscription(PopupBuilder& popup);
    // Opens the page where that currency is sold.
    bool OpenFor(StoryCurrencyPanel::CurrencyType currency);

private:
    IStoryScreen* _screen = nullptr;
    IStoreService* _storeService = nullptr;
    ISubscriptionsService* _subscriptionsService = nullptr;
    StoryHold _hold;
    Subscription _closing;
};

} // namespace Code
