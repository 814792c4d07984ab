/*
 * Sells products through RuStore and follows each purchase until its credit is seen or the waiting
 * ends. BuyProduct puts an entry into _awaited and Buy opens the payment; the result leads to
 * success, to a check after a cancel, or to Fail. A paid entry waits in two stages: for RuStore to
 * confirm it, then for the balances or the offer to show it. Remember saves the present player's
 * entries, and BeginPlayer takes them up again. Coroutines hold on to their entry throughout, so
 * it is erased in End, as their last use of it.
 */
#include "economy/purchases/RuStorePurchasesService.h"

#include "economy/ICurrencyService.h"
#include "economy/promotions/IOffers.h"
#include "economy/purchases/IAPDataSettings.h"
#include "economy/purchases/PurchaseFollowUps.h"
#include "economy/purchases/PurchaseProgress.h"
#include "economy/purchases/PurchaseSignals.h"
#include "economy/purchases/SoldOnce.h"
#include "platform/LifeOf.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "platform/SignalBus.h"
#include "save/PlayerPreferences.h"
#include "server/IAccountService.h"
#include "ui/kit/Theme.h"
#include "ui/popups/IPopupBuilderService.h"

#include <cmath>

namespace Code {

namespace {

// Sixty readings two seconds apart make about two minutes, before the slower ones begin.
constexpr int WAIT_PURCHASE_STATUS_CONFIRMED_MAX_ATTEMPTS = 60;
constexpr Seconds WAIT_PURCHASE_STATUS_CONFIRMED_DELAY_SECONDS = 2s;
constexpr int WAIT_CHANGING_CURRENCY_MAX_ATTEMPTS = 10;
constexpr Seconds WAIT_CHANGING_CURRENCY_DELAY_SECONDS = 2s;
constexpr int MostLateAttempts = 60;            // half an hour more
constexpr int MostLateAttemptsForCurrency = 10; // its credit may go unnoticed, and whoever pays again gets it again
constexpr Seconds LateDelay = 30s;
constexpr Seconds DelayAfterCancel = 3s;
// With three seconds before each reading, a cancel is decided after about 15 seconds, plus the
// time of the requests.
constexpr int MostReadingsAfterCancel = 5;
constexpr Seconds FollowUpPatience = 30s;
const QString AWAITED_KEY = "rustore_purchases";

void OnRuStorePaymentException(const RuStoreError& error)
{
    if (const auto* network = dynamic_cast<const RuStoreNetworkError*>(&error))
        return Log::Error(QString("Network error: %1 : %2\ncode: %3\nid: %4")
                .arg(error.Name, error.Description, network->Code, network->Id));
    Log::Error(error.Name + " : " + error.Description);
}

// These states end the waiting for a confirmation. INVOICE_CREATED isn't among them, as it may
// still be paid.
bool IsOver(RuStorePurchaseStatus status)
{
    using enum RuStorePurchaseStatus;
    return status == CANCELLED || status == REJECTED || status == EXPIRED || status == REFUNDING ||
           status == REFUNDED || status == REVERSED;
}

} // namespace

void RuStorePurchasesService::Construct(IRuStorePay& ruStore, const IAPDataSettings& iapDataSettings,
    SignalBus& signalBus, IAccountService& accountService, ICurrencyService& currencyService,
    IPopupBuilderService& popupBuilderService, PurchaseProgress& progress, PurchaseFollowUps& followUps,
    PlayerPreferences& preferences, IOffers* offers, std::vector<SoldOnce*> soldOnce)
{
    _ruStore = &ruStore;
    _iapDataSettings = &iapDataSettings;
    _signalBus = &signalBus;
    _accountService = &accountService;
    _currencyService = &currencyService;
    _popupBuilderService = &popupBuilderService;
    _progress = &progress;
    _followUps = &followUps;
    _preferences = &preferences;
    // May be null; IsOffer then takes nothing for an offer.
    _offers = offers;
    _soldOnce = std::move(soldOnce);
}

void RuStorePurchasesService::Initialize()
{
    Forget(LoadProducts());
}

Task<> RuStorePurchasesService::LoadProducts()
{
    std::vector<QString> ids;
    for (const auto& product : _iapDataSettings->Items) {
        // Subscriptions aren't asked for, so BuyProduct finds no entry for them and refuses.
        if (product.ProductType == ProductType::Subscription)
            continue;
        if (product.RuStoreSKU.isEmpty())
            Log::Error("RuStoreSKU is empty for " + product.Id);
        else
            ids.push_back(product.RuStoreSKU);
    }
    try {
        const auto availability = co_await _ruStore->GetPurchaseAvailability();
        if (!availability.IsAvailable) {
            _status.Reason = availability.Cause;
            Log::Error("RuStore purchasing is not available!");
            co_return Log::Error(availability.Cause);
        }
        for (const auto& product : co_await _ruStore->GetProducts(std::move(ids))) {
            const auto innerId = _iapDataSettings->GetInnerIdByStoreId(product.Id, StoreName::RuStore);
            if (innerId)
                _productsDictionary[*innerId] = product;
            else
                Log::Error(QString("RuStore product %1 not found in IAPDataSettings").arg(product.Id));
        }
    } catch (const RuStoreError& error) {
        _status.Reason = error.Name;
        co_return OnRuStorePaymentException(error);
    }
    // Reached only when the products have arrived: the failures return earlier, with Reason set.
    // The dictionary is full by now, so listeners to the event can ask for prices.
    _status = {.IsInitialize = true};
    InitializeEvent.TellAll("RuStorePurchasesService");
}

std::optional<ProductPriceData> RuStorePurchasesService::GetProductPriceData(const QString& innerProductId) const
{
    const auto product = _productsDictionary.find(innerProductId);
    if (product == _productsDictionary.end())
        return {};
    return ProductPriceData{ReformatPrice(product->second.AmountLabel), product->second.Currency};
}

QString RuStorePurchasesService::ReformatPrice(const QString& amountLabel)
{
    const auto parts = amountLabel.split(' ');
    bool isNumber = false;
    const double amount = parts.front().toDouble(&isNumber);
    if (parts.size() != 2 || !isNumber || amount != std::floor(amount))
        return amountLabel;
    return Theme::figure(amount) + ' ' + parts.back();
}

void RuStorePurchasesService::BuyProduct(const QString& innerProductId)
{
    // _isBusy keeps back each product while one purchase is under way; the progress keeps back
    // only this one, until its credit is settled.
    if (_isBusy || _progress->IsBusy(innerProductId))
        return;
    const auto player = _accountService->GetUId();
    const auto product = _productsDictionary.find(innerProductId);
    if (player.isEmpty() || product == _productsDictionary.end()) {
        Log::Error("Can't be bought now: " + innerProductId);
        return _signalBus->Fire(PurchaseFailedSignal());
    }
    _isBusy = true;
    _progress->Begin(innerProductId);
    StartPurchasing.TellAll("RuStorePurchasesService", innerProductId);
    // The balances are noted before anything is paid, as the reading from which a gain is counted
    // later.
    const auto purchase = _awaited.insert(_awaited.end(), {innerProductId, player, Purse::Of(*_currencyService)});
    Forget(Buy(purchase, product->second.Id));
}

Task<> RuStorePurchasesService::Buy(Awaited purchase, QString storeId)
{
    // Frees the service on each way out, also by an exception.
    const auto idle = qScopeGuard([this] { _isBusy = false; });
    // Nothing has been paid at this point, so the entry can simply be dropped, without a failure
    // signal.
    if (co_await IsOver(_soldOnce, purchase->InnerId) || !IsBuyerHere(*purchase)) {
        End(purchase);
        co_return co_await _accountService->UpdateAccount(); // with what it has brought
    }
    Remember(); // RuStore's sheet may be paid though the game ends meanwhile
    const auto player = purchase->Player;
    std::optional<RuStorePurchase> paid;
    std::optional<QString> cancelled;
    try {
        paid = co_await _ruStore->PurchaseOneStep(storeId, player, player);
    } catch (const RuStorePurchaseCancelled& error) {
        cancelled = error.PurchaseId;
    } catch (const RuStoreError& error) {
        OnRuStorePaymentException(error);
    }
    // A cancel that carries an id can be looked up at RuStore. Without one there is nothing to ask
    // for, and the purchase fails at once.
    purchase->Id = paid ? paid->PurchaseId : cancelled.value_or(QString());
    // A success goes on by itself, so another product can be bought while its credit is awaited. A
    // cancel is awaited, which keeps _isBusy set until its state is known.
    if (paid)
        Forget(OnPurchaseSuccessAsync(purchase, paid->ProductId));
    else if (!purchase->Id.isEmpty())
        co_await OnPurchaseCancelledAsync(purchase);
    else
        Fail(purchase);
}

void RuStorePurchasesService::Fail(Awaited purchase)
{
    End(purchase);
    _signalBus->Fire(PurchaseFailedSignal());
}

void RuStorePurchasesService::End(Awaited purchase)
{
    // Both are taken before the entry is erased, since the iterator can't be used after that.
    const auto [innerId, isHere] = std::pair(purchase->InnerId, IsBuyerHere(*purchase));
    _awaited.erase(purchase);
    if (!isHere)
        return; // their device remembers it: BeginPlayer goes on when they are back
    Remember();
    _progress->End(innerId);
}

bool RuStorePurchasesService::IsBuyerHere(const Purchase& purchase) const
{
    return _accountService->GetUId() == purchase.Player;
}

Task<> RuStorePurchasesService::OnPurchaseSuccessAsync(Awaited purchase, QString storeId)
{
    // Copied, because WaitForCredit, which is started next, erases the entry when it ends.
    const auto innerId = purchase->InnerId;
    Forget(WaitForCredit(purchase));
    _signalBus->Fire(PurchaseSuccessSignal{innerId, storeId, {}});
    co_await NewSimpleOkPopup(*_popupBuilderService, "RustorePurchaseSuccessPopup.Title",
        "RustorePurchaseSuccessPopup.Description", "GameUpdateWidget.Ok", "OnPurchaseSuccessAsync")
        .CreateAndShow();
}

// Who leaves the sheet may have paid all the same.
Task<> RuStorePurchasesService::OnPurchaseCancelledAsync(Awaited purchase)
{
    Remember(); // the game may end before it is clear
    std::optional<RuStorePurchase> found;
    // The first reading that succeeds ends the loop, whatever status it brings. One that throws
    // only uses up an attempt.
    for (int i = 0; i < MostReadingsAfterCancel && !found; ++i) {
        co_await Delay(DelayAfterCancel);
        try {
            found = co_await _ruStore->GetPurchase(purchase->Id);
        } catch (const RuStoreError& error) {
            OnRuStorePaymentException(error);
        }
    }
    using enum RuStorePurchaseStatus;
    // If no reading succeeded, the purchase counts as an unpaid invoice and so fails below.
    const auto status = found ? found->Status : INVOICE_CREATED;
    if (status != CONFIRMED && status != PAID && status != PROCESSING)
        co_return Fail(purchase);
    const auto innerId = purchase->InnerId;
    Forget(WaitForCredit(purchase));
    // PAID and PROCESSING aren't a success yet, so they get a signal of their own while the credit
    // is awaited.
    if (status == CONFIRMED)
        _signalBus->Fire(PurchaseSuccessSignal{innerId, found->ProductId, {}});
    else
        _signalBus->Fire(RustorePurchaseProcessingSignal{innerId});
}

// The product stays busy until it is credited, so that nobody pays for it twice, but the screen isn't covered any more.
// What depends on the purchase is read again when the server knows of it: an offer is over only then.
Task<> RuStorePurchasesService::WaitForCredit(Awaited purchase)
{
    Remember();
    // Ending and resuming in one go turns a purchase under way into one that only waits.
    _progress->End(purchase->InnerId);
    _progress->Resume(purchase->InnerId);
    // Without an id RuStore can't be asked, so the balances alone have to show the credit. A
    // purchase that isn't confirmed skips them and just ends.
    if (purchase->Id.isEmpty() || co_await WaitPurchaseStatusConfirmedAsync(purchase->Id)) {
        co_await WaitChangingCurrency(purchase);
        // Another player may have come during the wait, and the refresh would then be for the
        // wrong account.
        if (IsBuyerHere(*purchase))
            co_await SettledWithin(FollowUpPatience, _followUps->Refresh(purchase->InnerId));
    }
    End(purchase);
}

// Goes on waiting for what this player has paid for and not got yet, also in an earlier run.
void RuStorePurchasesService::BeginPlayer()
{
    std::vector<Purchase> remembered;
    // Text that can't be read leaves the list empty and is logged; the start goes on.
    try {
        const auto text = _preferences->GetString(AWAITED_KEY);
        remembered = Json::Read<std::vector<Purchase>>(text).value_or(std::vector<Purchase>());
    } catch (const JsonError& error) {
        Log::Error(QString("") + error.what());
    }
    // The balances are left out of the comparison: HasCome replaces them with each look, so the
    // same purchase could differ in them.
    const auto key = [](const Purchase& one) { return std::tie(one.Player, one.InnerId, one.Id); };
    for (const auto& purchase : remembered)
        if (std::ranges::find(_awaited, key(purchase), key) != _awaited.end())
            _progress->Resume(purchase.InnerId);
        else
            Forget(WaitForCredit(_awaited.insert(_awaited.end(), purchase)));
}

// Replaces the saved list with the entries of the present player alone. Those of another player
// stay in _awaited but aren't written.
void RuStorePurchasesService::Remember() const
{
    std::vector<Purchase> own;
    std::ranges::copy_if(_awaited, std::back_inserter(own), [this](const auto& one) { return IsBuyerHere(one); });
    _preferences->SetString(AWAITED_KEY, Json::Write(own));
}

Task<bool> RuStorePurchasesService::WaitPurchaseStatusConfirmedAsync(QString purchaseId)
{
    // The first 60 readings come every 2 seconds, the other 60 every 30. A reading that throws
    // counts as one of them and is followed by the same pause.
    for (int i = 0; i < WAIT_PURCHASE_STATUS_CONFIRMED_MAX_ATTEMPTS + MostLateAttempts; ++i) {
        try {
            const auto now = co_await _ruStore->GetPurchase(purchaseId);
            if (now.Status == RuStorePurchaseStatus::CONFIRMED)
                co_return true;
            const bool isUnpaid = now.Status == RuStorePurchaseStatus::INVOICE_CREATED;
            // An invoice nobody has paid gets only the quick readings, about two minutes. One that
            // is paid or processing is followed through the slow ones too.
            if (IsOver(now.Status) || (isUnpaid && i >= WAIT_PURCHASE_STATUS_CONFIRMED_MAX_ATTEMPTS))
                co_return false;
        } catch (const RuStoreError& error) {
            OnRuStorePaymentException(error);
        }
        co_await Delay(
            i < WAIT_PURCHASE_STATUS_CONFIRMED_MAX_ATTEMPTS ? WAIT_PURCHASE_STATUS_CONFIRMED_DELAY_SECONDS : LateDelay);
    }
    co_return false;
}

// Others may play meanwhile. Of a purchase without an id nobody knows whether it was paid.
Task<> RuStorePurchasesService::WaitChangingCurrency(Awaited purchase)
{
    // Together with the first ten this makes 10 rounds without an id, 70 for an offer and 20 for
    // anything else.
    const int most = purchase->Id.isEmpty() ? 0 : IsOffer(*purchase) ? MostLateAttempts : MostLateAttemptsForCurrency;
    co_await NextFrame(); // after a new start the balances come right behind the player's id
    for (int i = 0; i < WAIT_CHANGING_CURRENCY_MAX_ATTEMPTS + most; ++i) {
        if (IsBuyerHere(*purchase) && co_await HasCome(purchase))
            co_return;
        // Each change is looked at alone: what is spent right after the credit would hide it.
        const auto end = FrameLoop::Current().RealTime() +
                         (i < WAIT_CHANGING_CURRENCY_MAX_ATTEMPTS ? WAIT_CHANGING_CURRENCY_DELAY_SECONDS : LateDelay);
        const auto hasChanged = [&] {
            return IsBuyerHere(*purchase) && Purse::Of(*_currencyService) != purchase->Before;
        };
        // Ends at the first change of the balances or at the deadline, so a credit is looked at in
        // the next round without sitting out the pause.
        co_await WaitUntil([&] { return hasChanged() || FrameLoop::Current().RealTime() >= end; }, LifeOf(*this));
        // If nothing has changed by the deadline, the account is read from the server, and the
        // next round sees what that brings.
        if (!hasChanged() && IsBuyerHere(*purchase))
            co_await OrLogged(_accountService->UpdateAccount());
    }
}

bool RuStorePurchasesService::IsOffer(const Purchase& purchase) const
{
    return _offers && _offers->IsOffer(purchase.InnerId);
}

// Whether the purchase was credited. An offer is over at the server then. Anything else is seen by the balances, though
// they don't tell which of several purchases has come.
Task<bool> RuStorePurchasesService::HasCome(Awaited purchase)
{
    // The present reading becomes the start for the next look, so a gain is counted only once:
    // after a look at 150, a later one at 150 shows a gain of 0.
    const auto now = Purse::Of(*_currencyService), before = std::exchange(purchase->Before, now);
    // The new starting balances are saved, so that after a restart the comparison goes on from
    // them.
    Remember();
    if (!IsOffer(*purchase))
        co_return now.HasGained(*_iapDataSettings->GetById(purchase->InnerId), before);
    co_await SettledWithin(FollowUpPatience, _followUps->Refresh(purchase->InnerId));
    // The buyer is checked again because the refresh took time. _offers can't be null here, since
    // IsOffer was true.
    co_return IsBuyerHere(*purchase) && _offers->IsOver(purchase->InnerId);
}

} // namespace Code
