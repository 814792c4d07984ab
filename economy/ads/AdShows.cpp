#include "economy/ads/AdShows.h"

#include "content/IMainAudioSource.h"
#include "platform/Mixer.h"

#include <QScopeGuard>

namespace Code {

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
    _callbacks += ads.RewardedAdCompleted.Subscribe([this](const QString&) {
        if (_showing && !std::exchange(_showing->isRewarded, true))
            _showing->reward();
    });
}

void AdShows::End(AdOutcome outcome)
{
    if (const auto showing = std::exchange(_showing, nullptr))
        showing->end.Finish(showing->isRewarded ? AdOutcome::Rewarded : outcome);
}

Task<AdOutcome> AdShows::Show(AdType adType, Reward reward)
{
    if (_showing)
        co_return AdOutcome::NotReady;
    const auto showing = _showing = std::make_shared<Showing>(Showing{std::move(reward)});
    const bool hasMusic = _mainAudioSource->AudioSource().IsPlaying();
    if (hasMusic)
        _mainAudioSource->Pause();
    const auto quiet = qScopeGuard([this, hasMusic] {
        if (hasMusic)
            _mainAudioSource->Play();
    });
    if (!_adsProviderService->TryToShowAds(adType))
        End(AdOutcome::NotReady);
    co_return co_await showing->end.GetTask();
}

} // namespace Code
