/*
 * Opens the widget of an offer, either in its turn among the greetings or at once, and remembers
 * the open one so that no second comes on top. Both ways end in Create, which looks the offer up
 * again by its id. When the list changes, an open widget whose offer is no longer found is closed.
 * Initialize needs the pointers that Construct sets.
 */
#include "economy/promotions/PromotionDisplayService.h"

#include "economy/promotions/PromotionService.h"
#include "economy/promotions/newbie/NewbiePackageService.h"
#include "economy/purchases/IPurchasesService.h"
#include "ui/popups/IPopupBuilderService.h"
#include "ui/screens/PlayerReturns.h"
#include "ui/screens/WidgetQueueService.h"

namespace Code {

void PromotionDisplayService::Construct(PromotionService& promotions, PromotionWidget::Factory& widgets,
    WidgetQueueService& widgetQueue, IPopupBuilderService& popups, PlayerReturns& returns, NewbiePackageService* newbie,
    IPurchasesService* purchases)
{
    _popups = &popups;
    _returns = &returns;
    _promotions = &promotions;
    _newbie = newbie;
    _purchases = purchases;
    _widgets = &widgets;
    _widgetQueue = &widgetQueue;
}

void PromotionDisplayService::Initialize()
{
    _changes = _promotions->Changed.Subscribe([this] { RefreshActiveWidget(); });
}

void PromotionDisplayService::Greet(const Promotion& promotion)
{
    // Takes a copy of the id, as a new list may replace the promotion before its turn comes.
    // Create then finds the successor, or gives null.
    _widgetQueue->EnqueueAndRun<PromotionWidget>( // one that was shown at once may still be open
        [this, id = promotion.Id] { return Finished(_activeWidget ? nullptr : Create(id)); },
        WidgetQueuePriority::PromotionPriority);
}

bool PromotionDisplayService::TryShowNow(const Promotion& promotion)
{
    if (!_activeWidget && _widgetQueue->IsFree())
        Create(promotion.Id);
    // True also if an offer was open already, whichever it is.
    return bool(_activeWidget);
}

PromotionWidget* PromotionDisplayService::Create(const QString& promotionId)
{
    const bool isStoreAway = _purchases && _purchases->PurchaseInitializationStatus().IsStoreAway();
    if (isStoreAway || !_promotions->Find(promotionId))
        return nullptr;
    _activeWidget = &_widgets->Create(promotionId);
    _closing = _activeWidget->OnCloseEvent.Subscribe([this] { _activeWidget = nullptr; }); // free for another at once
    // If this reading is answered, Changed leads to RefreshActiveWidget, which closes the widget
    // of an offer that ended meanwhile.
    _returning = _returns->WhenSeenAgain(*_activeWidget, [this] { Forget(_promotions->RefreshPromotionsAsync()); });
    return _activeWidget.Get();
}

Task<bool> PromotionDisplayService::IsOverByNow(QString productId)
{
    // The newcomer's pack is asked about only if the first answer is no. Without that service the
    // first answer counts alone.
    if (!co_await _promotions->IsOverByNow(productId) && !(_newbie && co_await _newbie->IsOver(productId)))
        co_return false;
    Forget(NewSimpleOkPopup(*_popups, "Offer.Gone.Title", "Offer.Gone.Text").CreateAndShow());
    co_return true;
}

// The open offer follows a new list by itself. It only has to close when it isn't in there any more.
void PromotionDisplayService::RefreshActiveWidget()
{
    if (_activeWidget && !_promotions->Find(_activeWidget->PromotionId()))
        _activeWidget->Close();
}

} // namespace Code
