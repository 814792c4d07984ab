/*
 * Sends the logged-in player to the web shop and learns by comparison whether something was bought
 * there. A snapshot of what the player has is kept in _before; after each return the account is
 * read again and again until a new snapshot shows more than time alone could have brought. Closing
 * the game's own page and getting the focus back both lead into the same wait, and a newer wait
 * overtakes the older one. All of it holds for the player who opened the shop, and stops when
 * another account is in use.
 */
#include "economy/purchases/WebShop.h"

#include "core/AppSignals.h"
#include "economy/ICurrencyService.h"
#include "economy/ISubscriptionsService.h"
#include "economy/SoftCurrencyService.h"
#include "economy/purchases/IAPDataSettings.h"
#include "economy/purchases/PurchaseFollowUps.h"
#include "economy/purchases/PurchaseProgress.h"
#include "economy/purchases/PurchaseSounds.h"
#include "platform/AppLife.h"
#include "platform/Log.h"
#include "platform/MachineSleep.h"
#include "platform/SignalBus.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"

namespace Code {

namespace {

constexpr Seconds LongestWait = 3min;
constexpr Seconds FirstPauseInShop = 2s, LongestPauseInShop = 30s;
// In seconds. The remaining time must grow by at least this much to count as a purchase.
constexpr double ShortestSubscription = 3600;
// Taken as the quickest refill, so that the number of free cups comes out too high rather than too
// low.
constexpr Seconds ShortestRefill = 1min;

} // namespace

void WebShop::Construct(WebBrowserScreen::OverlayFactory& browsers, IAppServerService& appServerService,
    IAccountService& accountService, ICurrencyService& currencyService, SoftCurrencyService& coffee,
    ISubscriptionsService* subscriptions, PurchaseFollowUps& followUps, PurchaseProgress& progress,
    PurchaseSounds& sounds, AppLife& life, SignalBus& signalBus, const IAPDataSettings& products)
{
    _browsers = &browsers;
    _appServerService = &appServerService;
    _accountService = &accountService;
    _currencyService = &currencyService;
    _coffee = &coffee;
    _subscriptionsService = subscriptions;
    _followUps = &followUps;
    _progress = &progress;
    _sounds = &sounds;
    _life = &life;
    _signalBus = &signalBus;
    _products = &products;
}

void WebShop::Initialize()
{
    _subscriptions +=
        _signalBus->Subscribe<RedirectToWebStoreSignal>([this](const RedirectToWebStoreSignal&) { Open(); });
    // Leaving takes a fresh snapshot, so what was earned in the game since the last one isn't
    // mistaken for a purchase. Before the first Open there is no customer, and nothing happens.
    _subscriptions += _life->FocusChanged.Subscribe([this](bool isFocused) {
        if (IsCustomerHere())
            isFocused ? void(WelcomeBack()) : void(_before = Look());
    });
}

bool WebShop::Open()
{
    const auto player = _accountService->GetUId();
    if (player.isEmpty()) {
        Log::Error("Failed to get uid.");
        return false;
    }
    // The open page keeps its customer and its snapshot.
    if (_page) {
        Log::Error("Web browser has already been created.");
        return true;
    }
    _customer = player;
    _before = Look();
    _page = &_browsers->Create();
    // The progress cover lasts as long as the first reading, not for the minutes of waiting after
    // it.
    _closing = _page->HideWebBrowser.Subscribe([this] {
        _page = nullptr;
        _progress->CoverDuring(WelcomeBack());
    });
    _page->Show(_appServerService->GetShopUrl() + "?uid=" + player);
    return true;
}

bool WebShop::IsCustomerHere() const
{
    return !_customer.isEmpty() && _customer == _accountService->GetUId();
}

WebShop::Belongings WebShop::Look() const
{
    return {Purse::Of(*_currencyService),
        _subscriptionsService ? _subscriptionsService->RemainSeconds().Value() : Belongings().SubscriptionSeconds,
        WorldTime(), Seconds(double(_coffee->RemainMilliSeconds()) / 1000)};
}

// Zero until the next cup is due, then one more for each full ShortestRefill. With 30 s to the
// next cup and 150 s passed it is 1 + 120 / 60 = 3.
int WebShop::Belongings::CupsRefilledBy(Seconds moment) const
{
    const auto passed = moment - SeenAt;
    return passed < UntilNextCup ? 0 : 1 + int((passed - UntilNextCup) / ShortestRefill);
}

bool WebShop::HasSomethingCome()
{
    // The snapshot moves on with each call, so a gain is seen by one call and not again by the
    // next.
    const auto now = Look(), before = std::exchange(_before, now);
    // An unknown time is -1; without the first check, the first value loaded after it would look
    // like a new subscription.
    const bool isSubscribed =
        before.SubscriptionSeconds >= 0 && now.SubscriptionSeconds >= before.SubscriptionSeconds + ShortestSubscription;
    const bool isCoffeeBought = now.Currencies.Coffee - before.Currencies.Coffee > before.CupsRefilledBy(now.SeenAt);
    // Donuts or stars in a product are proof enough once its gain is there. A product with neither
    // counts when more coffee came than could have refilled by itself.
    return isSubscribed || std::ranges::any_of(_products->Items, [&](const SKUData& product) {
        return !product.OnlineStoreSKU.isEmpty() && now.Currencies.HasGained(product, before.Currencies) &&
               (isCoffeeBought || product.Donuts + product.Stars > 0);
    });
}

// The game's own page stays until something was bought: the player may only have looked in.
Task<> WebShop::WelcomeBack()
{
    const auto overtaken = _waiting.Restart();
    // One reading serves both: the caller gets it to wait for, and WaitForPurchase starts
    // comparing when it is done.
    const auto reading = ReadAll();
    Forget(WaitForPurchase(reading, overtaken));
    return reading;
}

Task<> WebShop::WaitForPurchase(Task<> firstReading, std::stop_token overtaken)
{
    co_await firstReading;
    ThrowIfStopped(overtaken);
    const auto end = FrameLoop::Current().RealTime() + LongestWait;
    // The first look comes right after the first reading, then the pauses are 2, 4, 8, 16, 30, 30
    // s and so on. The time limit is checked after the look, so the last reading is still
    // compared.
    for (auto pause = FirstPauseInShop; IsCustomerHere() && !HasSomethingCome();
        pause = std::min(2 * pause, LongestPauseInShop))
    {
        if (FrameLoop::Current().RealTime() >= end)
            co_return;
        co_await DelayRealtime(pause, overtaken);
        co_await ReadAccount(overtaken);
    }
    // The loop also ends when the account has changed, and then nothing may be celebrated.
    if (IsCustomerHere())
        TakePurchase();
}

Task<> WebShop::ReadAccount(std::stop_token overtaken)
{
    const bool canSubscribe = _subscriptionsService && (_subscriptionsService->SubscriptionAvailable() ||
                                                           _subscriptionsService->IsSubscriptionActive());
    return OrLogged(canSubscribe ? _subscriptionsService->LoadDataAndCheckStoreAsync(false, true, overtaken)
                                 : _accountService->UpdateAccount());
}

Task<> WebShop::ReadAll()
{
    co_await WhenAll(OrLogged(_accountService->UpdateAccount()), _followUps->Refresh({}));
}

void WebShop::TakePurchase()
{
    _sounds->RingCoin();
    // Dropped before the page is hidden; otherwise hiding it could call WelcomeBack and start
    // another wait.
    _closing = {};
    if (const auto page = std::exchange(_page, {}))
        page->Hide();
    Forget(_followUps->Refresh({})); // they may have been read before it came
}

} // namespace Code
