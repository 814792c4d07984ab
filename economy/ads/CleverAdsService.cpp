/*
 * Adapts the mediation SDK to the provider interface. Initialize forwards the events of both kinds
 * of advertisement one to one and then starts the SDK; the first answer sets the initialized flag
 * and reports how long the start took.
 */
#include "economy/ads/CleverAdsService.h"

#include "economy/ads/AdsCounter.h"
#include "server/AnalyticsEvent.h"

namespace Code {

void CleverAdsService::Construct(IAdMediation& mediation, AdsCounter& adsCounter)
{
    _mediation = &mediation;
    _adsCounter = &adsCounter;
}

void CleverAdsService::Initialize()
{
    _callbacks += _mediation->Initialized.Subscribe([this] { OnInitializedCallback(); });
    _callbacks += _mediation->InitializationFailed.Subscribe(
        [this](const QString&) { AnalyticsEvent::AdsInitFailed(SDKName()); });

    const auto& interstitial = _mediation->Interstitial();
    _callbacks += interstitial.Impression.Subscribe([this](const auto& data) { OnInterstitialAdImpression(data); });
    _callbacks += interstitial.FailedToShow.Subscribe([this](const auto& why) { OnInterstitialAdFailedToShow(why); });
    _callbacks += interstitial.Closed.Subscribe([this] { OnInterstitialAdClosed(); });
    const auto& rewarded = _mediation->Rewarded();
    _callbacks += rewarded.Impression.Subscribe([this](const auto& data) { OnRewardedAdImpression(data); });
    _callbacks += rewarded.FailedToShow.Subscribe([this](const auto& why) { OnRewardedAdFailedToShow(why); });
    _callbacks += rewarded.Closed.Subscribe([this] { OnRewardedAdClosed(); });
    _callbacks += rewarded.RewardEarned.Subscribe([this] { OnRewardedAdCompleted(); });

    _startInitTime = FrameLoop::Current().RealTime();
    // Comes last, since the mediation may answer from within Start, as PracticeAds does. Without
    // the subscriptions that answer would be missed, and without the start time the duration would
    // be wrong.
    _mediation->Start();
}

void CleverAdsService::OnInitializedCallback()
{
    _isInitialized = true;
    const auto seconds = qint64((FrameLoop::Current().RealTime() - _startInitTime).count());
    // The parts aren't padded with zeros: 3725 seconds become "1:2:5".
    const auto time = QString("%1:%2:%3").arg(seconds / 3600).arg(seconds / 60 % 60).arg(seconds % 60);
    AnalyticsEvent::AdsInitFinished(time, SDKName());
}

void CleverAdsService::RewardedAdPresent()
{
    _mediation->Rewarded().Present();
    // Counts presentations, whether or not the player watches to the end.
    _adsCounter->Increment();
}

} // namespace Code
