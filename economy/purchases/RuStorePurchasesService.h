#pragma once

#include "economy/purchases/IPurchasesService.h"
#include "economy/purchases/Purse.h"
#include "platform/Container.h"
#include "platform/services/IRuStorePay.h"
#include "save/IPlayerMemory.h"

#include <list>
#include <map>

namespace Code {

struct IAPDataSettings;
struct SoldOnce;
class IAccountService;
class ICurrencyService;
class IOffers;
class IPopupBuilderService;
class PlayerPreferences;
class PurchaseFollowUps;
class PurchaseProgress;
class SignalBus;

// Purchases in builds for RuStore. RuStore itself tells the game's server who has paid for what; here the account is
// read until the purchase is there. The device remembers what hasn't come yet, also when the game ends.
class RuStorePurchasesService : public IPurchasesService, public IPlayerMemory, public IInitializable
{
public:
    void Construct(IRuStorePay& ruStore, const IAPDataSettings& iapDataSettings, SignalBus& signalBus,
        IAccountService& accountService, ICurrencyService& currencyService, IPopupBuilderService& popupBuilderService,
        PurchaseProgress& progress, PurchaseFollowUps& followUps, PlayerPreferences& preferences, IOffers* offers,
        std::vector<SoldOnce*> soldOnce);
    void Initialize() override;
    void BeginPlayer() override;

    const Code::PurchaseInitializationStatus& PurchaseInitializationStatus() const override { return _status; }
    std::optional<ProductPriceData> GetProductPriceData(const QString& innerProductId) const override;
    void BuyProduct(const QString& innerProductId) override;
    Task<RestoreOutcome> RestorePurchases() override { return CheckActiveSubscriptions(); }
    Task<bool> CheckAndWaitPurchaseInitialization() override { return Finished(_status.IsInitialize); }
    Task<> CheckPendingOrders() override { return Finished(); }
    Task<RestoreOutcome> CheckActiveSubscriptions() override { return Finished(RestoreOutcome::NothingFound); }

    // "1990.00 ₽" becomes "1 990 ₽"; any other shape stays as it is.
    static QString ReformatPrice(const QString& amountLabel);

    struct Purchase
    {
        QString InnerId;
        QString Player;
        Purse Before; // what the player had when the balances were looked at last
        QString Id{}; // RuStore's; none as long as its sheet is open
    };

private:
    using Awaited = std::list<Purchase>::iterator;

    Task<> LoadProducts();
    Task<> Buy(Awaited purchase, QString storeId);
    Task<> OnPurchaseSuccessAsync(Awaited purchase, QString storeId);
    Task<> OnPurchaseCancelledAsync(Awaited purchase);
    Task<> WaitForCredit(Awaited purchase);
    void Remember() const;
    // False when nothing was paid after all, or nobody knows.
    Task<bool> WaitPurchaseStatusConfirmedAsync(QString purchaseId);
    Task<> WaitChangingCurrency(Awaited purchase);
    Task<bool> HasCome(Awaited purchase);
    void Fail(Awaited purchase);
    void End(Awaited purchase);
    bool IsOffer(const Purchase& purchase) const;
    bool IsBuyerHere(const Purchase& purchase) const;

    IRuStorePay* _ruStore = nullptr;
    const IAPDataSettings* _iapDataSettings = nullptr;
    SignalBus* _signalBus = nullptr;
    IAccountService* _accountService = nullptr;
    ICurrencyService* _currencyService = nullptr;
    IPopupBuilderService* _popupBuilderService = nullptr;
    PurchaseProgress* _progress = nullptr;
    PurchaseFollowUps* _followUps = nullptr;
    PlayerPreferences* _preferences = nullptr;
    IOffers* _offers = nullptr; // none where there are no such
    std::vector<SoldOnce*> _soldOnce;

    Code::PurchaseInitializationStatus _status;
    std::map<QString, RuStoreProduct> _productsDictionary; // by the game's own id
    bool _isBusy = false;
    std::list<Purchase> _awaited; // from the tap to the credit, of all players who were here
};
BOOST_DESCRIBE_STRUCT(RuStorePurchasesService::Purchase, (), (InnerId, Player, Before, Id))

} // namespace Code
