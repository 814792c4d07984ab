#include "economy/purchases/WebShop.h"

#include "core/AppSignals.h"
#include "economy/ICurrencyService.h"
#include "economy/ISubscriptionsService.h"
#include "economy/purchases/PurchaseFollowUps.h"
#include "economy/purchases/PurchaseProgress.h"
#include "economy/purchases/PurchaseSounds.h"
#include "platform/AppLife.h"
#include "platform/Log.h"
#include "platform/SignalBus.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"

namespace Code {

void WebShop::Construct(WebBrowserScreen::OverlayFactory& browsers, IAppServerService& appServerService,
    IAccountService& accountService, ICurrencyService& currencyService, ISubscriptionsService* subscriptions,
    PurchaseFollowUps& followUps, PurchaseProgress& progress, PurchaseSounds& sounds, AppLife& life,
    SignalBus& signalBus)
{
    _browsers = &browsers;
    _appServerService = &appServerService;
    _accountService = &accountService;
    _currencyService = &currencyService;
    _subscriptionsService = subscriptions;
    _followUps = &followUps;
    _progress = &progress;
    _sounds = &sounds;
    _life = &life;
    _signalBus = &signalBus;
}

void WebShop::Initialize()
{
    _subscriptions +=
        _signalBus->Subscribe<RedirectToWebStoreSignal>([this](const RedirectToWebStoreSignal&) { Open(); });
    _subscriptions += _life->FocusChanged.Subscribe([this](bool isFocused) {
        if (isFocused && _page)
            Forget(LookBehindPage(), "WebShop");
    });
}

bool WebShop::Open()
{
    const auto player = _accountService->GetUId();
    if (player.isEmpty()) {
        Log::Error("[WebShop] Failed to get uid.");
        return false;
    }
    if (_page) {
        Log::Error("[WebShop] Web browser has already been created.");
        return true;
    }
    _before = Look();
    _page = &_browsers->Create();
    _closing = _page->HideWebBrowser.Subscribe([this] {
        _page = nullptr;
        const auto refresh = CloseWebBrowser();
        _progress->CoverDuring(refresh);
        Forget(refresh, "WebShop");
    });
    _page->Show(_appServerService->GetShopUrl() + "?uid=" + player);
    return true;
}

WebShop::Belongings WebShop::Look() const
{
    return {{_currencyService->softCurrencyProperty(), _currencyService->hardCurrencyProperty(),
                _currencyService->trophyCurrencyProperty()},
        _subscriptionsService && _subscriptionsService->IsSubscriptionActive()};
}

bool WebShop::IsRicher() const
{
    const auto now = Look();
    const bool hasMore = std::ranges::any_of(
        std::array{0, 1, 2}, [&](int currency) { return now.balances[currency] > _before.balances[currency]; });
    return hasMore || (now.hasSubscription && !_before.hasSubscription);
}

// The player has looked at the game again, maybe only to see whether it is still there.
Task<> WebShop::LookBehindPage()
{
    const auto page = _page;
    co_await Refresh();
    if (page && page == _page && IsRicher())
        page->Hide();
}

Task<> WebShop::CloseWebBrowser()
{
    co_await Refresh();
    if (IsRicher())
        _sounds->RingCoin();
}

Task<> WebShop::Refresh()
{
    co_await WhenAll(OrLogged(_accountService->UpdateAccount(), "WebShop"), _followUps->Refresh({}));
}

} // namespace Code
