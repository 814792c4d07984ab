#pragma once

#include "economy/purchases/Purse.h"
#include "platform/FrameLoop.h"
#include "platform/Ref.h"
#include "platform/Routine.h"
#include "server/browser/WebBrowserScreen.h"

namespace Code {

struct IAPDataSettings;
class AppLife;
class IAccountService;
class IAppServerService;
class ICurrencyService;
class ISubscriptionsService;
class PurchaseFollowUps;
class PurchaseProgress;
class PurchaseSounds;
class SignalBus;
class SoftCurrencyService;

// The shop in the player's browser. The server tells what was bought there, maybe minutes later. The shop's page stays
// open in the browser: each time when the player comes back from there they may have bought something, even if the game
// hasn't sent them there.
class WebShop : public IInitializable
{
public:
    void Construct(WebBrowserScreen::OverlayFactory& browsers, IAppServerService& appServerService,
        IAccountService& accountService, ICurrencyService& currencyService, SoftCurrencyService& coffee,
        ISubscriptionsService* subscriptions, PurchaseFollowUps& followUps, PurchaseProgress& progress,
        PurchaseSounds& sounds, AppLife& life, SignalBus& signalBus, const IAPDataSettings& products);
    void Initialize() override;

    // False when nobody is logged in.
    bool Open();

private:
    struct Belongings
    {
        Purse Currencies;
        double SubscriptionSeconds = -1; // not known yet
        Seconds SeenAt{};                // as WorldTime tells
        Seconds UntilNextCup{};

        // How many cups of coffee may have come by themselves between SeenAt and that moment, at most.
        int CupsRefilledBy(Seconds moment) const;
    };
    Belongings Look() const;
    // Whether so much has come since the last call that something must have been bought.
    bool HasSomethingCome();
    bool IsCustomerHere() const;

    // Ends with the first reading; the others go on for some minutes.
    Task<> WelcomeBack();
    Task<> WaitForPurchase(Task<> firstReading, std::stop_token overtaken);
    Task<> ReadAccount(std::stop_token overtaken);
    Task<> ReadAll();
    void TakePurchase();

    WebBrowserScreen::OverlayFactory* _browsers = nullptr;
    IAppServerService* _appServerService = nullptr;
    IAccountService* _accountService = nullptr;
    ICurrencyService* _currencyService = nullptr;
    SoftCurrencyService* _coffee = nullptr;
    ISubscriptionsService* _subscriptionsService = nullptr;
    PurchaseFollowUps* _followUps = nullptr;
    PurchaseProgress* _progress = nullptr;
    PurchaseSounds* _sounds = nullptr;
    AppLife* _life = nullptr;
    SignalBus* _signalBus = nullptr;
    const IAPDataSettings* _products = nullptr;

    Ref<WebBrowserScreen> _page; // the game's own, which waits for the player
    QString _customer;           // whom the shop has been opened for
    Belongings _before;
    Subscriptions _subscriptions;
    Subscription _closing;
    Routine _waiting;
};

} // namespace Code
