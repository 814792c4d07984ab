#include "economy/PaymentService.h"

#include "content/IMainAudioSource.h"
#include "economy/ICurrencyService.h"
#include "economy/IInGamePurchasesService.h"
#include "economy/IOpenChapter.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "platform/StopAfter.h"
#include "server/IAccountService.h"

namespace Code {

namespace {

constexpr Seconds CheckPatience = 10s, BalancePatience = 3s;
// An answer is as old as its question: after one that took long the price is asked for again, since a gold rush may
// have ended meanwhile. A server that is always that slow is believed.
constexpr Seconds LongestCheck = 1s;

// An answer that was called off is none.
template <class Answer>
AnswerMeaning Verdict(const std::optional<Answer>& answer)
{
    return answer ? Code::MeaningOf(answer->ResponseCode) : AnswerMeaning::Unclear;
}

// Of an answer that isn't a good one: nothing was sold.
PaymentResult ResultOf(AnswerMeaning meaning)
{
    if (meaning == AnswerMeaning::Owned)
        return PaymentResult::Owned;
    return meaning == AnswerMeaning::Refused ? PaymentResult::Refused : PaymentResult::Unreached;
}

// What the log tells of a purchase that ends without its debit; null where it doesn't, or the player decides anew.
const char* NameEnd(const Payment& payment)
{
    switch (payment.Result) {
    case PaymentResult::Owned: return payment.IsPaidNow ? nullptr : "Attempt to buy an already purchased item!";
    case PaymentResult::TooLittle: return "Response available is false!";
    case PaymentResult::Refused: return "Response with error.";
    case PaymentResult::Unreached: return "Response is null!";
    case PaymentResult::Unknown: return "Purchase Response is null!";
    case PaymentResult::PriceChanged:
    case PaymentResult::FreeForNow: break;
    }
    return nullptr;
}

StoryCurrencyPanel::CurrencyType Named(StoryCurrencyPanel::CurrencyType currency)
{
    using enum StoryCurrencyPanel::CurrencyType;
    return currency == None ? Donut : currency;
}

bool IsShown(const PurchaseDebitResponseDto& answer, const Purchase& purchase)
{
    const auto isSameCurrency = Named(StoryCurrencyPanel::CurrencyType(answer.currency)) == Named(purchase.Currency);
    return answer.price == 0 || (answer.price <= purchase.Price && isSameCurrency);
}

// Whether the price is only 0 because of a gold rush. That can end before the debit, and the server doesn't say what is
// due then.
bool IsPriceHidden(const PurchaseDebitResponseDto& answer, const Purchase& purchase)
{
    return answer.price == 0 && purchase.Price > 0 &&
           Named(purchase.Currency) == StoryCurrencyPanel::CurrencyType::Donut;
}

} // namespace

void PaymentService::Construct(ICurrencyService& currencyService, IInGamePurchasesService& purchases,
    IAccountService& accountService, IMainAudioSource* sounds, IOpenChapter* openChapter)
{
    _currencyService = &currencyService;
    _purchases = &purchases;
    _accountService = &accountService;
    _sounds = sounds;
    _openChapter = openChapter;
}

Task<Payment> PaymentService::Pay(Purchase purchase, std::stop_token beforeDebit)
{
    const auto player = _accountService->userIdProperty().Value();
    const auto patience = StopAfter(CheckPatience, beforeDebit);
    while (!_turn.expired())
        if (co_await IsCancelled(WaitUntil([this] { return _turn.expired(); }, patience))) {
            ThrowIfStopped(beforeDebit);
            co_return Payment{PaymentResult::Unknown};
        }
    const auto turn = std::make_shared<int>();
    _turn = turn;

    const auto asked = FrameLoop::Current().RealTime();
    auto objection = co_await FindObjection(purchase, patience);
    if (objection && objection->Result == PaymentResult::Refused)
        if (const int id = co_await FindChapter(purchase.ChapterId, patience); id != purchase.ChapterId) {
            purchase.ChapterId = id;
            objection = co_await FindObjection(purchase, patience);
        }
    if (!objection && FrameLoop::Current().RealTime() - asked > LongestCheck)
        if (const auto now = co_await FindObjection(purchase, patience); now && now->Result != PaymentResult::Unreached)
            objection = now;
    ThrowIfStopped(beforeDebit);
    if (player != _accountService->userIdProperty().Value()) // the next one must not pay for it
        throw Cancelled();
    const auto payment = objection ? *objection : co_await Debit(purchase);
    if (const auto* end = NameEnd(payment))
        Log::Error(end);
    if (payment.Result == PaymentResult::TooLittle) // the counters may show what another device has spent
        co_await SettledWithin(BalancePatience, _accountService->UpdateAccount());
    if (objection && payment.Result == PaymentResult::Owned) // paid elsewhere: nobody has to wait for that
        Forget(WhenAll(OrLogged(_accountService->UpdateAccount()), OrLogged(_purchases->FetchPurchases())));
    co_return payment;
}

Task<int> PaymentService::FindChapter(int id, std::stop_token stop) const
{
    if (!_openChapter)
        co_return id;
    const auto finding = _openChapter->FindNewId(id, stop);
    co_await Settled(finding);
    co_return finding.IsFailed() ? id : finding.Result();
}

Task<std::optional<Payment>> PaymentService::FindObjection(Purchase purchase, std::stop_token stop)
{
    if (purchase.IsStillFree)
        co_return co_await FindObjectionToGift(purchase, stop);
    const auto answer =
        co_await _currencyService->CheckCurrencyDebit(purchase.Type, purchase.Id, purchase.ChapterId, stop);
    if (Verdict(answer) == AnswerMeaning::Unclear)
        co_return Payment{PaymentResult::Unreached};
    if (answer->Status != RequestProcessStatus::Completed)
        co_return Payment{ResultOf(Verdict(answer))};
    const auto currency = StoryCurrencyPanel::CurrencyType(answer->currency);
    if (!IsShown(*answer, purchase))
        co_return Payment{PaymentResult::PriceChanged, answer->price, currency};
    if (IsPriceHidden(*answer, purchase))
        co_return Payment{PaymentResult::FreeForNow};
    if (!answer->available)
        co_return Payment{PaymentResult::TooLittle, answer->price, currency};
    co_return std::nullopt;
}

Task<std::optional<Payment>> PaymentService::FindObjectionToGift(Purchase purchase, std::stop_token stop)
{
    const auto reading = _purchases->FetchPurchases(stop);
    co_await Settled(reading);
    if (reading.IsFailed())
        co_return Payment{PaymentResult::Unreached};
    const bool isOwned =
        std::ranges::all_of(purchase.Outfits, [this](int id) { return _purchases->IsOutfitPurchased(id); });
    if (isOwned)
        co_return Payment{PaymentResult::Owned};
    const auto isStillFree = co_await purchase.IsStillFree(stop);
    if (!isStillFree)
        co_return Payment{PaymentResult::Unreached};
    co_return *isStillFree ? std::nullopt : std::optional(Payment{PaymentResult::PriceChanged});
}

Task<Payment> PaymentService::Debit(Purchase purchase)
{
    const auto balance = co_await _currencyService->MakeCurrencyDebit(purchase.Type, purchase.Id, purchase.ChapterId);
    if (balance && balance->Status == RequestProcessStatus::Completed) {
        const bool isPaidNow = Verdict(balance) != AnswerMeaning::Owned;
        if (isPaidNow && !purchase.IsStillFree && _sounds)
            _sounds->PlayPaymentSound();
        co_return Payment{.Result = PaymentResult::Owned, .IsPaidNow = isPaidNow};
    }
    if (balance && balance->Status == RequestProcessStatus::Unsent)
        co_return Payment{PaymentResult::Unreached};
    if (Verdict(balance) == AnswerMeaning::Unclear)
        co_return Payment{PaymentResult::Unknown};
    // Something has changed since the check: price, balance, owner.
    const auto objection = co_await FindObjection(purchase, StopAfter(CheckPatience));
    co_return objection && objection->Result != PaymentResult::Unreached ? *objection
                                                                         : Payment{ResultOf(Verdict(balance))};
}

} // namespace Code
