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
class ITimersService;
class Preferences;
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
        ITimersService& timersService, PurchaseFollowUps& followUps, PurchaseProgress& progress, PurchaseSounds& sounds,
        AppLife& life, SignalBus& signalBus, Preferences& preferences);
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
    // How long the newcomer's offer still runs; nothing without an answer.
    Task<std::optional<Seconds>> GetNewbieTime();
    Task<> NoteNewbieOffer();
    Task<> CheckNewbiePurchase();

    WebBrowserScreen::OverlayFactory* _browsers = nullptr;
    IAppServerService* _appServerService = nullptr;
    IAccountService* _accountService = nullptr;
    ICurrencyService* _currencyService = nullptr;
    ISubscriptionsService* _subscriptionsService = nullptr;
    ITimersService* _timersService = nullptr;
    PurchaseFollowUps* _followUps = nullptr;
    PurchaseProgress* _progress = nullptr;
    PurchaseSounds* _sounds = nullptr;
    AppLife* _life = nullptr;
    SignalBus* _signalBus = nullptr;
    Preferences* _preferences = nullptr;

    Ref<WebBrowserScreen> _page;
    Belongings _before{};
    Seconds _newbieUntil{}; // real time of the frame loop
    Subscriptions _subscriptions;
    Subscription _closing;
};

} // namespace Code
