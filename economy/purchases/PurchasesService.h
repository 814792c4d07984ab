/*
 * Declares the service that sells through the store behind IMobileStore. BuyProduct returns at
 * once, and the outcome comes later through signals and the shared progress. Construct keeps plain
 * pointers, so what it is given has to outlive the service, and it must run before Initialize,
 * which subscribes and connects.
 */
#pragma once

#include "economy/purchases/IPurchasesService.h"
#include "economy/purchases/PurchaseSignals.h"
#include "platform/Container.h"
#include "platform/services/IMobileStore.h"

namespace Code {

struct AppSettingsConfig;
struct IAPDataSettings;
struct SoldOnce;
class AppActivityController;
class IAccountService;
class PaidOrders;
class PurchaseFollowUps;
class PurchaseProgress;
class PurchaseVerificationService;
class SignalBus;

// Purchases through the phone's own store.
class PurchasesService : public IPurchasesService, public IInitializable
{
public:
    void Construct(IMobileStore& store, PaidOrders& paidOrders, PurchaseVerificationService& verification,
        PurchaseProgress& progress, PurchaseFollowUps& followUps, IAccountService& accountService,
        AppActivityController& activity, SignalBus& signalBus, const IAPDataSettings& iapDataSettings,
        const AppSettingsConfig& settings, std::vector<SoldOnce*> soldOnce);
    void Initialize() override;

    // This refers to the live status, so what a caller sees through it changes as the store
    // answers.
    const Code::PurchaseInitializationStatus& PurchaseInitializationStatus() const override { return _status; }
    std::optional<ProductPriceData> GetProductPriceData(const QString& innerProductId) const override;
    void BuyProduct(const QString& innerProductId) override;
    Task<RestoreOutcome> RestorePurchases() override;
    Task<bool> CheckAndWaitPurchaseInitialization() override;
    Task<> CheckPendingOrders() override;
    Task<RestoreOutcome> CheckActiveSubscriptions() override;

    // The id is compared with those in the store's orders as it is, without a lookup in the
    // catalogue.
    bool IsSubscriptionCancelled(const QString& productId) const;

private:
    void ListenToStore();
    Task<> InitializeIAP();
    std::vector<ProductDefinition> GetProductDefinitions() const;
    Task<> FetchProductsLater();
    void OnProductsFetched();
    void OnPurchasesFetched(const IMobileStore::Orders& confirmed, const IMobileStore::Orders& pending);
    void OnPurchaseFailed(const QString& storeId, PurchaseFailureError error);
    Task<> BuyUnlessOver(QString innerProductId, QString sku, QString player);
    void Refuse(const QString& why);

    QString GetSKUById(const QString& innerId) const;
    QString GetInnerId(const StoreOrder& order) const;
    // The argument names the flag of _status to wait for, so one loop serves both flags.
    Task<bool> CheckAndWait(bool Code::PurchaseInitializationStatus::* what);
    std::optional<IMobileStore::Orders> FindActiveSubscriptionsFromStore() const;

    IMobileStore* _store = nullptr;
    PaidOrders* _paidOrders = nullptr;
    PurchaseVerificationService* _verification = nullptr;
    PurchaseProgress* _progress = nullptr;
    PurchaseFollowUps* _followUps = nullptr;
    IAccountService* _accountService = nullptr;
    AppActivityController* _activity = nullptr;
    SignalBus* _signalBus = nullptr;
    const IAPDataSettings* _iapDataSettings = nullptr;
    const AppSettingsConfig* _settings = nullptr;
    // Asked before each purchase whether the product is already over.
    std::vector<SoldOnce*> _soldOnce;

    // The flags tell what has been reached; a Reason that isn't empty ends the waiting for them.
    Code::PurchaseInitializationStatus _status;
    // Replaced as a whole by each successful fetch, and read only while IsPurchasesFetched is set.
    IMobileStore::Orders _confirmedOrders;
    // Being the last member it is destroyed first, before the state that the handlers reach
    // through this.
    Subscriptions _subscriptions;
};

} // namespace Code
