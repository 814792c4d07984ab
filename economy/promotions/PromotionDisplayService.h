#pragma once

#include "economy/promotions/PromotionWidget.h"

namespace Code {

class IPopupBuilderService;
class IPurchasesService;
class NewbiePackageService;
class PlayerReturns;
class PromotionService;
struct Promotion;
class WidgetQueueService;

// Shows offers, one at a time: in the menu in the queue of all that greets the player.
class PromotionDisplayService : public IInitializable
{
public:
    void Construct(PromotionService& promotions, PromotionWidget::Factory& widgets, WidgetQueueService& widgetQueue,
        IPopupBuilderService& popups, PlayerReturns& returns, NewbiePackageService* newbie = nullptr,
        IPurchasesService* purchases = nullptr);
    void Initialize() override;

    // When its turn comes, unless it is over by then.
    void Greet(const Promotion& promotion);
    // Also within a story. False when something that greets is open, or nothing can be bought.
    bool TryShowNow(const Promotion& promotion);
    // For whoever wants to buy an offer, or the newcomer's pack: asks the server first, and says so if it is over.
    Task<bool> IsOverByNow(QString productId);

private:
    PromotionWidget* Create(const QString& promotionId);
    void RefreshActiveWidget();

    PromotionService* _promotions = nullptr;
    NewbiePackageService* _newbie = nullptr;
    IPurchasesService* _purchases = nullptr;
    PromotionWidget::Factory* _widgets = nullptr;
    WidgetQueueService* _widgetQueue = nullptr;
    IPopupBuilderService* _popups = nullptr;
    PlayerReturns* _returns = nullptr;
    Ref<PromotionWidget> _activeWidget;
    Subscription _changes, _closing, _returning;
};

} // namespace Code
