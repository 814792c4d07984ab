/*
 * Spends the player's currency on the server and keeps the balances that others watch. A purchase
 * goes from MakeCurrencyDebit through SendDebitRequest; if its answer is unclear,
 * WasBoughtAfterAll asks with checks that take nothing, and RefreshAfterDebit then reads the
 * account and the purchases again. No answer to a debit or a bonus is written into the balances
 * here: UpdateCurrencyFromUserDto alone sets them, from an account record. Construct has to come
 * before any request.
 */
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
// Counts RefreshDelay too: the first of these five seconds passes before anything is asked, which
// leaves four for the two reads.
constexpr Seconds RefreshPatience = 5s;
constexpr Seconds LongestDoubt = 10s; // whether a debit without an answer was carried out

// Puts the outcome of the request into the record, so that callers get one object. A cancelled
// request gives nothing. Any other gives a record, a default one if none came, so Status has to be
// read before the other fields.
template <class Record>
std::optional<Record> WithOutcome(ServerAnswer<Record> answer)
{
    if (answer.Status == RequestProcessStatus::Cancelled)
        return {};
    auto record = std::move(answer.Record).value_or(Record());
    record.Status = answer.Status;
    record.ResponseCode = answer.ResponseCode;
    return record;
}

// Both conditions count: an error whose code has a clear meaning is an answer too, and there is no
// point in asking again.
bool IsUnknown(const RequestResponse& response)
{
    return response.Status == RequestProcessStatus::Error && MeaningOf(response.ResponseCode) == AnswerMeaning::Unclear;
}

// Goes by the code alone, whatever the status: a debit that didn't complete may still tell that
// the player owns the thing.
bool IsOwned(const RequestResponse& response)
{
    return MeaningOf(response.ResponseCode) == AnswerMeaning::Owned;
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

template <class Record>
Task<ServerAnswer<Record>> CurrencyService::SendDebitRequest(QString path, PurchaseDebitDto debit, std::stop_token stop)
{
    // Nothing is sent for this type. The Cancelled status becomes an empty result in WithOutcome.
    if (debit.type == int(PurchaseObjectType::None)) {
        Log::Error("The type of object being purchased is not selected!");
        co_return {{.Status = RequestProcessStatus::Cancelled}};
    }
    auto request = RequestData::Post(_appServerService->GetBackendURL() + path, debit);
    // Repeating is left to the callers, who know what may be sent twice: a check may, a debit may
    // not.
    request.IsResendAfterError = false;
    if (path == MAKE_DEBIT_URL) // the player waits for it: it leaves now or not at all
        request.FailedBefore = 0;
    request.Source = std::move(stop);
    co_return co_await _requestService->Ask<Record>(std::move(request));
}

// It changes nothing, so a failed one can be sent again.
Task<std::optional<PurchaseDebitResponseDto>> CurrencyService::CheckCurrencyDebit(
    PurchaseObjectType type, int id, int chapterId, std::stop_token stop)
{
    const PurchaseDebitDto debit{int(type), id, chapterId};
    auto answer = co_await SendDebitRequest<PurchaseDebitResponseDto>(CHECK_DEBIT_URL, debit, stop);
    // One more try at most. A second unclear answer goes to the caller with its Error status.
    if (IsUnknown(answer))
        answer = co_await SendDebitRequest<PurchaseDebitResponseDto>(CHECK_DEBIT_URL, debit, stop);
    co_return WithOutcome(std::move(answer));
}

// The debit is sent once, and three things count as bought: a completed answer, a code that says
// owned, or an unclear answer followed by a check that says owned. If the answer is lost and the
// first check is unclear too, but the next one a second later says owned, the result is Completed.
Task<std::optional<BalanceDto>> CurrencyService::MakeCurrencyDebit(PurchaseObjectType type, int id, int chapterId)
{
    const PurchaseDebitDto debit{int(type), id, chapterId};
    const auto answer = co_await SendDebitRequest<BalanceDto>(MAKE_DEBIT_URL, debit);
    // The answer may have been lost on its way when the server had already taken the currency.
    const bool isBought =
        answer.IsCompleted() || IsOwned(answer) || (IsUnknown(answer) && co_await WasBoughtAfterAll(debit));
    auto balance = WithOutcome(answer);
    if (!isBought) {
        // Still unclear at this point: the checks found it not owned or ran out of time. The
        // caller gets the Error at once and doesn't wait for this refresh.
        if (IsUnknown(answer)) // should it be bought after all, the game learns it from the server
            Forget(RefreshAfterDebit());
        co_return balance;
    }
    // Who has paid doesn't wait for a server that has gone silent since. The refresh runs on.
    co_await SettledWithin(RefreshPatience, RefreshAfterDebit());
    // The first answer may hold an error although the purchase is proven, so its status is
    // replaced. The other fields stay as that answer left them, perhaps at their defaults.
    balance->Status = RequestProcessStatus::Completed;
    co_return balance;
}

// Repeats the check until an answer is clear or LongestDoubt is over. False therefore also means
// that nobody knows, and is no proof that nothing was taken.
Task<bool> CurrencyService::WasBoughtAfterAll(PurchaseDebitDto debit)
{
    const auto patience = StopAfter(LongestDoubt);
    while (!patience.stop_requested()) {
        const auto answer = co_await SendDebitRequest<PurchaseDebitResponseDto>(CHECK_DEBIT_URL, debit, patience);
        if (!IsUnknown(answer))
            co_return IsOwned(answer);
        // Without this pause a server that fails at once would be asked without a break. It has
        // the same token as the requests, so one limit covers both.
        co_await IsCancelled(DelayRealtime(1s, patience));
    }
    co_return false;
}

Task<> CurrencyService::RefreshAfterDebit()
{
    co_await Delay(RefreshDelay);
    // Wrapped one by one, so that a failure of either read is logged by itself and doesn't spoil
    // the other.
    co_await WhenAll(OrLogged(_accountService->UpdateAccount()), OrLogged(_inGamePurchasesService->FetchPurchases()));
}

// Passes on the record alone and drops the status, so the two callers can't tell why a bonus is
// missing. The balances stay as they are until the account is read.
Task<std::optional<AccrualBonusDto>> CurrencyService::CreateChapterBonusRequest(ChapterBonusDto bonus)
{
    auto request = RequestData::Post(_appServerService->GetBackendURL() + ADDITIVE_ACCRUAL_BONUS_URL, bonus);
    request.IsEndedByRefusal = true;
    co_return (co_await _requestService->Ask<AccrualBonusDto>(std::move(request))).Record;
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
    // The record is the same as for a chapter's end, but only its donuts are passed on.
    co_return AccrualAdBonusModel{bonus->donuts};
}

} // namespace Code
