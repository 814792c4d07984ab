/*
 * Keeps the server's last word on both rushes in _last and runs a countdown for each. Ask starts
 * Fetch, which hands a good answer to Apply; that restarts the countdowns and raises
 * OnStatusChanged when availability has changed. A countdown that runs out leads to a new
 * question, and BelieveClocks stands in when no answer comes. Stories go through
 * CheckGoldenRushStatusFromStory, which may also start an explanation for them to wait for.
 */
#include "economy/promotions/gold_rush/GoldRushService.h"

#include "core/AppActivityController.h"
#include "core/ILocalizationManager.h"
#include "economy/ISubscriptionsService.h"
#include "economy/SendQuietly.h"
#include "platform/SettledWithin.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

namespace {

const QString GET_FEVER_DATA_PREFIX = "/data/state";
const QString MESSAGE_KEY = "GoldRushStoryWidget.Message";
constexpr Seconds Patience = 5s;     // of whoever has tapped on something
constexpr Seconds LastMoments = 15s; // what is taken now could be charged after the end

} // namespace

void GoldRushService::Construct(IAppServerService& appServerService, IRequestService& requestService,
    IPopupBuilderService& popupBuilder, ISubscriptionsService& subscriptionsService,
    AppActivityController& appActivityController, GoldRushStoryWidget::Factory& storyWidgetFactory,
    ILocalizationManager& localizationManager)
{
    _appServerService = &appServerService;
    _requestService = &requestService;
    _popupBuilder = &popupBuilder;
    _subscriptionsService = &subscriptionsService;
    _appActivityController = &appActivityController;
    _storyWidgetFactory = &storyWidgetFactory;
    _localizationManager = &localizationManager;
}

void GoldRushService::Initialize()
{
    // The countdowns work in milliseconds, everybody else in seconds: 1500 left becomes 1.5.
    _subscriptions += _countdown.Left().Watch([this](qint64 left) { _remainSeconds = double(left) / 1000; });
    _subscriptions +=
        _countdownPremium.Left().Watch([this](qint64 left) { _remainSecondsPremium = double(left) / 1000; });
    _subscriptions += _appActivityController->PauseEvent.Subscribe([this](bool isPaused) {
        // Coming back to the app asks again only if the last answer had a rush in it.
        if (!isPaused && IsGoldRushCanBeOpened())
            Forget(Ask());
    });
    _subscriptions +=
        _subscriptionsService->SubscriptionPurchased.Subscribe([this] { Forget(TellAfterSubscribing()); });
}

bool GoldRushService::IsBaseGoldRushRunning() const
{
    // A timer of 0 in the answer means that no end was told, so the rush runs on. With a timer of
    // 90 it stops running after 90 seconds, though it stays available until Apply changes _last.
    return IsBaseGoldRushAvailable() && (_last->golden_rush_timer == 0 || _remainSeconds > 0);
}
bool GoldRushService::IsPremiumGoldRushRunning() const
{
    return IsPremiumGoldRushAvailable() && (_last->golden_rush_timer_premium == 0 || _remainSecondsPremium > 0);
}

bool GoldRushService::IsGoldRushCanBeOpened() const
{
    return IsBaseGoldRushAvailable() || IsPremiumGoldRushAvailable();
}

bool GoldRushService::IsGoldRushAvailableNow() const
{
    return IsBaseGoldRushAvailable() || (IsPremiumGoldRushAvailable() && _subscriptionsService->IsSubscriptionActive());
}

bool GoldRushService::IsGoldRushLongEnough() const
{
    // 15 seconds left are too few, 15.5 are enough. Zero passes as well: either no end was told,
    // or the server has just said that the rush is on although the countdown is out.
    const auto lasts = [](bool isOn, double left) { return isOn && (left == 0 || left > LastMoments.count()); };
    return _last &&
           (lasts(_last->golden_rush, _remainSeconds) || (lasts(_last->golden_rush_premium, _remainSecondsPremium) &&
                                                             _subscriptionsService->IsSubscriptionActive()));
}

// A newer question takes the place of an older one, and its answer is for all who wait.
Task<bool> GoldRushService::Ask()
{
    // Taken before Fetch starts, because Fetch replaces _answer when it finishes.
    const auto answer = _answer.GetTask();
    Forget(Fetch(_asking.Restart()));
    return answer;
}

Task<> GoldRushService::Fetch(std::stop_token overtaken)
{
    auto request = RequestData::Get(_appServerService->GetAdminPanelUrl() + GET_FEVER_DATA_PREFIX);
    request.IsOutOfTurn = true; // somebody may have tapped on something
    request.Source = overtaken;
    const auto state = co_await AskQuietly<GoldRushResponseData>(*_requestService, std::move(request));
    // Applied before the answer is finished, so whoever waits finds the new state already in
    // place.
    if (state) // else everything stays as it was
        Apply(*state);
    // The fresh source goes in first: whoever is woken may ask again at once and needs one that
    // isn't finished.
    std::exchange(_answer, TaskSource<bool>()).Finish(state.has_value());
}

void GoldRushService::Apply(const GoldRushResponseData& state)
{
    // Both have to be read before _last is overwritten, or there would be nothing to compare with.
    const bool couldBeOpened = IsGoldRushCanBeOpened(), wasAvailable = IsGoldRushAvailableNow();
    _last = state;
    const auto askAgain = [this] { Forget(AskAtTheEnd()); };
    // The server sends seconds, with fractions if it likes: 90.5 starts a countdown of 90500
    // milliseconds.
    _countdown.Start(qint64(_last->golden_rush_timer * 1000), askAgain);
    _countdownPremium.Start(qint64(_last->golden_rush_timer_premium * 1000), askAgain);
    // A new remaining time alone raises no event; it shows in RemainSeconds and
    // RemainSecondsPremium.
    if (couldBeOpened != IsGoldRushCanBeOpened() || wasAvailable != IsGoldRushAvailableNow())
        OnStatusChanged();
}

// It may have been prolonged.
Task<> GoldRushService::AskAtTheEnd()
{
    if (!co_await IsHeard({}))
        BelieveClocks();
}

// When the server is silent, a rush counts as over once its countdown has run out.
void GoldRushService::BelieveClocks()
{
    // Needs an answer in _last, which both callers have by then. If the base rush has run out and
    // the premium one has 600 of its 3600 seconds left, the first is switched off and the second
    // goes on. A rush without a told end stays on.
    auto state = *_last;
    state.golden_rush = IsBaseGoldRushRunning();
    state.golden_rush_premium = IsPremiumGoldRushRunning();
    // The rest and not the original span, or Apply would start the full time over again.
    state.golden_rush_timer = _remainSeconds;
    state.golden_rush_timer_premium = _remainSecondsPremium;
    Apply(state);
}

Task<> GoldRushService::TellAfterSubscribing()
{
    co_await Ask();
    // Told in any case: if the subscription already counts when Apply runs, it sees the same
    // availability before and after, and says nothing.
    OnStatusChanged();
}

Task<> GoldRushService::CheckGoldenRushStatus(std::stop_token stop)
{
    // The token ends only the waiting. The question goes on, and a late answer is still applied.
    co_await Within(Ask(), stop);
}

Task<bool> GoldRushService::IsHeard(std::stop_token stop)
{
    const auto answer = Ask();
    // After 5 seconds the caller goes on without an answer, but Fetch isn't stopped and may still
    // update the state.
    co_await SettledWithin(Patience, answer, stop);
    co_return answer.IsDone() && answer.Result();
}

Task<bool> GoldRushService::IsNoneEnding(std::stop_token stop)
{
    // With 10 seconds left a rush is ending; with 16 it isn't, nor with 0, which is no known end
    // or one already past.
    const auto isEnding = [](bool isOn, double left) { return isOn && left > 0 && left <= LastMoments.count(); };
    // IsHeard has to come first: only after an answer is _last sure to be there. Silence gives
    // false as well.
    co_return co_await IsHeard(stop) && !isEnding(_last->golden_rush, _remainSeconds) &&
        !isEnding(_last->golden_rush_premium, _remainSecondsPremium);
}

Task<GoldRush> GoldRushService::CheckGoldenRushStatusFromStory(std::stop_token stop)
{
    // Without an answer the clocks decide. If no rush was known, or one still seems to be on for
    // this player, the result is Unknown, since only the server could confirm it. If the clocks
    // leave nothing for this player, it is Off, with an explanation.
    if (!co_await IsHeard(stop)) {
        if (!IsGoldRushCanBeOpened())
            co_return GoldRush::Unknown;
        BelieveClocks();
        if (IsGoldRushAvailableNow())
            co_return GoldRush::Unknown;
    }
    if (IsGoldRushLongEnough())
        co_return GoldRush::On;
    // Further taps share the explanation that is still open. It isn't awaited here, so the story
    // gets its result at once and can wait through WaitForExplanation.
    if (!_explanation || _explanation->IsDone())
        _explanation = Explain();
    co_return GoldRush::Off;
}

Task<> GoldRushService::Explain()
{
    // Explain runs only when the rush isn't long enough, so one that is available now must be in
    // its last 15 seconds. Otherwise a premium rush brings up the subscription widget, and no rush
    // at all the plain description.
    const bool isEnding = IsGoldRushAvailableNow();
    if (!isEnding && _last->golden_rush_premium) {
        TaskSource<> closed;
        // The task is taken before the source moves into the handler, which finishes it when the
        // widget closes.
        const auto closing = closed.GetTask();
        const auto subscription =
            _storyWidgetFactory->Create().OnCloseEvent.Subscribe([closed = std::move(closed)] { closed.Finish(); });
        co_await closing;
        co_return;
    }
    const auto popup = co_await NewSimpleErrorOkPopup(*_popupBuilder, "ChoiceWidget.Oops",
        isEnding ? "GoldRushWidget.Ending" : "GoldRushWidget.Description", "GameUpdateWidget.Ok",
        "CheckGoldenRushStatusFromStory")
                           .CreateAndShow();
    if (popup)
        co_await popup->WaitForClose();
}

Task<> GoldRushService::CheckGoldenRushStatusAndCreateMessagePopup()
{
    const bool isHeard = co_await Ask();
    // Only for a rush that this player would need a subscription for, and only on a fresh answer.
    if (isHeard && IsGoldRushCanBeOpened() && !IsGoldRushAvailableNow())
        CreateMessagePopupEvent(_localizationManager->GetLocalizedValueWithoutAsync(MESSAGE_KEY));
}

} // namespace Code
