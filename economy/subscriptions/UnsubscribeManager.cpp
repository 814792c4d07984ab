/*
 * Turns the renewal of a running subscription off or on from a single button. A click starts
 * ChangeRenewal, which asks the player, then either sends the change to the web shop or opens the
 * store's page, and at last compares the service's state with what was wanted to choose a message.
 * _isBusy lets one change run at a time, and _open keeps the question or page that has to be
 * closed with this object.
 */
#include "economy/subscriptions/UnsubscribeManager.h"

#include "economy/ISubscriptionsService.h"
#include "economy/subscriptions/SubscriptionPages.h"
#include "platform/AppLife.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "platform/StopAfter.h"
#include "ui/popups/IPopupBuilderService.h"

#include <QScopeGuard>

namespace Code {

namespace {

constexpr Seconds LongestCover = 10s; // what comes later counts when it comes
constexpr Seconds TimeForAnswer = 5s; // then the status is read: it tells what has come of an answer that was lost

} // namespace

void UnsubscribeManager::Construct(ISubscriptionsService& subscriptionsService, SubscriptionPages& pages, AppLife& life,
    WebBrowserScreen::Factory& webBrowserFactory, WarningWidget::Factory& warningWidgetFactory,
    UnsubscribeConfWidget::Factory& unsubscribeConfWidgetFactory,
    SubscribeConfWidget::Factory& subscribeConfWidgetFactory,
    UnsubscribeCompliteWidget::Factory& unsubscribeCompliteWidgetFactory, IPopupBuilderService& popups)
{
    _subscriptionsService = &subscriptionsService;
    _pages = &pages;
    _life = &life;
    _webBrowserFactory = &webBrowserFactory;
    _warningWidgetFactory = &warningWidgetFactory;
    _unsubscribeConfWidgetFactory = &unsubscribeConfWidgetFactory;
    _subscribeConfWidgetFactory = &subscribeConfWidgetFactory;
    _unsubscribeCompliteWidgetFactory = &unsubscribeCompliteWidgetFactory;
    _popups = &popups;
}

void UnsubscribeManager::Awake()
{
    _subscriptions += _subscriptionsService->LoadDataCompleted.Subscribe([this](bool) { emit changed(); });
    _subscriptions += _subscriptionsService->SubscriptionStatus().Watch([this](bool) { emit changed(); });
}

void UnsubscribeManager::OnDestroy()
{
    if (_open)
        _open->Close();
}

bool UnsubscribeManager::IsSubscribed() const
{
    return _subscriptionsService->IsSubscriptionActive();
}
bool UnsubscribeManager::IsCancelled() const
{
    return _subscriptionsService->Info().IsRenewalOff();
}

void UnsubscribeManager::OnClickButton()
{
    // The present state gives the direction: with the renewal on, the click cancels it; with it
    // off, the click restores it.
    if (!_isBusy && IsSubscribed())
        Forget(ChangeRenewal(!IsCancelled()));
}

Task<> UnsubscribeManager::ChangeRenewal(bool isCancelling)
{
    _isBusy = true;
    emit changed();
    // The token is held by copy, because this object may be gone when the guard runs; its members
    // are then left untouched.
    const auto end = qScopeGuard([this, life = Life()] {
        if (life.stop_requested())
            return;
        _isBusy = false;
        emit changed();
    });
    // The cast gives both branches the common base type, without which the conditional expression
    // wouldn't compile.
    SubscriptionQuestion& question = isCancelling
                                         ? static_cast<SubscriptionQuestion&>(_unsubscribeConfWidgetFactory->Create())
                                         : _subscribeConfWidgetFactory->Create();
    if (!co_await Ask(question))
        co_return;

    const bool isFromWebShop = _subscriptionsService->Info().PurchaseSource == StorePpurchase::OnlineStore;
    const auto outcome = co_await (isFromWebShop ? ChangeInWebShop(isCancelling) : VisitStore());
    // The state counts before the outcome. If a cancellation went through but its answer got lost,
    // IsCancelled() is true and the player sees it as done, even with Outcome::Open. A restored
    // renewal gets no screen of its own.
    const bool isChanged = IsCancelled() == isCancelling;
    if (isChanged && isCancelling)
        _unsubscribeCompliteWidgetFactory->Create();
    else if (!isChanged && outcome == Outcome::Unsent)
        Forget(NewUnsentPopup(*_popups).CreateAndShow());
    else if (!isChanged && outcome == Outcome::Open)
        TellItIsOpen(isFromWebShop ? "Subscription.Unanswered" : "Subscription.StoreUnknown");
    else if (!isChanged && isFromWebShop) // in a store the player may have thought better of it
        _warningWidgetFactory->Create();
    // Raised after each attempt the player agreed to, whether or not it changed anything.
    SubscriptionCanceledEvent();
}

Task<bool> UnsubscribeManager::Ask(SubscriptionQuestion& question)
{
    _open = &question;
    const TaskSource<bool> answer;
    const auto yes = question.OnContineuEvent.Subscribe([answer] { answer.Finish(true); });
    const auto no = question.OnCloseEvent.Subscribe([answer] { answer.Finish(false); });
    // Another device may have answered it, or the subscription ends.
    const auto answering = [&, wasCancelled = IsCancelled()] {
        // Closing takes the way of a no, through OnCloseEvent, so nothing is sent for a change
        // that is already made or has become pointless.
        if (!IsSubscribed() || IsCancelled() != wasCancelled)
            question.Close();
    };
    const auto readings = _subscriptionsService->LoadDataCompleted.Subscribe([=](bool) { answering(); });
    const auto ends = _subscriptionsService->SubscriptionStatus().Watch([=](bool) { answering(); });
    co_return co_await answer.GetTask();
}

Task<UnsubscribeManager::Outcome> UnsubscribeManager::ChangeInWebShop(bool isCancelling)
{
    const LoadingCover cover(*_loadingScreen);
    // Begins before the request, so both steps share the ten seconds: if the answer takes up its
    // five, five are left for reading the status.
    const auto patience = StopAfter(LongestCover, Life());
    const auto changing = isCancelling ? _subscriptionsService->CancelYookassaSubscription()
                                       : _subscriptionsService->UncancelYookassaSubscription();
    // A function and not a value, as it is asked again after the reading, during which the request
    // may have ended.
    const auto isUnsent = [&] { return changing.IsDone() && changing.Result() == RequestProcessStatus::Unsent; };
    co_await SettledWithin(TimeForAnswer, changing);
    // The service notes a yes in Info at once, so no reading is needed then.
    if (IsCancelled() == isCancelling)
        co_return Outcome::Told;
    // Noted before the reading. If the request ends only during it, the status read may be older
    // than the change, and the outcome stays Open.
    const bool isOver = changing.IsDone();
    const auto status = isUnsent() ? Outcome::Unsent : co_await ReadStatus(patience);
    co_return isUnsent() ? Outcome::Unsent : isOver ? status : Outcome::Open;
}

Task<UnsubscribeManager::Outcome> UnsubscribeManager::ReadStatus(std::stop_token patience)
{
    const auto reading = _subscriptionsService->LoadDataAndCheckStoreAsync(false, false, patience);
    co_await Settled(reading);
    // The failed reading is asked for again in the queue, and nobody waits for that one; its
    // answer reaches the button through LoadDataCompleted.
    if (reading.IsFailed())
        _subscriptionsService->LoadDataAndCheckStore();
    co_return reading.IsFailed() ? Outcome::Open : Outcome::Told;
}

Task<UnsubscribeManager::Outcome> UnsubscribeManager::VisitStore()
{
    const auto url = _pages->Find(_subscriptionsService->Info());
    // Without a page the warning is all there is to show. Told keeps ChangeRenewal from adding
    // another message, since this purchase isn't from the web shop.
    if (!url) {
        _warningWidgetFactory->Create();
        co_return Outcome::Told;
    }
    auto& page = _webBrowserFactory->Create();
    _open = &page;
    page.SetWords("WebBrowser.Subscription", "WebBrowser.Back");
    const TaskSource<> back;
    const auto hidden = page.HideWebBrowser.Subscribe([back] { back.Finish(); });
    // Coming back from another app counts as a return too, just like hiding the page.
    const auto focus = _life->FocusChanged.Subscribe([back](bool isFocused) {
        if (isFocused)
            back.Finish();
    });
    page.Show(*url);
    co_await back.GetTask();
    // After a return by focus the page may still be there.
    if (_open)
        _open->Close();
    const LoadingCover cover(*_loadingScreen);
    // The visit itself tells nothing of what the player did in the store, so the server is asked.
    co_return co_await ReadStatus(StopAfter(LongestCover, Life()));
}

void UnsubscribeManager::TellItIsOpen(const char* text)
{
    Forget(NewSimpleOkPopup(*_popups, "Purchase.Late.Header", text, "GameUpdateWidget.Ok").CreateAndShow());
}

} // namespace Code
