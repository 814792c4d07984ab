#pragma once

#include "economy/IPaymentService.h"
#include "platform/Container.h"
#include "ui/popups/LocalizedString.h"

namespace Code {

class IPopupBuilderService;
class IPromotionTriggerService;

// What the player is told when nothing was paid, the same for choices, clothes and outfits.
class FailedPayments : public IDisposable
{
public:
    void Construct(IPopupBuilderService* popups, IPromotionTriggerService* promotions);
    void Dispose() override { _life.request_stop(); }
    std::stop_token Life() const { return _life.get_token(); }

    // For a payment in a story. A player who has too little sees an offer, or the store: `openStore` opens it, and
    // returns whether it could.
    Task<> Explain(PaymentResult result, std::function<bool()> openStore);
    Task<> Tell(PaymentResult result);
    Task<> Tell(LocalizedString content, LocalizedString title = "ChoiceWidget.Oops");

private:
    Task<> LeadToStore(std::function<bool()> openStore);

    IPopupBuilderService* _popups = nullptr; // none where nobody could see them
    IPromotionTriggerService* _promotions = nullptr;
    std::stop_source _life;
};

} // namespace Code
