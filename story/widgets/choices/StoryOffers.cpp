#include "story/widgets/choices/StoryOffers.h"

#include "economy/promotions/IPromotionTriggerService.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/screen/IStoryScreen.h"
#include "story/widgets/choices/CurrencyPanel.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

using PriceKind = StoryCurrencyPanel::CurrencyType;

void StoryOffers::Construct(IStoryScreen& screen, ChapterSteps& steps, IPopupBuilderService& popupBuilder,
    IPromotionTriggerService* promotionTrigger, IMainMenuScreensManager* screens)
{
    _screen = &screen;
    _steps = &steps;
    _popupBuilder = &popupBuilder;
    _promotionTrigger = promotionTrigger;
    _screens = screens;
}

Task<Payment> StoryOffers::Take(ChoiceModel choice)
{
    return Accompany(_steps->Choose(choice), choice.plate, choice.currencyType);
}

Task<Payment> StoryOffers::Take(ItemChoiceModel item)
{
    return Accompany(_steps->Choose(item), item.Plate, item.CurrencyType);
}

Task<Payment> StoryOffers::Accompany(Task<Payment> step, QString plate, PriceKind priceKind)
{
    const auto hold = _screen->Hold();
    if (!step.IsDone()) {
        const LoadingCover cover(_screen->InGameLoadingScreen());
        co_await Settled(step);
    }
    const auto payment = co_await step;
    if (payment.Result == PaymentResult::Owned)
        _screen->BuildPlatePopup(plate);
    else
        co_await SayWhyNot(payment.Result, priceKind);
    co_return payment;
}

Task<> StoryOffers::SayWhyNot(PaymentResult result, PriceKind priceKind)
{
    if (result == PaymentResult::PriceChanged)
        return Tell("ChoiceWidget.PriceChanged");
    if (result != PaymentResult::TooLittle)
        return Tell("Something.Went.Wrong");
    if (priceKind == PriceKind::Stat)
        return Tell("ChoiceWidget.Description");
    const auto openStore = [screens = _screens, priceKind] {
        if (screens)
            OpenStoreFor(priceKind, *screens);
    };
    if (_promotionTrigger)
        return _promotionTrigger->OnInsufficientCurrencyAsync(openStore);
    if (!_screens)
        return Tell("ChoiceWidget.TooLittle");
    openStore();
    return Finished();
}

Task<> StoryOffers::Tell(QString content)
{
    const auto popup = co_await _popupBuilder->NewStoryAnimatedPopup("ChooseAsync")
                           .WithErrorTitle("ChoiceWidget.Oops")
                           .AddContent(content)
                           .AddDefaultCloseButton("GameUpdateWidget.Ok")
                           .CreateAndShow();
    if (popup)
        co_await popup->WaitForClose();
}

} // namespace Code
