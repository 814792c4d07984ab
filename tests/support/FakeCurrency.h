/*
 * Answers currency requests at once and with nothing, so that code which needs the service can run
 * without a server. Balances change only when a test sets donuts.
 */
#pragma once

#include "economy/ICurrencyService.h"

namespace Code {

struct FakeCurrency : ICurrencyService
{
    // One value serves as soft, hard and trophy currency, so a test can't tell them apart by
    // amount.
    Observable<int> donuts;

    const Observable<int>& softCurrencyProperty() const override { return donuts; }
    const Observable<int>& hardCurrencyProperty() const override { return donuts; }
    const Observable<int>& trophyCurrencyProperty() const override { return donuts; }
    Task<std::optional<AccrualEndOfChapterBonusModel>> AccrualEndOfChapterBonusRequest(int, int, int) override
    {
        return Finished(std::optional<AccrualEndOfChapterBonusModel>());
    }
    Task<std::optional<AccrualAdBonusModel>> AccrualAdBonusRequest(int, int, int) override
    {
        return Finished(std::optional<AccrualAdBonusModel>());
    }
    Task<std::optional<PurchaseDebitResponseDto>> CheckCurrencyDebit(
        PurchaseObjectType, int, int, std::stop_token) override
    {
        // An empty optional: no request here ever brings a bonus, a debit or a balance.
        return Finished(std::optional<PurchaseDebitResponseDto>());
    }
    Task<std::optional<BalanceDto>> MakeCurrencyDebit(PurchaseObjectType, int, int) override
    {
        return Finished(std::optional<BalanceDto>());
    }
    void UpdateCurrencyFromUserDto(const AccountDto&) override {}
};

} // namespace Code
