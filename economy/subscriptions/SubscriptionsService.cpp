/*
 * Keeps one player's subscription in step with the server and publishes it to the game.
 * LoadDataFromServer drops outdated answers and gives the others to Apply, which saves them,
 * copies them with Take, announces them and lets Count set the countdown and the active flag.
 * BeginPlayer has to run for each new player: it clears the state and recalls the saved answer. A
 * return to the game, the end of the countdown and a changed renewal put readings in a queue that
 * runs them one by one, while the menu and purchases read directly.
 */
#include "economy/subscriptions/SubscriptionsService.h"

#include "core/AppActivityController.h"
#include "core/AppSettingsConfig.h"
#include "economy/SendQuietly.h"
#include "economy/purchases/IPurchasesService.h"
#include "economy/purchases/SoldOnce.h"
#include "economy/subscriptions/SubscriptionsSettings.h"
#include "platform/Json.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "platform/StopAfter.h"
#include "save/PlayerPreferences.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"

namespace Code {

namespace {

constexpr auto GET_SUBSCRIPTION_DATA_PREFIX = "user/get_premium";
constexpr auto CANCEL_YOOKASSA_SUBSCRIPTION_PREFIX = "user/cancel_youcassa_premium";
constexpr auto UNCANCEL_YOOKASSA_SUBSCRIPTION_PREFIX = "user/uncancel_youcassa_premium";
const QString PURCHASED_KEY = "subscirption_purchased_key";
const QString LAST_ANSWER_KEY = "subscription_last_answer";
const QString OPEN_KEY = "subscription_is_open";
constexpr Seconds PauseBeforeReading = 2s;    // the server knows of a change a moment later
constexpr Seconds LongestConfirmation = 1min; // of what was paid; after that each return to the game asks again
constexpr Seconds CoveredConfirmation = 12s;  // meanwhile the store can't be touched

struct LastAnswer
{
    SubscribeServerData Data;
    qint64 At = 0; // milliseconds since 1970
};
BOOST_DESCRIBE_STRUCT(LastAnswer, (), (Data, At))

qint64 Milliseconds()
{
    return FrameLoop::Current().Now().toMSecsSinceEpoch();
}

std::optional<LastAnswer> ReadLastAnswer(const QString& text)
{
    // Text that can't be parsed counts as no saved answer, so BeginPlayer goes on without it.
    try {
        return Json::Read<LastAnswer>(text);
    } catch (const JsonError&) {
        return std::nullopt;
    }
}

} // namespace

void SubscriptionsService::Construct(IRequestService& requestService, IAppServerService& appServerService,
    IAccountService& accountService, AppActivityController& appActivityController, PlayerPreferences& preferences,
    const AppSettingsConfig& appSettings, const SubscriptionsSettings& settings, IPurchasesService* purchasesService)
{
    _requestService = &requestService;
    _appServerService = &appServerService;
    _accountService = &accountService;
    _appActivityController = &appActivityController;
    _preferences = &preferences;
    _appSettings = &appSettings;
    _settings = &settings;
    // May be null; LoadForMenu and IsOnSale test it before use.
    _purchasesService = purchasesService;
}

void SubscriptionsService::Initialize()
{
    _subscriptions += _appActivityController->PauseEvent.Subscribe([this](bool isPaused) {
        if (!isPaused && _appSettings->EnableSubscription)
            LoadDataAndCheckStore(false);
    });
    _subscriptions += _countdown.Left().Watch([this](qint64 milliseconds) {
        // -1 means that nothing is known yet. The test keeps it when BeginPlayer sets the
        // countdown to 0, which would otherwise read as no time left. Later ticks are turned into
        // seconds: 90500 ms give 90.5.
        if (_remainSeconds >= 0)
            _remainSeconds = double(milliseconds) / 1000;
    });
}

void SubscriptionsService::Dispose()
{
    _subscriptions.EndAll();
    _countdown.Stop();
    _player.request_stop();
    _identifying.Stop();
}

void SubscriptionsService::BeginPlayer()
{
    // The new source is in place before the old one is stopped, so whatever reacts to the stop and
    // asks for Life() gets the new player's token.
    std::exchange(_player, {}).request_stop();
    _identifying.Stop();
    _info = {};
    // Questions that left before this moment were for the former player; LoadDataFromServer drops
    // their answers by this time.
    _heardOf = FrameLoop::Current().RealTime();
    _isTold = false;
    _remainSeconds = -1;
    _countdown.Start(0);
    // The saved flag alone doesn't open the sale: _remainSeconds is -1 here, so it stays shut
    // until Recall or the server's answer passes through Count.
    SetOpen(_preferences->GetInt(OPEN_KEY) == 1);
    _subscriptionStatus = false;
    Recall();
}

// What the device knew last counts until the server answers. A subscription that has run out since isn't taken over: it
// may have been renewed.
void SubscriptionsService::Recall()
{
    if (!_appSettings->EnableSubscription)
        return;
    auto last = ReadLastAnswer(_preferences->GetString(LAST_ANSWER_KEY));
    if (!last)
        return;
    // The saved time goes on running while the game is closed: 3600 seconds saved 600000 ms ago
    // leave 3000. An answer without plans is taken over at whatever age, as it has nothing to run
    // out.
    last->Data.remaining -= double(Milliseconds() - last->At) / 1000;
    if (last->Data.premiums.empty() || last->Data.remaining > 0) {
        // Apply isn't used for a recalled answer: it would raise LoadDataCompleted and set
        // _isTold, as if the server had spoken.
        Take(last->Data);
        Count(last->Data);
    }
}

void SubscriptionsService::SetOpen(bool isOpen)
{
    _isOpen = isOpen;
    // Worked out only here, so a change of _remainSeconds to or from -1 needs another call. That
    // is why Count and RefreshAfterPurchase pass _isOpen back in.
    _subscriptionAvailable = isOpen && _remainSeconds >= 0; // nobody is to pay for a second one
}

bool SubscriptionsService::IsOnSale() const
{
    const auto store = _appSettings->ReleaseStoreName;
    // Without a purchases service the store doesn't count as away. For RuStore the result is
    // ignored, because the web shop sells there.
    const bool isStoreAway = _purchasesService && _purchasesService->PurchaseInitializationStatus().IsStoreAway();
    const bool isSoldInWebShop = store == StoreName::RuStore;
    return _subscriptionAvailable && !_subscriptionStatus && (isSoldInWebShop || !isStoreAway) &&
           !_settings->PlansIn(store).empty();
}

Task<> SubscriptionsService::LoadForMenu()
{
    if (!_appSettings->EnableSubscription)
        co_return;
    // Loading doesn't wait for this. Until it answers, the flag saved on an earlier run decides
    // whether the sale is open.
    Forget(IdentifyTestUsersAsync(_identifying.Restart()));
    const auto status = co_await LoadDataFromServer({});
    if (IsSubscriptionActive() || _info.DonutsForAbsenceDays > 0) // what that has brought
        co_await OrLogged(_accountService->UpdateAccount());
    // After an error the state is merely the former one, which is no ground to change what the
    // device remembers.
    if (status != SubscriptionStatusOnServer::Error)
        RememberSubscribed();
    // The store is also asked while a subscription is active if the server's answer had iap unset.
    // Nobody waits for the outcome.
    if (_purchasesService && (!IsSubscriptionActive() || !_info.WasNewDataSent))
        Forget(CheckStore());
}

Task<> SubscriptionsService::IdentifyTestUsersAsync(std::stop_token stop)
{
    const auto url = _appServerService->GetAdminPanelUrl() + "/" + NameOf(AdminPanelRout::Data) + "/SubscribeTesters";
    auto request = RequestData::Get(url);
    request.IsPatient = true; // it doesn't matter to those who have a subscription
    request.Source = stop;
    // No answer leaves _isOpen and its saved copy as they were.
    const auto testers = co_await AskQuietly<SubscribeTestDto>(*_requestService, std::move(request));
    if (!testers)
        co_return;
    const bool isTestUser =
        testers->uids && std::ranges::count(*testers->uids, _accountService->GetUId(), &SubscribeTestUserDto::uid) > 0;
    // Either is_closed_new or the player's id among uids opens the sale; a missing list counts as
    // no match.
    SetOpen(testers->is_closed_new || isTestUser);
    // BeginPlayer starts from this value next time.
    _preferences->SetInt(OPEN_KEY, _isOpen);
}

// The store may know of a subscription that the server hasn't heard of.
Task<> SubscriptionsService::CheckStore()
{
    // Needs a purchases service, which LoadForMenu has tested for.
    if (co_await _purchasesService->CheckAndWaitPurchaseInitialization())
        co_await _purchasesService->CheckActiveSubscriptions();
}

Task<> SubscriptionsService::LoadDataAndCheckStoreAsync(bool isWaitActiveResponse, bool isWarm, std::stop_token stop)
{
    using enum SubscriptionStatusOnServer;
    if (!isWarm)
        co_await Delay(PauseBeforeReading, stop);
    auto status = co_await LoadDataFromServer(stop);
    // Both Inactive and Error lead to another try a second later, so only an active subscription
    // or the stop ends the loop. A caller that waits must pass a token that will stop, as the two
    // here do with StopAfter.
    while (isWaitActiveResponse && status != Active) {
        co_await Delay(1s, stop);
        status = co_await LoadDataFromServer(stop);
    }
    co_await Settled(Within(OrLogged(_accountService->UpdateAccount()), stop)); // the status is known without it
    if (status != Error)
        RememberSubscribed();
}

// Without an answer everything stays as it was. The question ends with whoever waits for it, and with the player.
Task<SubscriptionsService::SubscriptionStatusOnServer> SubscriptionsService::LoadDataFromServer(std::stop_token stop)
{
    std::stop_source question;
    const auto end = qScopeGuard([&] { question.request_stop(); });
    auto request = RequestData::Get(_appServerService->GetBackendURL() + GET_SUBSCRIPTION_DATA_PREFIX);
    request.Source = question.get_token();
    const auto answer = co_await Within(_requestService->Ask<SubscribeServerData>(std::move(request)), stop);
    if (!answer.Record)
        co_return SubscriptionStatusOnServer::Error;
    // Answers may overtake each other. If questions leave at 10 s and 12 s and the second is
    // answered first, _heardOf becomes 12 and the answer to the first is dropped.
    if (answer.AskedAt >= _heardOf) { // else a later question has been answered already
        _heardOf = answer.AskedAt;
        Apply(*answer.Record);
    }
    // Taken from the state and not from this answer, so that a dropped answer still reports the
    // newer status.
    co_return _subscriptionStatus ? SubscriptionStatusOnServer::Active : SubscriptionStatusOnServer::Inactive;
}

void SubscriptionsService::Apply(const SubscribeServerData& answer)
{
    // The time of saving goes with it, since Recall subtracts what has passed since.
    _preferences->SetString(LAST_ANSWER_KEY, Json::Write(LastAnswer{answer, Milliseconds()}));
    Take(answer);
    const bool isFirst = !_isTold;
    if (isFirst) {
        // Only the first answer for a player sets these two; later readings leave them alone.
        _info.DonutsForAbsenceDays = answer.donuts;
        _info.AbsenceDays = answer.days;
    }
    // Listeners find the new _info, but still the former _subscriptionStatus and _remainSeconds,
    // which Count sets afterwards. Whoever depends on those has to watch them as well.
    LoadDataCompleted(isFirst);
    Count(answer);
    _isTold = true;
}

void SubscriptionsService::Take(const SubscribeServerData& answer)
{
    // An answer that doesn't mention it keeps the former value.
    _info.IsCanceled = answer.canceled.value_or(_info.IsCanceled);
    _info.IsCanceledForOnlineStore = answer.prolong == false;
    _info.DonutsPerDay = answer.donuts_per_day;
    _info.SubscriptionBonusFor30Day = answer.bonus_30;
    _info.SubscriptionBonusFor180Day = answer.bonus_180;
    _info.SubscriptionBonusFor365Day = answer.bonus_365;
    _info.PurchaseSource = answer.source;
    _info.Prolong = answer.prolong;
    _info.WasNewDataSent = answer.iap;
    _info.IsAvailableFreeOutfit = answer.free_image;
    // When the list is empty, the last plan known stays, so it can still be named after the
    // subscription has ended.
    if (!answer.premiums.empty())
        _info.LastActiveSubscription = answer.premiums.back();
}

void SubscriptionsService::Count(const SubscribeServerData& answer)
{
    const bool isActive = !answer.premiums.empty();
    // Set before the countdown starts, because its watcher ignores ticks while this is -1.
    _remainSeconds = isActive ? answer.remaining : 0;
    // The countdown gets at least 1 ms, so an active subscription with 0 seconds left still leads
    // to a new reading; 2.5 seconds give 2500. When it ends, the status stays active until the
    // server says otherwise.
    if (isActive)
        _countdown.Start(
            std::max<qint64>(1, qint64(answer.remaining * 1000)), [this] { LoadDataAndCheckStore(false); });
    else
        _countdown.Start(0);
    _subscriptionStatus = isActive;
    SetOpen(_isOpen);
}

// The device remembers that it has told of the subscription, until that has ended.
void SubscriptionsService::RememberSubscribed()
{
    // The key and the current state give three cases: equal, nothing happens; ended, the key goes,
    // so that the next subscription is told of again; begun, the key is set and
    // SubscriptionPurchased is raised once.
    const bool isTold = _preferences->GetInt(PURCHASED_KEY) == 1;
    if (isTold == IsSubscriptionActive())
        return;
    if (isTold)
        return _preferences->DeleteKey(PURCHASED_KEY);
    _preferences->SetInt(PURCHASED_KEY, 1);
    SubscriptionPurchased();
}

void SubscriptionsService::LoadDataAndCheckStore(bool isWaitActiveResponse)
{
    _queue.push_back(isWaitActiveResponse);
    // The entry being read stays at the front until it is done. A size above 1 therefore means
    // that a running ProcessQueueAsync will take up the new one.
    if (_queue.size() == 1)
        Forget(ProcessQueueAsync());
}

Task<> SubscriptionsService::ProcessQueueAsync()
{
    // Entries left behind by an early end would keep the size above 1, and no later call would
    // start the queue again.
    const auto end = qScopeGuard([this] { _queue.clear(); });
    for (; !_queue.empty(); _queue.pop_front()) {
        const bool isWaiting = _queue.front();
        // Waiting for a subscription ends after LongestConfirmation or with the player. A single
        // reading gets an empty token, which never stops.
        co_await IsCancelled(LoadDataAndCheckStoreAsync(
            isWaiting, false, isWaiting ? StopAfter(LongestConfirmation, Life()) : std::stop_token()));
    }
}

Task<bool> SubscriptionsService::IsBoughtMeanwhile(QString innerProductId)
{
    if (!_settings->IsSubscription(innerProductId))
        co_return false;
    // If this fails or takes too long, the state known before decides.
    co_await Settled(LoadDataFromServer(StopAfter(PatienceOfBuyer, Life())));
    if (IsSubscriptionActive())
        RememberSubscribed();
    co_return IsSubscriptionActive();
}

// If there was no subscription before, the device forgets that. Until the server answers it is unknown, also after a
// new start, so that nobody pays for a second one.
Task<> SubscriptionsService::RefreshAfterPurchase(QString innerProductId)
{
    // A subscription is waited for until it is active, an empty id gets a single reading, and
    // another product ends the method at once.
    const bool isPaid = _settings->IsSubscription(innerProductId);
    if (!_appSettings->EnableSubscription || (!isPaid && !innerProductId.isEmpty()))
        co_return;
    if (!_subscriptionStatus)
        _preferences->DeleteKey(LAST_ANSWER_KEY);
    const auto reading =
        LoadDataAndCheckStoreAsync(isPaid, true, isPaid ? StopAfter(LongestConfirmation, Life()) : std::stop_token());
    co_await SettledWithin(CoveredConfirmation, reading);
    // Paid, but not confirmed within CoveredConfirmation: -1 shuts the sale again until an answer
    // passes through Count.
    if (!reading.IsDone() && !_subscriptionStatus) {
        _remainSeconds = -1;
        SetOpen(_isOpen);
    }
    // The reading goes on after the cover's 12 seconds, so this task may last for the whole minute
    // of LongestConfirmation.
    co_await reading;
}

Task<RequestProcessStatus> SubscriptionsService::CancelYookassaSubscription()
{
    return ChangeRenewal(CANCEL_YOOKASSA_SUBSCRIPTION_PREFIX, false);
}
Task<RequestProcessStatus> SubscriptionsService::UncancelYookassaSubscription()
{
    return ChangeRenewal(UNCANCEL_YOOKASSA_SUBSCRIPTION_PREFIX, true);
}

// The server's yes counts, whenever the status can be read.
Task<RequestProcessStatus> SubscriptionsService::ChangeRenewal(const char* path, bool isProlonged)
{
    auto request = RequestData::Post(_appServerService->GetBackendURL() + path);
    request.FailedBefore = 0; // the player waits for it: it leaves now or not at all
    const auto response = co_await _requestService->SendWebRequest(std::move(request));
    // Asked for whatever the response was, since a change may have been made although its answer
    // got lost. The queued reading pauses first, so its question leaves after _heardOf is moved on
    // below.
    LoadDataAndCheckStore(false);
    if (response.IsCompleted()) {
        // A reading that left before the server's yes may still carry the old renewal; this keeps
        // it from overwriting the two values set here.
        _heardOf = FrameLoop::Current().RealTime();
        _info.IsCanceledForOnlineStore = !isProlonged;
        _info.Prolong = isProlonged;
    }
    co_return response.Status;
}

} // namespace Code
