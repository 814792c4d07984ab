/*
 * Turns the provider's events into the result of one awaited task. Show opens a Showing, asks the
 * provider for an advertisement and waits, while the subscriptions made in Initialize reach that
 * same Showing through End or GiveReward. Initialize therefore has to run before the first Show,
 * or nothing but the time limit would end it.
 */
#include "economy/ads/AdShows.h"

#include "content/IMainAudioSource.h"
#include "platform/Log.h"
#include "platform/Mixer.h"
#include "platform/SettledWithin.h"

#include <QScopeGuard>

namespace Code {

namespace {

constexpr auto LongestAd = 90s; // of the time in which the game runs: on some phones it rests beneath them

} // namespace

void AdShows::Construct(IAdsProviderService& adsProviderService, IMainAudioSource& mainAudioSource)
{
    _adsProviderService = &adsProviderService;
    _mainAudioSource = &mainAudioSource;
}

void AdShows::Initialize()
{
    const auto& ads = *_adsProviderService;
    const auto close = [this](const QString&) { End(AdOutcome::Closed); };
    const auto fail = [this](const QString&, const QString&) { End(AdOutcome::FailedToShow); };
    _callbacks += ads.InterstitialAdClosed.Subscribe(close);
    _callbacks += ads.InterstitialAdFailedToShow.Subscribe(fail);
    _callbacks += ads.RewardedAdClosed.Subscribe(close);
    _callbacks += ads.RewardedAdFailedToShow.Subscribe(fail);
    _callbacks += ads.RewardedAdCompleted.Subscribe([this](const QString&) { GiveReward(); });
}

void AdShows::GiveReward()
{
    if (_showing)
        _showing->isRewarded = true;
    // The reward is taken out of the member before it is called, so a second completion event
    // finds nothing left to give.
    if (const auto reward = std::exchange(_reward, {}))
        reward();
}

void AdShows::End(AdOutcome outcome)
{
    // Emptying _showing first makes later events harmless: a close that follows a failure finds no
    // showing to finish twice. An earned reward outweighs the outcome passed in.
    if (const auto showing = std::exchange(_showing, nullptr))
        showing->end.Finish(showing->isRewarded ? AdOutcome::Rewarded : outcome);
}

Task<AdOutcome> AdShows::Show(AdType adType, Reward reward)
{
    if (_showing)
        co_return AdOutcome::NotReady;
    // This copy keeps the Showing alive after End has emptied the member.
    const auto showing = _showing = std::make_shared<Showing>();
    if (adType == AdType::Rewarded)
        _reward = std::move(reward);
    const bool hasMusic = _mainAudioSource->AudioSource().IsPlaying();
    if (hasMusic)
        _mainAudioSource->Pause();
    const auto quiet = qScopeGuard([this, hasMusic] {
        if (hasMusic)
            _mainAudioSource->Play();
    });
    // The showing is then over already, so the loop below makes no round.
    if (!_adsProviderService->TryToShowAds(adType))
        End(AdOutcome::NotReady);
    const auto end = showing->end.GetTask();
    // One second is added each round, so at most 90 rounds pass before the wait is given up.
    for (auto waited = 0s; waited < LongestAd && !end.IsDone(); waited += 1s)
        co_await SettledWithin(1s, end);
    if (!end.IsDone()) {
        Log::Error("The network doesn't tell that its advertisement is over.");
        End(AdOutcome::FailedToShow);
    }
    co_return co_await end;
}

} // namespace Code
