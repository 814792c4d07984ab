#include "economy/purchases/WebShop.h"

#include "core/AppSignals.h"
#include "economy/ICurrencyService.h"
#include "economy/ISubscriptionsService.h"
#include "economy/ITimersService.h"
#include "economy/purchases/AwardPurchaseRule.h"
#include "economy/purchases/PurchaseFollowUps.h"
#include "economy/purchases/PurchaseProgress.h"
#include "economy/purchases/PurchaseSounds.h"
#include "platform/AppLife.h"
#include "platform/Log.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"

namespace Code {

void WebShop::Construct(WebBrowserScreen::OverlayFactory& browsers, IAppServerService& appServerService,
    IAccountService& accountService, ICurrencyService& currencyService, ISubscriptionsService* subscriptions,
    ITimersService& timersService, PurchaseFollowUps& followUps, PurchaseProgress& progress, PurchaseSounds& sounds,
    AppLife& life, SignalBus& signalBus, Preferences& preferences)
{
    _browsers = &browsers;
    _appServerService = &appServerService;
    _accountService = &accountService;
    _currencyService = &currencyService;
    _subscriptionsService = subscriptions;
    _timersService = &timersService;
    _followUps = &followUps;
    _progress = &progress;
    _sounds = &sounds;
    _life = &life;
    _signalBus = &signalBus;
    _preferences = &preferences;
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
    _newbieUntil = {};
    Forget(NoteNewbieOffer(), "WebShop");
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
    co_await CheckNewbiePurchase();
}

Task<> WebShop::Refresh()
{
    co_await WhenAll(OrLogged(_accountService->UpdateAccount(), "WebShop"), _followUps->Refresh({}));
}

Task<std::optional<Seconds>> WebShop::GetNewbieTime()
{
    const auto timer = co_await _timersService->GetTimerStatus(TimerType::NewbiePackage);
    if (!timer)
        co_return std::nullopt;
    co_return timer->available ? 0s : Seconds(timer->nextAction.value_or(0) / 1000.);
}

Task<> WebShop::NoteNewbieOffer()
{
    const auto left = co_await GetNewbieTime();
    _newbieUntil = FrameLoop::Current().RealTime() + left.value_or(0s);
}

// The server ends the newcomer's offer with its purchase: it was bought when it is over before its time.
Task<> WebShop::CheckNewbiePurchase()
{
    if (FrameLoop::Current().RealTime() >= _newbieUntil || _preferences->GetInt(AwardPurchaseRule::NEWBIE_STATUS) == 1)
        co_return;
    const auto left = co_await GetNewbieTime();
    if (left && *left <= 0s && FrameLoop::Current().RealTime() < _newbieUntil)
        _signalBus->Fire(NewbiePurchaseSuccessFromOnlineSignal());
}

} // namespace Code
