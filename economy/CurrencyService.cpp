#include "economy/CurrencyService.h"

#include "economy/InGamePurchasesService.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "platform/StopAfter.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

namespace Code {

namespace {

constexpr auto CHECK_DEBIT_URL = "account/decrease_check";
constexpr auto MAKE_DEBIT_URL = "account/decrease_new";
constexpr auto ADDITIVE_ACCRUAL_BONUS_URL = "user/add_chapter_bonus";
constexpr Seconds RefreshDelay = 1s;
constexpr Seconds RefreshPatience = 5s;
constexpr Seconds LongestDoubt = 10s; // whether a debit without an answer was carried out
constexpr int AlreadyOwned = 409;

template <class Record>
std::optional<Record> ReadAnswer(const std::optional<RequestResponse>& response)
{
    if (!response) {
        Log::Error("An null response came from the server!");
        return {};
    }
    if (response->Status == RequestProcessStatus::Cancelled)
        return {};
    std::optional<Record> record;
    if (response->Status == RequestProcessStatus::Error)
        record.emplace();
    else if (response->Response.isEmpty())
        Log::Error("An empty or null response came from the server!");
    else
        try {
            if (!(record = Json::Read<Record>(response->Response)))
                throw std::runtime_error("null");
        } catch (const std::exception&) {
            Log::Error("Failed to deserialize the response.");
        }
    if (record) {
        record->Status = response->Status;
        record->ResponseCode = response->ResponseCode;
    }
    return record;
}

// No answer came, or only a gateway's: the server may have done what it was asked.
bool IsUnknown(const RequestResponse& response)
{
    return response.Status == RequestProcessStatus::Error &&
           (response.ResponseCode == 0 || response.ResponseCode >= 500);
}

} // namespace

void CurrencyService::Construct(IRequestService& requestService, IAccountService& accountService,
    IAppServerService& appServerService, InGamePurchasesService& inGamePurchasesService)
{
    _requestService = &requestService;
    _accountService = &accountService;
    _appServerService = &appServerService;
    _inGamePurchasesService = &inGamePurchasesService;
}

void CurrencyService::UpdateCurrencyFromUserDto(const AccountDto& account)
{
    _softCurrencyProperty = account.amountCoffee;
    _hardCurrencyProperty = account.amountDonut;
    _trophyCurrencyProperty = account.amountStar;
}

Task<std::optional<RequestResponse>> CurrencyService::SendDebitRequest(
    QString path, PurchaseDebitDto debit, std::stop_token stop)
{
    if (debit.type == int(PurchaseObjectType::None)) {
        Log::Error("The type of object being purchased is not selected!");
        co_return std::nullopt;
    }
    auto request = RequestData::Post(_appServerService->GetBackendURL() + path, debit);
    request.IsResendAfterError = false;
    if (path == MAKE_DEBIT_URL) // the player waits for it: it leaves now or not at all
        request.FailedBefore = 0;
    request.Source = std::move(stop);
    co_return co_await _requestService->SendWebRequest(request);
}

Task<std::optional<PurchaseDebitResponseDto>> CurrencyService::CheckCurrencyDebit(
    PurchaseObjectType type, int id, int chapterId, std::stop_token stop)
{
    co_return ReadAnswer<PurchaseDebitResponseDto>(
        co_await SendDebitRequest(CHECK_DEBIT_URL, {int(type), id, chapterId}, stop));
}

Task<std::optional<BalanceDto>> CurrencyService::MakeCurrencyDebit(PurchaseObjectType type, int id, int chapterId)
{
    const PurchaseDebitDto debit{int(type), id, chapterId};
    const auto response = co_await SendDebitRequest(MAKE_DEBIT_URL, debit);
    // The answer may have been lost on its way when the server had already taken the currency.
    const bool isBought = response && (response->IsCompleted() || response->ResponseCode == AlreadyOwned ||
                                          (IsUnknown(*response) && co_await WasBoughtAfterAll(debit)));
    if (!isBought) {
        if (response && IsUnknown(*response)) // should it be bought after all, the game learns it from the server
            Forget(RefreshAfterDebit());
        co_return ReadAnswer<BalanceDto>(response);
    }

    // Who has paid doesn't wait for a server that has gone silent since. The refresh runs on.
    co_await SettledWithin(RefreshPatience, RefreshAfterDebit());
    // What is paid is paid, however the answer reads.
    auto balance = response->IsCompleted() ? ReadAnswer<BalanceDto>(response) : std::nullopt;
    if (!balance)
        balance.emplace();
    balance->Status = RequestProcessStatus::Completed;
    balance->ResponseCode = response->ResponseCode;
    co_return balance;
}

Task<bool> CurrencyService::WasBoughtAfterAll(PurchaseDebitDto debit)
{
    const auto patience = StopAfter(LongestDoubt);
    while (!patience.stop_requested()) {
        const auto answer = co_await SendDebitRequest(CHECK_DEBIT_URL, debit, patience);
        if (!IsUnknown(*answer))
            co_return answer->ResponseCode == AlreadyOwned;
        co_await IsCancelled(DelayRealtime(1s, patience));
    }
    co_return false;
}

Task<> CurrencyService::RefreshAfterDebit()
{
    co_await Delay(RefreshDelay);
    co_await WhenAll(OrLogged(_accountService->UpdateAccount()), OrLogged(_inGamePurchasesService->FetchPurchases()));
}

Task<std::optional<AccrualBonusDto>> CurrencyService::CreateChapterBonusRequest(ChapterBonusDto bonus)
{
    auto request = RequestData::Post(_appServerService->GetBackendURL() + ADDITIVE_ACCRUAL_BONUS_URL, bonus);
    request.IsEndedByRefusal = true;
    const auto response = co_await _requestService->SendWebRequest(std::move(request));
    if (response.IsRefused()) // nothing is given for this chapter, however often one asks
        co_return AccrualBonusDto();
    co_return response.IsCompleted() ? Json::Read<AccrualBonusDto>(response.Response) : std::nullopt;
}

Task<std::optional<AccrualEndOfChapterBonusModel>> CurrencyService::AccrualEndOfChapterBonusRequest(
    int storyId, int slotIndex, int chapterId)
{
    const auto bonus =
        co_await CreateChapterBonusRequest({storyId, slotIndex, chapterId, int(BonusType::EndOfChapter)});
    if (!bonus)
        co_return std::nullopt;
    co_return AccrualEndOfChapterBonusModel{bonus->donuts, bonus->first_chapter_bonus, bonus->season_donuts};
}

Task<std::optional<AccrualAdBonusModel>> CurrencyService::AccrualAdBonusRequest(
    int storyId, int slotIndex, int chapterId)
{
    const auto bonus = co_await CreateChapterBonusRequest({storyId, slotIndex, chapterId, int(BonusType::Ad)});
    if (!bonus)
        co_return std::nullopt;
    co_return AccrualAdBonusModel{bonus->donuts};
}

} // namespace Code
