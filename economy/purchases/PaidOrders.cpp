/*
 * Takes paid orders to a confirmed and announced purchase. Found() and Deliver() put an order into
 * _left under its key, Credit() asks the server until the answer is clear, and Confirm() moves the
 * key on to _confirmed. An order that is refused, or whose buyer isn't here, stays in _left, so
 * the next DeliverAll() takes it up again. Deferred orders are only noted in the preferences,
 * until Found() or Deliver() gets the order itself.
 */
#include "economy/purchases/PaidOrders.h"

#include "economy/purchases/IAPDataSettings.h"
#include "economy/purchases/PurchaseProgress.h"
#include "economy/purchases/PurchaseSignals.h"
#include "economy/purchases/PurchaseVerificationService.h"
#include "platform/Log.h"
#include "platform/Preferences.h"
#include "platform/SignalBus.h"
#include "server/AuthUserPrefs.h"
#include "server/IAccountService.h"

namespace Code {

namespace {

constexpr Seconds FirstPause = 2s, LongestPause = 60s;
const QString DEFERRED_KEY = "deferred_order:"; // followed by the product's id; holds the buyer

QString ProductOf(const StoreOrder& order)
{
    return order.Items.empty() ? QString() : order.Items.front();
}

// Some stores give an order no transaction.
QString KeyOf(const StoreOrder& order)
{
    return order.TransactionId.isEmpty() ? order.Receipt : order.TransactionId;
}

} // namespace

void PaidOrders::Construct(IMobileStore& store, PurchaseVerificationService& verification,
    IAccountService& accountService, AuthUserPrefs& userPrefs, PurchaseProgress& progress, SignalBus& signalBus,
    const IAPDataSettings& products, const AppSettingsConfig& settings, Preferences& preferences)
{
    _store = &store;
    _verification = &verification;
    _accountService = &accountService;
    _userPrefs = &userPrefs;
    _progress = &progress;
    _signalBus = &signalBus;
    _products = &products;
    _settings = &settings;
    _preferences = &preferences;
}

void PaidOrders::Found(const IMobileStore::Orders& pending)
{
    for (const auto& order : pending) {
        // The note from Defer() has done its work; if it stayed, IsAnothers() would go on
        // reporting the product to other players.
        _preferences->DeleteKey(DEFERRED_KEY + ProductOf(order));
        if (_confirmed.contains(KeyOf(order)))
            _store->ConfirmPurchase(order); // it hasn't heard it
        else
            _left.try_emplace(KeyOf(order), Delivery{order});
    }
}

void PaidOrders::Defer(const StoreOrder& order)
{
    _preferences->SetString(DEFERRED_KEY + ProductOf(order), order.AccountMark);
    // Written out at once, as the order may be settled only in a later run.
    _preferences->Save();
}

bool PaidOrders::IsAnothers(const QString& storeId) const
{
    const auto isAnothers = [&](const StoreOrder& order) { return ProductOf(order) == storeId && !IsBuyerHere(order); };
    // An empty buyer passes for any signed-in player. With nobody signed in, each product counts
    // as another's.
    return std::ranges::any_of(_left | std::views::values, isAnothers, &Delivery::Order) ||
           !IsHere(_preferences->GetString(DEFERRED_KEY + storeId));
}

Task<> PaidOrders::Deliver(StoreOrder order)
{
    // Copied out first, because the order is moved into the list below.
    const auto id = KeyOf(order);
    _preferences->DeleteKey(DEFERRED_KEY + ProductOf(order));
    if (_confirmed.contains(id)) { // the store hasn't heard it
        _store->ConfirmPurchase(order);
        return Finished();
    }
    return Deliver(_left.try_emplace(id, Delivery{std::move(order)}).first->second, true);
}

Task<> PaidOrders::DeliverAll()
{
    std::vector<Task<>> deliveries;
    for (auto& [id, delivery] : _left)
        deliveries.push_back(Deliver(delivery, false));
    return WhenAll(std::move(deliveries));
}

// One at a time for each order; who comes later waits for it. The server's word is always awaited before an order is
// confirmed and leaves the list.
Task<> PaidOrders::Deliver(Delivery& delivery, bool isJustBought)
{
    if (IsBuyerHere(delivery.Order))
        _progress->Resume(GetInnerId(delivery.Order));
    // A running task is shared, and then isJustBought of the later call has no effect. A finished
    // one is replaced, which gives an order still in the list another try.
    if (!delivery.Running || delivery.Running->IsDone())
        delivery.Running = Credit(delivery.Order, isJustBought);
    return *delivery.Running;
}

// Takes the order by value: Confirm() erases the Delivery it came from while this coroutine still
// reads it.
Task<> PaidOrders::Credit(StoreOrder order, bool isJustBought)
{
    const auto result = co_await AskUntilClear(order, isJustBought);
    if (!result)
        co_return Log::Info("An order waits for its buyer.");
    const auto innerId = GetInnerId(order);
    if (IsCredited(*result))
        Confirm(order);
    // The player may have changed while the server was asked. The order is confirmed all the same,
    // but busy marks and signals concern only the player who is here now.
    if (!IsBuyerHere(order))
        co_return;
    _progress->End(innerId);
    if (IsCredited(*result))
        _signalBus->Fire(PurchaseSuccessSignal{innerId, ProductOf(order), order.TransactionId});
    else if (isJustBought)
        _signalBus->Fire(PurchaseFailedSignal{PurchaseFailureError::Unknown});
}

Task<std::optional<VerificationResult>> PaidOrders::AskUntilClear(StoreOrder order, bool isJustBought)
{
    // Pauses run 2, 4, 8, 16, 32 and then 60 seconds each time, as 64 is cut to the longest. There
    // is no last try. The buyer is checked anew in each round, since the player may change during
    // a pause.
    for (auto pause = FirstPause;; pause = std::min(2 * pause, LongestPause)) {
        if (!IsBuyerHere(order))
            co_return std::nullopt;
        const auto result = co_await _verification->PurchaseVerification(order, isJustBought);
        if (!IsUnclear(result))
            co_return result;
        co_await DelayRealtime(pause);
    }
}

bool PaidOrders::IsHere(const QString& buyer) const
{
    const auto player = _accountService->GetUId();
    // An order without a mark goes to whoever is signed in, and so does one whose buyer has left
    // for good.
    return !player.isEmpty() && (buyer.isEmpty() || buyer == player || _userPrefs->HasLeftForGood(buyer));
}

QString PaidOrders::GetInnerId(const StoreOrder& order) const
{
    return _products->GetInnerIdByStoreId(ProductOf(order), _settings->ReleaseStoreName).value_or(QString());
}

void PaidOrders::Confirm(const StoreOrder& order)
{
    // Once the key is in _confirmed, an order that turns up again in this run is only confirmed
    // again, without asking the server. The argument must not refer into _left, as it is used
    // after the erase.
    _left.erase(KeyOf(order));
    _confirmed.insert(KeyOf(order));
    _store->ConfirmPurchase(order);
}

} // namespace Code
