/*
 * Offers the newcomer's pack while the server's timer runs, and greets the player with it at most
 * once a run. LoadData starts ReadServerTimer, whose answers go to Apply, and that starts the
 * countdown or ends the offer. Menu and store signals lead through a delay and the widget queue to
 * CreateNewbieWidget. Purchases end the offer at once, and the server is told so that its timer
 * ends too. Everything under way carries the token of _player, which BeginPlayer replaces.
 */
#include "economy/promotions/newbie/NewbiePackageService.h"

#include "core/AppActivityController.h"
#include "core/AppSignals.h"
#include "economy/ITimersService.h"
#include "economy/IsInMenu.h"
#include "economy/SendQuietly.h"
#include "economy/purchases/AwardPurchaseRule.h"
#include "economy/purchases/IPurchasesService.h"
#include "economy/purchases/PurchaseSignals.h"
#include "economy/purchases/SoldOnce.h"
#include "platform/Log.h"
#include "platform/MachineSleep.h"
#include "platform/SettledWithin.h"
#include "platform/SignalBus.h"
#include "save/PlayerPreferences.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "ui/screens/WidgetQueueService.h"

namespace Code {

namespace {

constexpr auto Reset_Newbie_Timer_Url = "user/timer/set_not_new "; // so it is called, with the blank
constexpr int FirstSessionWithOffer = 2;
constexpr qint64 ClocksDiffer = 10'000; // milliseconds, at most
constexpr Seconds JustTold = 1min;

} // namespace

void NewbiePackageService::Construct(SignalBus& signalBus, IAppServerService& appServerService,
    IRequestService& requestService, ITimersService& timersService, IAccountService& accountService,
    AppActivityController& activity, PlayerPreferences& preferences, NewbieWidget::Factory& widgets,
    WidgetQueueService& widgetQueue, IScenes& scenes, IPurchasesService* purchases)
{
    _signalBus = &signalBus;
    _appServerService = &appServerService;
    _requestService = &requestService;
    _timersService = &timersService;
    _accountService = &accountService;
    _activity = &activity;
    _preferences = &preferences;
    _widgets = &widgets;
    _widgetQueue = &widgetQueue;
    _scenes = &scenes;
    _purchases = purchases;
}

void NewbiePackageService::Initialize()
{
    // The token is taken when the signal comes, so a greeting that is still waiting ends with its
    // player.
    const auto offer = [this] { Forget(OnCreateNewbieWidgetAsync(_player.get_token())); };
    _subscriptions += _signalBus->Subscribe<OpenMainMenuSignal>([=, this](const auto&) {
        // The menu keeps quiet in the first session; the store makes the offer even then.
        if (_activity->SessionCount() >= FirstSessionWithOffer)
            offer();
    });
    _subscriptions += _signalBus->Subscribe<OpenStoreScreenSignal>([=](const OpenStoreScreenSignal& signal) {
        if (!signal.IsInsideStory)
            offer();
    });
    _subscriptions += _activity->PauseEvent.Subscribe([this](bool isPaused) {
        if (!isPaused)
            LoadData();
    });
    _subscriptions +=
        _signalBus->Subscribe<RustorePurchaseProcessingSignal>([this](const RustorePurchaseProcessingSignal& purchase) {
            if (purchase.InnerId != AwardPurchaseRule::NEWBIE_PACK)
                return;
            // Set before the offer ends and kept until the next player: the server's timer may
            // still be running, and Apply would otherwise bring the offer back.
            _isPaymentProcessed = true;
            EndOffer();
        });
}

void NewbiePackageService::Dispose()
{
    // Signals go first, so none of them can start something new while the rest is being stopped.
    _subscriptions.EndAll();
    _player.request_stop();
    _countdown.Stop();
}

void NewbiePackageService::BeginPlayer()
{
    // The new source is in place before the old one is stopped, so whatever reacts to the stop
    // already finds the new player's.
    std::exchange(_player, {}).request_stop();
    // Forgotten, so that LoadData starts a reading for the new player instead of adding a round to
    // the old one.
    _reading.reset();
    _telling.reset();
    _isPaymentProcessed = _hasGreeted = false;
    // Ended before loading, so the former player's offer is gone even if no answer comes.
    EndOffer();
    LoadData();
}

bool NewbiePackageService::CheckPackagePurchased() const
{
    return _preferences->GetInt(AwardPurchaseRule::NEWBIE_STATUS) == 1;
}

void NewbiePackageService::LoadData()
{
    if (_accountService->GetUId().isEmpty())
        return;
    // While a reading is under way this only asks for another round. Three calls during one
    // request lead to one more request, not three.
    _isReadingDue = true;
    if (_reading && !_reading->IsDone())
        return;
    _reading = ReadServerTimer(_player.get_token());
    Forget(*_reading);
}

// Once more when somebody has asked meanwhile: what was on its way may be older than what they have seen.
Task<> NewbiePackageService::ReadServerTimer(std::stop_token stop)
{
    // The mark is cleared before the request goes out, so a call that arrives during it counts for
    // the next round.
    while (std::exchange(_isReadingDue, false)) {
        const auto timer = co_await Within(_timersService->GetTimerStatus(TimerType::NewbiePackage), stop);
        if (!timer) {
            co_await NextFrame(stop);                // unless the game is ending
            if (_accountService->isHasJwtProperty()) // else the player has left
                Log::Error("Failed to get timer status for newbie package!");
            // The status stays as it was, and the loop ends unless somebody has asked again.
            continue;
        }
        _toldAt = WorldTime();
        // In the server's words an available timer is one that has run out.
        const bool isOver = timer->available;
        // Has to be checked before Apply resets the status and the countdown. Over with 60000
        // milliseconds left means bought elsewhere; with 8000 left it may just be the clocks.
        if (isOver && _status == NewbiePackageStatus::Offered && _countdown.Left() > ClocksDiffer)
            _signalBus->Fire(NewbiePurchaseSuccessFromOnlineSignal()); // over before its time: it was bought elsewhere
        // A running timer without a time for its end counts as over.
        Apply(isOver ? 0 : timer->nextAction.value_or(0));
    }
}

void NewbiePackageService::Apply(qint64 milliseconds)
{
    const bool isOver = milliseconds <= 0, isBought = CheckPackagePurchased();
    // This device knows of the purchase, but the server's timer still runs: with NEWBIE_STATUS at
    // 1 and an hour left, the server is told and the offer ends.
    if (isBought && !isOver)
        TellServerThatNotNew();
    if (isOver || isBought || _isPaymentProcessed)
        return EndOffer();
    _countdown.Start(milliseconds, [this] {
        // Running out while the widget is open changes the widget rather than closing it, unlike
        // EndOffer.
        _status = NewbiePackageStatus::Expired;
        if (_newbieWidget)
            _newbieWidget->Expire();
    });
    _status = NewbiePackageStatus::Offered;
}

void NewbiePackageService::EndOffer()
{
    // Started anew without a handler, so the end of this countdown isn't taken for an expiry.
    _countdown.Start(0);
    _status = NewbiePackageStatus::NotOffered;
    if (_newbieWidget)
        _newbieWidget->Close();
}

Task<bool> NewbiePackageService::IsOver(QString innerProductId)
{
    if (innerProductId != AwardPurchaseRule::NEWBIE_PACK)
        co_return false;
    LoadData();
    // If the answer takes too long, the last known status decides. An expired offer counts as
    // over, just like one that was never made.
    co_await SettledWithin(PatienceOfBuyer, *_reading);
    co_return _status != NewbiePackageStatus::Offered;
}

Task<> NewbiePackageService::RefreshAfterPurchase(QString innerProductId)
{
    if (innerProductId == AwardPurchaseRule::NEWBIE_PACK) {
        // The offer ends here without waiting for the server. Any other product leaves it alone,
        // and an empty id means asking the server.
        EndOffer();
        TellServerThatNotNew();
    } else if (innerProductId.isEmpty()) {
        LoadData();
    }
    return Finished();
}

void NewbiePackageService::TellServerThatNotNew()
{
    // One message at a time. A failed one isn't repeated here, but Apply sends it again when a
    // later reading still finds the timer running.
    if (_telling && !_telling->IsDone())
        return;
    auto request = RequestData::Get(_appServerService->GetBackendURL() + Reset_Newbie_Timer_Url);
    request.Source = _player.get_token();
    _telling = SendQuietly(*_requestService, std::move(request));
    Forget(*_telling);
}

Task<> NewbiePackageService::OnCreateNewbieWidgetAsync(std::stop_token stop)
{
    // An answer older than a minute is asked for anew; a younger one is good enough, so going to
    // and fro between menu and store doesn't ask each time.
    if (_status == NewbiePackageStatus::Offered && WorldTime() - _toldAt > JustTold)
        LoadData(); // it may have been bought on another device
    co_await Delay(0.8s, stop);
    // The reading may have been started just above or by somebody else; the status is judged after
    // it, or on what was known if it failed.
    if (_reading) // which comes after all that the menu shows
        co_await Within(Settled(*_reading), stop);
    // Only a first check, to keep needless entries out of the queue. The menu and the store may
    // both get this far, so CreateNewbieWidget checks again.
    if (!_hasGreeted && _status == NewbiePackageStatus::Offered)
        _widgetQueue->EnqueueAndRun<NewbieWidget>(
            [this] { return Finished(CreateNewbieWidget()); }, WidgetQueuePriority::PopupPriority);
}

// Called when it is the offer's turn among the greetings, which may be much later.
NewbieWidget* NewbiePackageService::CreateNewbieWidget()
{
    const bool isInMenu = IsInMenu(*_scenes);
    const bool isStoreAway = _purchases && _purchases->PurchaseInitializationStatus().IsStoreAway();
    // By now the offer may be sold, expired or already shown, the player may be in a story, or the
    // store may be away. Null means that nothing is shown, and _hasGreeted stays unset, so a later
    // signal can try again.
    if (_hasGreeted || !isInMenu || isStoreAway || _status != NewbiePackageStatus::Offered)
        return nullptr;
    _hasGreeted = true;
    // Remembered so that Apply's countdown can expire it and EndOffer can close it.
    _newbieWidget = &_widgets->Create();
    return _newbieWidget.Get();
}

} // namespace Code
