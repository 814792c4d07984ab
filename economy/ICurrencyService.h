#pragma once

#include "economy/CurrencyRecords.h"
#include "economy/CurrencyType.h"
#include "platform/Observable.h"
#include "platform/Task.h"

namespace Code {

// The player's balances, and what changes them. The server owns them: they change only when the account is read again.
class ICurrencyService
{
public:
    virtual ~ICurrencyService() = default;
    virtual const Observable<int>& softCurrencyProperty() const = 0;   // coffee
    virtual const Observable<int>& hardCurrencyProperty() const = 0;   // donuts
    virtual const Observable<int>& trophyCurrencyProperty() const = 0; // stars

    // Nothing when the server gave no bonus.
    virtual Task<std::optional<AccrualEndOfChapterBonusModel>> AccrualEndOfChapterBonusRequest(
        int storyId, int slotIndex, int chapterId) = 0;
    virtual Task<std::optional<AccrualAdBonusModel>> AccrualAdBonusRequest(
        int storyId, int slotIndex, int chapterId) = 0;

    // Who buys something calls IPaymentService, which needs these two.
    virtual Task<std::optional<PurchaseDebitResponseDto>> CheckCurrencyDebit(
        PurchaseObjectType type, int id, int chapterId, std::stop_token stop = {}) = 0;
    // Pays once. When it completes, balances and bought content are up to date, unless the server has gone silent
    // since.
    virtual Task<std::optional<BalanceDto>> MakeCurrencyDebit(PurchaseObjectType type, int id, int chapterId) = 0;

    virtual void UpdateCurrencyFromUserDto(const AccountDto& account) = 0;
};

} // namespace Code
