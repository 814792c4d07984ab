#pragma once

#include "platform/Event.h"
#include "platform/Task.h"

#include <QString>

#include <boost/describe.hpp>

namespace Code {

BOOST_DEFINE_ENUM_CLASS(ProductType, Consumable, NonConsumable, Subscription)
BOOST_DEFINE_ENUM_CLASS(StoreFailure, PurchasingUnavailable, ExistingPurchasePending, ProductUnavailable,
    SignatureInvalid, UserCancelled, PaymentDeclined, DuplicateTransaction, ValidationFailure, StoreNotConnected,
    PurchaseMissing, Unknown)

struct ProductDefinition
{
    QString Id;
    ProductType Type = ProductType::Consumable;
};

struct StoreProduct
{
    QString Id;
    QString LocalizedPriceString; // with its currency's sign
    QString IsoCurrencyCode;
};

// Each is empty where the store doesn't tell.
struct StoreSubscription
{
    std::optional<bool> IsSubscribed, IsCancelled;
};

struct PurchasedProduct
{
    QString Id;
    std::optional<StoreSubscription> Subscription; // only of subscriptions
};

// Apple's store signs what was bought instead of writing a receipt.
struct AppleOrderInfo
{
    QString JwsRepresentation;
    QString StoreName;
};

struct StoreOrder
{
    QString TransactionId;
    QString Receipt;            // JSON; never to be logged
    QString AccountMark;        // as it was given with the purchase
    std::vector<QString> Items; // ids of products
    std::vector<PurchasedProduct> PurchasedProducts;
    std::optional<AppleOrderInfo> Apple{};
};

// The purchases of the phone's own store, as far as the game uses them. An order is paid when it is pending; the store
// keeps it, also over restarts, until it is confirmed. Events come on the main thread.
class IMobileStore
{
public:
    using Orders = std::vector<StoreOrder>;

    virtual ~IMobileStore() = default;

    Event<> Connected;
    Event<const QString&> Disconnected; // why
    Event<> ProductsFetched;
    Event<const QString&> ProductsFetchFailed;
    Event<const Orders&, const Orders&> PurchasesFetched; // confirmed and pending ones
    Event<const QString&> PurchasesFetchFailed;
    Event<const StoreOrder&> PurchasePending;
    Event<const StoreOrder&> PurchaseConfirmed;
    Event<const StoreOrder&> PurchaseDeferred;          // somebody else has to agree first, or pays later
    Event<const QString&, StoreFailure> PurchaseFailed; // a product's id

    virtual void SetReconnectionAttempts(int most) = 0;
    // Whether orders that are found by FetchPurchases are told one by one too.
    virtual void ProcessPendingOrdersOnPurchasesFetched(bool value) = 0;
    // Throws when there is no store.
    virtual Task<> Connect() = 0;
    virtual void FetchProducts(std::vector<ProductDefinition> products) = 0;
    virtual void FetchPurchases() = 0;
    // Shows the player the store's own sheet. The mark comes back with the order.
    virtual void PurchaseProduct(const QString& id, const QString& accountMark) = 0;
    virtual void ConfirmPurchase(const StoreOrder& order) = 0;
    virtual void RestoreTransactions(std::function<void(bool, const QString&)> onCompleted) = 0;
    virtual std::optional<StoreProduct> GetProductById(const QString& id) const = 0;
};

} // namespace Code
