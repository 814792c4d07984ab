#pragma once

#include "economy/IPaymentService.h"

#include <optional>

namespace Code {

class IAccountService;
class ICurrencyService;
class IInGamePurchasesService;
class IMainAudioSource;
class IOpenChapter;

class PaymentService : public IPaymentService
{
public:
    void Construct(ICurrencyService& currencyService, IInGamePurchasesService& purchases,
        IAccountService& accountService, IMainAudioSource* sounds, IOpenChapter* openChapter);

    Task<Payment> Pay(Purchase purchase, std::stop_token beforeDebit) override;

private:
    // The reason not to pay, if there is one.
    Task<std::optional<Payment>> FindObjection(Purchase purchase, std::stop_token stop);
    Task<std::optional<Payment>> FindObjectionToGift(Purchase purchase, std::stop_token stop);
    Task<int> FindChapter(int id, std::stop_token stop) const;
    Task<Payment> Debit(Purchase purchase);

    ICurrencyService* _currencyService = nullptr;
    IInGamePurchasesService* _purchases = nullptr;
    IAccountService* _accountService = nullptr;
    IMainAudioSource* _sounds = nullptr;
    IOpenChapter* _openChapter = nullptr;
    std::weak_ptr<void> _turn; // of the purchase that runs
};

} // namespace Code
