/*
 * Tells the player why a payment in a story came to nothing. Explain picks the way: a message for
 * most results, and for too little currency a promotion or the store, with a message if the store
 * can't be opened. The messages end in the last Tell, which shows the popup.
 */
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
    if (result == PaymentResult::Refused) // the studio has changed it since the story was opened
        return Tell("ChoiceWidget.Refused");
    if (result != PaymentResult::TooLittle)
        return Tell(result);
    if (!_promotions)
        return LeadToStore(std::move(openStore));
    return _promotions->OnInsufficientCurrencyAsync([this, openStore, life = Life()] {
        // The promotion may call this after Dispose. The lambda has its own copy of the token, so
        // it can test that before it touches `this`.
        if (!life.stop_requested())
            Forget(LeadToStore(openStore));
    });
}

Task<> FailedPayments::Tell(PaymentResult result)
{
    switch (result) {
    case PaymentResult::TooLittle: return Tell("ChoiceWidget.TooLittle");
    case PaymentResult::PriceChanged: return Tell("ChoiceWidget.PriceChanged");
    case PaymentResult::Unreached: return Tell("ChoiceWidget.NothingTaken", "NetworkFailed.Header");
    case PaymentResult::Unknown: return Tell("ChoiceWidget.Unanswered", "Purchase.Late.Header");
    // Refused lands here too when Tell is called directly; only Explain has a text of its own for
    // it.
    default: return Tell("Something.Went.Wrong");
    }
}

// `openStore` is called unchecked, so it must not be empty.
Task<> FailedPayments::LeadToStore(std::function<bool()> openStore)
{
    return openStore() ? Finished() : Tell(PaymentResult::TooLittle);
}

Task<> FailedPayments::Tell(LocalizedString content, LocalizedString title)
{
    if (!_popups)
        co_return;
    const auto popup = co_await _popups->NewStoryAnimatedPopup("FailedPayments")
                           .WithErrorTitle(title)
                           .AddContent(content)
                           .AddDefaultCloseButton("GameUpdateWidget.Ok")
                           .CreateAndShow();
    // The task ends when the player has closed the popup, or at once if there is none.
    if (popup)
        co_await popup->WaitForClose();
}

} // namespace Code
