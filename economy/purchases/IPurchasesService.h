#pragma once

#include "platform/Event.h"
#include "platform/Task.h"

#include <QString>

#include <optional>

namespace Code {

struct PurchaseInitializationStatus
{
    bool IsInitialize = false;       // products are there and can be bought
    bool IsPurchasesFetched = false; // so are the orders of earlier runs
    QString Reason{};                // why nothing can be bought

    bool IsStoreAway() const { return !IsInitialize && !Reason.isEmpty(); }
};

struct ProductPriceData
{
    QString LocalizedPriceString;
    QString IsoCurrencyCode;
};

// A product with all that is known of it, for those who show it elsewhere than in the store.
struct PurchaseProduct
{
    QString StoreId, InnerId, DefinitionId;
    double Price = 0;
    QString PriceWithSymbol, CurrencyType;
};

// What came of looking in the store for what was bought earlier.
enum class RestoreOutcome
{
    Restored,
    NothingFound,
    Failed // the store or the server didn't answer, or won't
};

// What is bought for real money, by the game's own ids ("donuts_30"). What came of it is told by the signals in
// PurchaseSignals.h.
class IPurchasesService
{
public:
    virtual ~IPurchasesService() = default;

    Event<const QString&> StartPurchasing; // the product's id, when a purchase begins
    Event<> InitializeEvent;               // the prices are there

    virtual const Code::PurchaseInitializationStatus& PurchaseInitializationStatus() const = 0;
    virtual std::optional<ProductPriceData> GetProductPriceData(const QString& innerProductId) const = 0;
    virtual void BuyProduct(const QString& innerProductId) = 0;
    virtual Task<RestoreOutcome> RestorePurchases() = 0;
    // Whether products can be bought. Waits for that, 15 seconds at most.
    virtual Task<bool> CheckAndWaitPurchaseInitialization() = 0;
    // Looks after the orders that were paid, but not yet credited, or not yet confirmed to the store.
    virtual Task<> CheckPendingOrders() = 0;
    // Tells the server of the subscriptions that run in the store.
    virtual Task<RestoreOutcome> CheckActiveSubscriptions() = 0;
};

} // namespace Code
