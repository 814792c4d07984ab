/*
 * Declares the service behind ICurrencyService: it offers the balances for watching and turns
 * purchases and bonuses into requests. The public calls share a few private steps, and these work
 * through the services that Construct hands over.
 */
#pragma once

#include "economy/ICurrencyService.h"

namespace Code {

class IAccountService;
class IAppServerService;
class IRequestService;
class InGamePurchasesService;

class CurrencyService : public ICurrencyService
{
public:
    void Construct(IRequestService& requestService, IAccountService& accountService,
        IAppServerService& appServerService, InGamePurchasesService& inGamePurchasesService);

    const Observable<int>& softCurrencyProperty() const override { return _softCurrencyProperty; }
    const Observable<int>& hardCurrencyProperty() const override { return _hardCurrencyProperty; }
    const Observable<int>& trophyCurrencyProperty() const override { return _trophyCurrencyProperty; }

    Task<std::optional<AccrualEndOfChapterBonusModel>> AccrualEndOfChapterBonusRequest(
        int storyId, int slotIndex, int chapterId) override;
    Task<std::optional<AccrualAdBonusModel>> AccrualAdBonusRequest(int storyId, int slotIndex, int chapterId) override;
    Task<std::optional<PurchaseDebitResponseDto>> CheckCurrencyDebit(
        PurchaseObjectType type, int id, int chapterId, std::stop_token stop = {}) override;
    // Takes no token, unlike the check: a caller can't call off a debit once it is on its way.
    Task<std::optional<BalanceDto>> MakeCurrencyDebit(PurchaseObjectType type, int id, int chapterId) override;
    void UpdateCurrencyFromUserDto(const AccountDto& account) override;

private:
    // The body is in the .cpp, so it can be used with a record type only there.
    template <class Record>
    Task<ServerAnswer<Record>> SendDebitRequest(QString path, PurchaseDebitDto debit, std::stop_token stop = {});
    Task<bool> WasBoughtAfterAll(PurchaseDebitDto debit);
    Task<> RefreshAfterDebit();
    Task<std::optional<AccrualBonusDto>> CreateChapterBonusRequest(ChapterBonusDto bonus);

    // Set together by Construct, not owned, and used without a null check. They have to outlive
    // any request that is still running.
    IRequestService* _requestService = nullptr;
    IAccountService* _accountService = nullptr;
    IAppServerService* _appServerService = nullptr;
    InGamePurchasesService* _inGamePurchasesService = nullptr;
    // The getters return references to these, which are valid only as long as the service lives.
    Observable<int> _softCurrencyProperty, _hardCurrencyProperty, _trophyCurrencyProperty;
};

} // namespace Code
