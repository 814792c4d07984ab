/*
 * Sells products through the phone's store and has paid orders delivered. Initialize subscribes to
 * the store's events and then connects; the connection leads to the products, these to the order
 * lists, and those to delivery by PaidOrders. BuyProduct marks the product busy in
 * PurchaseProgress, checks whether it is over and hands it to the store, whose answer comes back
 * as an event. Restoring goes its own way and verifies active subscriptions directly. _status
 * tells how far the start has come, and the waiting methods poll it.
 */
#include "economy/purchases/PurchasesService.h"

#include "core/AppActivityController.h"
#include "economy/purchases/IAPDataSettings.h"
#include "economy/purchases/PaidOrders.h"
#include "economy/purchases/PurchaseFollowUps.h"
#include "economy/purchases/PurchaseProgress.h"
#include "economy/purchases/PurchaseVerificationService.h"
#include "economy/purchases/SoldOnce.h"
#include "platform/Log.h"
#include "platform/SignalBus.h"
#include "server/IAccountService.h"

namespace Code {

namespace {

constexpr int MAX_NUM_OF_ATTEMPTS = 10;
// Counted in rounds of one second each, so a wait gives up after about 15 seconds.
constexpr int WAITING_TIME = 15;
constexpr Seconds PauseAfterFailure = 15s;

// Converts by position, so the two enums have to keep the same order with the result one ahead:
// reason 0 becomes 1. Whatever lies beyond DuplicateTransaction becomes Unknown, so a new reason
// put before it needs its counterpart.
PurchaseFailureError ErrorOf(StoreFailure reason)
{
    return reason <= StoreFailure::DuplicateTransaction ? PurchaseFailureError(int(reason) + 1)
                                                        : PurchaseFailureError::Unknown;
}

} // namespace

void PurchasesService::Construct(IMobileStore& store, PaidOrders& paidOrders, PurchaseVerificationService& verification,
    PurchaseProgress& progress, PurchaseFollowUps& followUps, IAccountService& accountService,
    AppActivityController& activity, SignalBus& signalBus, const IAPDataSettings& iapDataSettings,
    const AppSettingsConfig& settings, std::vector<SoldOnce*> soldOnce)
{
    _store = &store;
    _paidOrders = &paidOrders;
    _verification = &verification;
    _progress = &progress;
    _followUps = &followUps;
    _accountService = &accountService;
    _activity = &activity;
    _signalBus = &signalBus;
    _iapDataSettings = &iapDataSettings;
    _settings = &settings;
    _soldOnce = std::move(soldOnce);
}

void PurchasesService::Initialize()
{
    // The listeners have to be there before InitializeIAP connects, or an early answer of the
    // store would go unheard.
    ListenToStore();
    const auto checkAgain = [this] { Forget(CheckPendingOrders()); };
    _subscriptions += _activity->PauseEvent.Subscribe([=](bool isPaused) {
        if (!isPaused)
            checkAgain();
    });
    // Orders may be waiting for a player to be known, so a new id starts a check. An empty one
    // means that nobody is there.
    _subscriptions += _accountService->userIdProperty().Watch([=](const QString& player) {
        if (!player.isEmpty())
            checkAgain();
    });
    Forget(InitializeIAP());
}

void PurchasesService::ListenToStore()
{
    const auto logError = [](const char* what) {
        return [=](const QString& message) { Log::Error(QString("%1: %2").arg(what, message)); };
    };
    _subscriptions += _store->Connected.Subscribe([] { Log::Info("Store connected."); });
    _subscriptions += _store->Disconnected.Subscribe(logError("OnStoreDisconnected"));
    _subscriptions += _store->ProductsFetched.Subscribe([this] { OnProductsFetched(); });
    // Each failed fetch plans the next after a pause, with no limit on the number of tries.
    _subscriptions +=
        _store->ProductsFetchFailed.Subscribe([this, log = logError("OnProductsFetchFailed")](const QString& message) {
            log(message);
            Forget(FetchProductsLater());
        });
    _subscriptions += _store->PurchasesFetched.Subscribe(
        [this](const auto& confirmed, const auto& pending) { OnPurchasesFetched(confirmed, pending); });
    _subscriptions += _store->PurchasesFetchFailed.Subscribe(
        [this, log = logError("OnPurchasesFetchFailed")](const QString& message) {
            log(message);
            // From now on CheckPendingOrders waits for the flag again, and asks for a new fetch if
            // it doesn't come in time.
            _status.IsPurchasesFetched = false;
        });
    _subscriptions += _store->PurchasePending.Subscribe([this](const StoreOrder& order) {
        // An order whose product isn't in the catalogue gives an empty id here, but it is
        // delivered all the same.
        _progress->AwaitCredit(GetInnerId(order));
        Forget(_paidOrders->Deliver(order));
    });
    _subscriptions += _store->PurchaseConfirmed.Subscribe([](const StoreOrder&) { Log::Info("Purchase confirmed."); });
    _subscriptions += _store->PurchaseDeferred.Subscribe([this](const StoreOrder& order) {
        Log::Info("Purchase deferred!");
        _paidOrders->Defer(order);
        // A deferred order may take long, so its products aren't kept busy for it: each ends as a
        // failure with the reason that a purchase is pending.
        for (const auto& product : order.Items)
            OnPurchaseFailed(product, PurchaseFailureError::StoreExistingPurchasePending);
    });
    _subscriptions += _store->PurchaseFailed.Subscribe([this](const QString& product, StoreFailure reason) {
        OnPurchaseFailed(product, ErrorOf(reason));
        if (reason == StoreFailure::ExistingPurchasePending || reason == StoreFailure::DuplicateTransaction)
            _store->FetchPurchases(); // an order that was never settled is in the way
    });
}

Task<> PurchasesService::InitializeIAP()
{
    auto products = GetProductDefinitions();
    if (products.empty()) {
        // While Reason is set, CheckAndWait stops at once and CheckPendingOrders does nothing, so
        // nobody waits for a store that isn't coming.
        _status.Reason = "This build sells nothing.";
        co_return;
    }
    _store->SetReconnectionAttempts(MAX_NUM_OF_ATTEMPTS);
    // Pending orders go to PaidOrders by way of OnPurchasesFetched, so the store is told not to
    // process them itself.
    _store->ProcessPendingOrdersOnPurchasesFetched(false);
    const auto connection = _store->Connect();
    // This only waits for the end, so that a failure can be noted in Reason, and so release
    // whoever waits, before Result is asked for.
    co_await Settled(connection);
    if (connection.IsFailed()) {
        _status.Reason = "There is no store.";
        connection.Result();
    }
    _store->FetchProducts(std::move(products));
}

// Products without an id for the present store are left out. With a store name other than
// GooglePlay or AppStore that is each of them, and InitializeIAP ends at the empty list.
std::vector<ProductDefinition> PurchasesService::GetProductDefinitions() const
{
    std::vector<ProductDefinition> products;
    for (const auto& product : _iapDataSettings->Items)
        if (const auto sku = GetSKUById(product.Id); !sku.isEmpty())
            products.push_back({sku, product.ProductType});
    return products;
}

Task<> PurchasesService::FetchProductsLater()
{
    co_await DelayRealtime(PauseAfterFailure);
    _store->FetchProducts(GetProductDefinitions());
}

void PurchasesService::OnProductsFetched()
{
    // Replaces the whole status: an earlier Reason is gone, and IsPurchasesFetched is back at its
    // default until the fetch below is answered. It comes before the event, so that listeners find
    // the service ready.
    _status = {.IsInitialize = true};
    InitializeEvent.TellAll("PurchasesService");
    _store->FetchPurchases();
}

void PurchasesService::OnPurchasesFetched(const IMobileStore::Orders& confirmed, const IMobileStore::Orders& pending)
{
    _confirmedOrders = confirmed;
    // The orders are handed over before the flag is set, since a waiting CheckPendingOrders takes
    // the flag to mean that they are there.
    _paidOrders->Found(pending);
    _status.IsPurchasesFetched = true;
    Forget(_paidOrders->DeliverAll()); // the store may have come late
}

// The store may tell of a purchase more than once, or long after it was deferred: the player hears of the first end.
void PurchasesService::OnPurchaseFailed(const QString& storeId, PurchaseFailureError error)
{
    // An id the catalogue doesn't know stands for itself; if nothing is busy under it, the failure
    // is passed over.
    const auto innerId = _iapDataSettings->GetInnerIdByStoreId(storeId, _settings->ReleaseStoreName).value_or(storeId);
    if (!_progress->IsBusy(innerId))
        return;
    _progress->End(innerId);
    const bool isInTheWay = error == PurchaseFailureError::StoreExistingPurchasePending;
    // Whether the order is another's is asked only when an existing purchase is in the way; for
    // other errors the flag is false.
    _signalBus->Fire(PurchaseFailedSignal{error, isInTheWay && _paidOrders->IsAnothers(storeId)});
}

// Empty means that the product can't be sold here. An unknown id is logged, a store without a case
// in the switch isn't.
QString PurchasesService::GetSKUById(const QString& innerId) const
{
    const auto* product = _iapDataSettings->GetById(innerId);
    if (!product) {
        Log::Error("note exit product = " + innerId);
        return {};
    }
    switch (_settings->ReleaseStoreName) {
    case StoreName::GooglePlay: return product->GoogleSKU;
    case StoreName::AppStore: return product->AppleSKU;
    default: return {};
    }
}

// The first item stands for the whole order; an order without items gives an empty id.
QString PurchasesService::GetInnerId(const StoreOrder& order) const
{
    return order.Items.empty() ? QString()
                               : _iapDataSettings->GetInnerIdByStoreId(order.Items.front(), _settings->ReleaseStoreName)
                                     .value_or(QString());
}

std::optional<ProductPriceData> PurchasesService::GetProductPriceData(const QString& innerProductId) const
{
    if (innerProductId.isEmpty())
        return {};
    const auto sku = GetSKUById(innerProductId);
    if (const auto product = _store->GetProductById(sku))
        return ProductPriceData{product->LocalizedPriceString, product->IsoCurrencyCode};
    Log::Error("Failed to receive the product by id: " + sku);
    return {};
}

void PurchasesService::BuyProduct(const QString& innerProductId)
{
    const auto sku = GetSKUById(innerProductId);
    if (sku.isEmpty())
        return Log::Error("Failed to receive the product id by inner id: " + innerProductId);
    if (_progress->IsBusy(innerProductId))
        return;
    const auto player = _accountService->GetUId();
    if (player.isEmpty())
        return Refuse("Nobody is there to buy it for.");

    // Marked before the asynchronous check, so that a second tap during it finds the product busy
    // and is dropped.
    _progress->Begin(innerProductId);
    Forget(BuyUnlessOver(innerProductId, sku, player));
}

// The strings are taken by value, since the coroutine goes on after BuyProduct has returned and
// its references may be gone.
Task<> PurchasesService::BuyUnlessOver(QString innerProductId, QString sku, QString player)
{
    const bool isOver = co_await IsOver(_soldOnce, innerProductId);
    const bool isWanted = _progress->IsBusy(innerProductId); // else an earlier order of it was credited meanwhile
    // Both may have changed during the wait above, so they are looked at again before the store is
    // asked for money.
    if (player != _accountService->GetUId() || !isWanted)
        co_return;
    // What is already over isn't told as a failure: the product is freed and the account read
    // again.
    if (isOver) {
        _progress->End(innerProductId);
        co_return co_await _accountService->UpdateAccount(); // with what it has brought
    }
    StartPurchasing.TellAll("PurchasesService", innerProductId);
    try {
        _store->PurchaseProduct(sku, player);
    } catch (const std::exception& error) {
        // A call that throws may bring no event, so the failure takes the same way as one reported
        // by the store. That is why the sku is passed and not the inner id.
        Log::Error(error.what());
        OnPurchaseFailed(sku, PurchaseFailureError::Unknown);
    }
}

// The account hasn't been read yet: the next tap finds it, unless the server is away.
void PurchasesService::Refuse(const QString& why)
{
    Log::Error(why);
    Forget(_accountService->UpdateAccount());
    _signalBus->Fire(PurchaseFailedSignal{PurchaseFailureError::Unknown});
}

// Polls once a second until the chosen flag is set, Reason is filled or the time is up. It returns
// the flag itself, so a wait that was cut short gives false. A flag that comes during the third
// second gives true after about three.
Task<bool> PurchasesService::CheckAndWait(bool Code::PurchaseInitializationStatus::* what)
{
    for (int waited = 0; !(_status.*what) && _status.Reason.isEmpty() && waited < WAITING_TIME; ++waited)
        co_await Delay(1s);
    co_return _status.*what;
}

Task<bool> PurchasesService::CheckAndWaitPurchaseInitialization()
{
    if (!_status.IsInitialize)
        Log::Info("Waiting for the purchase service to initialize.");
    return CheckAndWait(&Code::PurchaseInitializationStatus::IsInitialize);
}

Task<> PurchasesService::CheckPendingOrders()
{
    if (!_status.Reason.isEmpty())
        co_return;
    if (!co_await CheckAndWait(&Code::PurchaseInitializationStatus::IsPurchasesFetched)) {
        Log::Error("The process of fetching purchases has't been completed successfully.");
        // The new fetch isn't waited for: its answer reaches OnPurchasesFetched, which delivers
        // the orders by itself.
        if (_status.IsInitialize) // for the next time
            _store->FetchPurchases();
        co_return;
    }
    co_await _paidOrders->DeliverAll();
}

Task<RestoreOutcome> PurchasesService::RestorePurchases()
{
    if (!_status.IsInitialize) {
        Log::Error("Service isn't initialized.");
        co_return RestoreOutcome::Failed;
    }
    // Turns the store's callback into a task that can be awaited. The callback holds its own copy
    // of the source.
    const TaskSource<bool> restored;
    _store->RestoreTransactions([restored](bool isSuccess, const QString& message) {
        // A message counts as a failure even when the store reports success.
        const bool isRestored = isSuccess && message.isEmpty();
        if (!isRestored)
            Log::Error("Restore transactions finished with error: " + message + ".");
        restored.Finish(isRestored);
    });
    if (!co_await restored.GetTask())
        co_return RestoreOutcome::Failed;
    co_return co_await CheckActiveSubscriptions();
}

Task<RestoreOutcome> PurchasesService::CheckActiveSubscriptions()
{
    const auto orders = FindActiveSubscriptionsFromStore();
    // No value means that the orders aren't known, which is a failure. An empty list is an answer:
    // there is nothing to restore.
    if (!orders)
        co_return RestoreOutcome::Failed;
    if (orders->empty())
        co_return RestoreOutcome::NothingFound;
    // The first credited order ends the search: if the first of three is rejected and the second
    // credited, the third isn't sent. A rejected one shows no popup, since the flag is false.
    for (const auto& order : *orders) {
        const auto result = co_await _verification->PurchaseVerification(order, false);
        if (!IsCredited(result))
            continue;
        co_await _followUps->Refresh({}); // without its id: it may be another player's, so nobody waits for it
        Log::Info("Sent the last confirmed subscription!");
        co_return RestoreOutcome::Restored;
    }
    Log::Error("Failed to pass verification.");
    co_return RestoreOutcome::Failed;
}

// Works on the last fetched list and asks the store for nothing. Without a finished fetch it gives
// no value, so that callers can tell that from an empty list.
std::optional<IMobileStore::Orders> PurchasesService::FindActiveSubscriptionsFromStore() const
{
    if (!_status.IsPurchasesFetched) {
        Log::Error("The process of fetching purchases has't been completed successfully.");
        return {};
    }
    IMobileStore::Orders active;
    std::ranges::copy_if(_confirmedOrders, std::back_inserter(active), [](const StoreOrder& order) {
        // One active subscription is enough to take the whole order.
        return std::ranges::any_of(order.PurchasedProducts, [](const PurchasedProduct& product) {
            return product.Subscription && product.Subscription->IsSubscribed == true;
        });
    });
    return active;
}

bool PurchasesService::IsSubscriptionCancelled(const QString& productId) const
{
    // Only orders with an active subscription are searched, and the first product with this id
    // decides. An id that isn't among them gives false, and so does a list that hasn't been
    // fetched.
    for (const auto& order : FindActiveSubscriptionsFromStore().value_or(IMobileStore::Orders()))
        for (const auto& product : order.PurchasedProducts)
            if (product.Id == productId)
                return product.Subscription && product.Subscription->IsCancelled == true;
    return false;
}

} // namespace Code
