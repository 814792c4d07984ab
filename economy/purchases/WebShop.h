#pragma once

#include "platform/FrameLoop.h"
#include "platform/Ref.h"
#include "server/browser/WebBrowserScreen.h"

#include <array>

namespace Code {

class AppLife;
class IAccountService;
class IAppServerService;
class ICurrencyService;
class ISubscriptionsService;
class PurchaseFollowUps;
class PurchaseProgress;
class PurchaseSounds;
class SignalBus;

// The shop in the player's browser. What is bought there the server tells when the player comes back.
class WebShop : public IInitializable
{
public:
    void Construct(WebBrowserScreen::OverlayFactory& browsers, IAppServerService& appServerService,
        IAccountService& accountService, ICurrencyService& currencyService, ISubscriptionsService* subscriptions,
        PurchaseFollowUps& followUps, PurchaseProgress& progress, PurchaseSounds& sounds, AppLife& life,
        SignalBus& signalBus);
    void Initialize() override;

    // False when nobody is logged in.
    bool Open();

private:
    struct Belongings
    {
        std::array<int, 3> balances;
        bool hasSubscription;
    };
    Belongings Look() const;
    bool IsRicher() const;

    Task<> LookBehindPage();
    Task<> CloseWebBrowser();
    Task<> Refresh();

    WebBrowserScreen::OverlayFactory* _browsers = nullptr;
    IAppServerService* _appServerService = nullptr;
    IAccountService* _accountService = nullptr;
    ICurrencyService* _currencyService = nullptr;
    ISubscriptionsService* _subscriptionsService = nullptr;
    PurchaseFollowUps* _followUps = nullptr;
    PurchaseProgress* _progress = nullptr;
    PurchaseSounds* _sounds = nullptr;
    AppLife* _life = nullptr;
    SignalBus* _signalBus = nullptr;

    Ref<WebBrowserScreen> _page;
    Belongings _before{};
    Subscriptions _subscriptions;
    Subscription _closing;
};

} // namespace Code
