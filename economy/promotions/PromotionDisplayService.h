#pragma once

#include "economy/promotions/PromotionWidget.h"

namespace Code {

class PromotionService;
struct Promotion;
class WidgetQueueService;

// Shows offers, one at a time: in the menu in the queue of all that greets the player.
class PromotionDisplayService : public IInitializable
{
public:
    void Construct(PromotionService& promotions, PromotionWidget::Factory& widgets, WidgetQueueService& widgetQueue);
    void Initialize() override;

    // Asks everybody else who shows offers how many those are.
    Event<int()> OnViewCountRequest;
    bool HasActiveView() const;

    // When its turn comes, unless it is over by then.
    void Greet(const Promotion& promotion);
    // Also within a story. False when something that greets is open.
    bool TryShowNow(const Promotion& promotion);

private:
    PromotionWidget* Create(const QString& promotionId);
    void RefreshActiveWidget();

    PromotionService* _promotions = nullptr;
    PromotionWidget::Factory* _widgets = nullptr;
    WidgetQueueService* _widgetQueue = nullptr;
    Ref<PromotionWidget> _activeWidget;
    Subscription _changes, _closing;
};

} // namespace Code
