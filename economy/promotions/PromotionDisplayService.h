#pragma once

#include "economy/promotions/PromotionWidget.h"

namespace Code {

class IPopupBuilderService;
class PlayerReturns;
class PromotionService;
struct Promotion;
class WidgetQueueService;

// Shows offers, one at a time: in the menu in the queue of all that greets the player.
class PromotionDisplayService : public IInitializable
{
public:
    void Construct(PromotionService& promotions, PromotionWidget::Factory& widgets, WidgetQueueService& widgetQueue,
        IPopupBuilderService& popups, PlayerReturns& returns);
    void Initialize() override;

    // When its turn comes, unless it is over by then.
    void Greet(const Promotion& promotion);
    // Also within a story. False when something that greets is open.
    bool TryShowNow(const Promotion& promotion);
    // For whoever wants to buy it: asks the server first, and says so if it is over.
    Task<bool> IsOverByNow(QString productId);

private:
    PromotionWidget* Create(const QString& promotionId);
    void RefreshActiveWidget();

    PromotionService* _promotions = nullptr;
    PromotionWidget::Factory* _widgets = nullptr;
    WidgetQueueService* _widgetQueue = nullptr;
    IPopupBuilderService* _popups = nullptr;
    PlayerReturns* _returns = nullptr;
    Ref<PromotionWidget> _activeWidget;
    Subscription _changes, _closing, _returning;
};

} // namespace Code
