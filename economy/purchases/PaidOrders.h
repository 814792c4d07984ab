#pragma once

#include "economy/purchases/VerificationResult.h"
#include "platform/services/IMobileStore.h"

#include <map>
#include <set>

namespace Code {

struct AppSettingsConfig;
struct IAPDataSettings;
class AuthUserPrefs;
class IAccountService;
class Preferences;
class PurchaseProgress;
class PurchaseVerificationService;
class SignalBus;

// The orders that the store has been paid for. Each is credited by the server, to whoever bought it, then confirmed to
// the store, then told as a success: in this order, whenever the game was ended in between. The store keeps what isn't
// confirmed.
class PaidOrders
{
public:
    void Construct(IMobileStore& store, PurchaseVerificationService& verification, IAccountService& accountService,
        AuthUserPrefs& userPrefs, PurchaseProgress& progress, SignalBus& signalBus, const IAPDataSettings& products,
        const AppSettingsConfig& settings, Preferences& preferences);

    // Takes over the orders that the store lists as paid, but not confirmed.
    void Found(const IMobileStore::Orders& pending);
    // Ordered, but somebody else has to agree first, or the money comes later. Until then the store doesn't list it.
    void Defer(const StoreOrder& order);
    // Whether it is another player's order of this product that the store still keeps open.
    bool IsAnothers(const QString& storeId) const;
    // An order that the player has just paid for.
    Task<> Deliver(StoreOrder order);
    // Ends when each of those left is credited, refused, or waits for a buyer who isn't here.
    Task<> DeliverAll();

private:
    struct Delivery
    {
        StoreOrder Order;
        std::optional<Task<>> Running{};
    };
    Task<> Deliver(Delivery& delivery, bool isJustBought);
    Task<> Credit(StoreOrder order, bool isJustBought);
    // None when the buyer isn't here.
    Task<std::optional<VerificationResult>> AskUntilClear(StoreOrder order, bool isJustBought);
    bool IsBuyerHere(const StoreOrder& order) const { return IsHere(order.AccountMark); }
    bool IsHere(const QString& buyer) const;
    QString GetInnerId(const StoreOrder& order) const;
    void Confirm(const StoreOrder& order);

    IMobileStore* _store = nullptr;
    PurchaseVerificationService* _verification = nullptr;
    IAccountService* _accountService = nullptr;
    AuthUserPrefs* _userPrefs = nullptr;
    PurchaseProgress* _progress = nullptr;
    SignalBus* _signalBus = nullptr;
    const IAPDataSettings* _products = nullptr;
    const AppSettingsConfig* _settings = nullptr;
    Preferences* _preferences = nullptr;

    std::map<QString, Delivery> _left; // by transaction, or by receipt
    std::set<QString> _confirmed;      // in this run
};

} // namespace Code
