/*
 * Keeps the menu's advertisement button up to date and plays an advertisement when it is tapped.
 * CheckButtonStatus reads the server's timer and stores it with the moment of reading in
 * AdRewards; ShowStatus turns that record into the bonus, the counts, the availability and the
 * countdown. A ready provider, a change in AdRewards, the end of a pause and the end of the
 * countdown each start a new reading. A tap reads before the show, to decide on a recent answer,
 * and once more after it.
 */
#include "economy/ads/RewardedAdView.h"

#include "core/AppActivityController.h"
#include "economy/ITimersService.h"
#include "economy/ads/AdRewards.h"
#include "economy/ads/AdShows.h"
#include "economy/promotions/TimeLeft.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "server/IAccountService.h"
#include "ui/popups/IPopupBuilderService.h"

#include <QScopeGuard>

namespace Code {

namespace {

constexpr Seconds Patience = 10s;

} // namespace

void RewardedAdView::Construct(AdShows& shows, AdRewards& rewards, IAdsProviderService& adsProviderService,
    ITimersService& timersService, IAccountService& accounts, IPopupBuilderService& popupBuilderService,
    AppActivityController& activity)
{
    _accounts = &accounts;
    _shows = &shows;
    _rewards = &rewards;
    _adsProviderService = &adsProviderService;
    _timersService = &timersService;
    _popupBuilderService = &popupBuilderService;
    _activity = &activity;
}

void RewardedAdView::Awake()
{
    // An answer already kept in AdRewards fills the button before a new one arrives.
    if (_rewards->KnownMenuAds)
        ShowStatus();
    _subscriptions += _adsProviderService->IsInitialized().Watch([this](bool hasAds) {
        emit changed();
        if (hasAds)
            Forget(CheckButtonStatus());
    });
    _subscriptions += _rewards->MenuAdsChanged.Subscribe([this] { Forget(CheckButtonStatus()); });
    _subscriptions += _countdown.Left().Watch([this](qint64) { emit changed(); });
    // The countdown stands still during a pause. The next successful reading starts it again with
    // the time that is left by then.
    _subscriptions += _activity->PauseEvent.Subscribe(
        [this](bool isPaused) { isPaused ? _countdown.Stop() : Forget(CheckButtonStatus()); });
}

bool RewardedAdView::HasAds() const
{
    return _adsProviderService->IsInitialized();
}

QString RewardedAdView::TimeLeft() const
{
    const qint64 left = _countdown.Left();
    return left > 0 ? FormatHours(left) : QString();
}

void RewardedAdView::PlayAds()
{
    if (IsInteractable())
        Forget(PlayAdsAsync());
}

Task<> RewardedAdView::PlayAdsAsync()
{
    // Set before the first wait, so that further taps are ignored until the guard below clears it.
    _isPlaying = true;
    emit changed();
    // Runs on every way out, exceptions included. The token is looked at first, because the view
    // may be gone by then and its members must not be touched.
    const auto end = qScopeGuard([this, life = Life()] {
        if (life.stop_requested())
            return;
        _isPlaying = false;
        emit changed();
    });
    // _isAvailable alone won't do here, since letTry may have set it without any answer from the
    // server.
    if (!co_await IsToldInTime())
        co_return co_await CreateUnavailableAdsPopup();
    if (!_isAvailable) { // the others were watched on another device, which has earned something
        Forget(OrLogged(_accounts->UpdateAccount()));
        co_return co_await TellAllWatched();
    }
    // The callback holds the AdRewards pointer and not the view, so giving the reward doesn't
    // depend on the view still being there.
    const auto outcome = co_await _shows->Show(AdType::Rewarded, [rewards = _rewards] { rewards->GiveForMenuAd(); });
    if (outcome == AdOutcome::NotReady) {
        Log::Error("Ad is not ready!");
        co_await CreateUnavailableAdsPopup();
    } else if (outcome == AdOutcome::FailedToShow) {
        OnFailedShowAd();
    }
    // Reads again whatever the outcome, while _isPlaying still blocks the button, so the new count
    // can be in place before the next tap.
    co_await IsToldInTime();
}

Task<bool> RewardedAdView::IsToldInTime()
{
    const auto check = CheckButtonStatus();
    co_await SettledWithin(Patience, check);
    // IsDone comes first because a reading that outlasts Patience has no result yet. It goes on
    // regardless and still reaches ShowStatus.
    co_return check.IsDone() && check.Result();
}

// An answer counts whenever it comes. Until then the last one does, and without any the player may try.
Task<bool> RewardedAdView::CheckButtonStatus()
{
    const auto reading = _timersService->GetTimerStatus(TimerType::Adds);
    const auto letTry = [this] {
        // With no earlier answer this opens the button; with one it adds false and leaves
        // _isAvailable as it was.
        _isAvailable |= !_rewards->KnownMenuAds;
        emit changed();
    };
    co_await SettledWithin(Patience, reading);
    if (!reading.IsDone())
        letTry();
    const auto timer = co_await reading;
    // A missing maximum counts as 0 and passes. Only an empty timer or a negative maximum is taken
    // as no answer.
    if (!timer || timer->maxAds.value_or(0) < 0) {
        letTry();
        co_return false;
    }
    // The moment is kept because nextAction counts from the reading, not from when it is shown.
    _rewards->KnownMenuAds = {*timer, FrameLoop::Current().RealTime()};
    ShowStatus();
    co_return true;
}

// Advertisements whose reward is still owed count as watched. Some servers tell how many are left today, others how
// many were watched. So only `available` is sure to say whether there is one.
void RewardedAdView::ShowStatus()
{
    const auto& [timer, readAt] = *_rewards->KnownMenuAds;
    _bonus = timer.amountDonut.value_or(0);
    _maxAmount = timer.maxAds.value_or(0);
    // Without timerData the whole maximum counts as left. With a maximum of 10, 4 told as left and
    // 1 owed, adsLeft is 3 and _viewed is 7.
    const int toldLeft = timer.timerData.value_or(_maxAmount);
    const int owed = _rewards->CountUntold(toldLeft), adsLeft = toldLeft - owed;
    _viewed = std::clamp(_maxAmount - adsLeft, 0, _maxAmount);
    // While a reward is owed, a told count must still leave something: 1 left and 1 owed gives 0
    // and closes the button. With nothing owed, or no count told, `available` decides alone.
    _isAvailable = timer.available && (owed == 0 || !timer.timerData || adsLeft > 0);
    // One is available though all seem watched, so the count can't be right: a maximum of 10 with
    // 0 told as left gives _viewed 10, and the maximum becomes 0.
    if (_isAvailable && _viewed == _maxAmount)
        _maxAmount = 0;
    const auto passed = std::chrono::duration_cast<std::chrono::milliseconds>(FrameLoop::Current().RealTime() - readAt);
    // The record may be old when it is shown: 60000 ms read 45 seconds ago leaves 15000. An
    // overdue one would be negative and starts at 0.
    const qint64 left = timer.nextAction.value_or(0) - passed.count();
    _countdown.Start(std::max<qint64>(left, 0), [this] { Forget(OnTimerFinished()); });
    emit changed();
}

Task<> RewardedAdView::OnTimerFinished()
{
    co_await DelayRealtime(2s);
    // A successful answer starts the next countdown through ShowStatus, which leads back here when
    // it ends.
    co_await CheckButtonStatus();
}

Task<> RewardedAdView::TellAllWatched()
{
    co_await NewSimpleOkPopup(*_popupBuilderService, "UnavailableAds.Header", "UnavailableAds.AllWatched",
        "GameUpdateWidget.Ok", "UnavailableAds.AllWatched")
        .CreateAndShow(Life());
}

Task<> RewardedAdView::CreateUnavailableAdsPopup()
{
    co_await _popupBuilderService->NewAnimatedPopup("CreateUnavailableAdsPopup")
        .WithErrorTitle("DovrikaAdsFailed.Header")
        .AddContent("DovrikaAdsFailed.Description")
        .AddSmallContent("UnavailableAds.TryLater")
        .WithCloseButtons()
        .CreateAndShow(Life());
}

} // namespace Code
