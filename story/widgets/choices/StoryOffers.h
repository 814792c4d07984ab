#pragma once

#include "economy/IPaymentService.h"
#include "story/model/Choices.h"

namespace Code {

class ChapterSteps;
class IMainMenuScreensManager;
class IPopupBuilderService;
class IPromotionTriggerService;
class IStoryScreen;

// What the player sees of taking a choice or an item. Who can't have it stays where they are and is told why.
class StoryOffers
{
public:
    void Construct(IStoryScreen& screen, ChapterSteps& steps, IPopupBuilderService& popupBuilder,
        IPromotionTriggerService* promotionTrigger, IMainMenuScreensManager* screens);

    // Owned: it counts, and its slide can be shown.
    Task<Payment> Take(ChoiceModel choice);
    Task<Payment> Take(ItemChoiceModel item);

private:
    Task<Payment> Accompany(Task<Payment> step, QString plate, StoryCurrencyPanel::CurrencyType priceKind);
    Task<> SayWhyNot(PaymentResult result, StoryCurrencyPanel::CurrencyType priceKind);
    Task<> Tell(QString content);

    IStoryScreen* _screen = nullptr;
    ChapterSteps* _steps = nullptr;
    IPopupBuilderService* _popupBuilder = nullptr;
    IPromotionTriggerService* _promotionTrigger = nullptr;
    IMainMenuScreensManager* _screens = nullptr;
};

} // namespace Code
