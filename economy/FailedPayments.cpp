#include "economy/FailedPayments.h"

#include "economy/promotions/IPromotionTriggerService.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

void FailedPayments::Construct(IPopupBuilderService* popups, IPromotionTriggerService* promotions)
{
    _popups = popups;
    _promotions = promotions;
}

Task<> FailedPayments::Explain(PaymentResult result, std::function<bool()> openStore)
{
    if (result == PaymentResult::PriceChanged)
        return Tell("ChoiceWidget.PriceChanged");
    if (result != PaymentResult::TooLittle)
        return Tell("Something.Went.Wrong");
    if (!_promotions)
        return LeadToStore(std::move(openStore));
    return _promotions->OnInsufficientCurrencyAsync([this, openStore, life = Life()] {
        if (!life.stop_requested())
            Forget(LeadToStore(openStore));
    });
}

Task<> FailedPayments::LeadToStore(std::function<bool()> openStore)
{
    return openStore() ? Finished() : Tell("ChoiceWidget.TooLittle");
}

Task<> FailedPayments::Tell(QString content)
{
    if (!_popups)
        co_return;
    const auto popup = co_await _popups->NewStoryAnimatedPopup("FailedPayments")
                           .WithErrorTitle("ChoiceWidget.Oops")
                           .AddContent(content)
                           .AddDefaultCloseButton("GameUpdateWidget.Ok")
                           .CreateAndShow();
    if (popup)
        co_await popup->WaitForClose();
}

} // namespace Code
