/*
 * Stands between the callers and the source of advertisements: it picks a ready provider, has it
 * present, and repeats its events with the provider's name in front. TryToShowAds leads through
 * GetReadyProvider and SetSpecificProvider, which moves the event subscriptions to the chosen
 * provider. The choice stays after the advertisement ends, so late events still get through.
 */
#include "economy/ads/AdsProviderService.h"

#include "core/AppSettingsConfig.h"
#include "economy/ads/CleverAdsService.h"
#include "platform/Log.h"
#include "server/AnalyticsEvent.h"

namespace Code {

void AdsProviderService::Construct(CleverAdsService& cleverAdsService)
{
    _cleverAdsService = &cleverAdsService;
}

const Observable<bool>& AdsProviderService::IsInitialized() const
{
    return _cleverAdsService->IsInitialized();
}

bool AdsProviderService::TryToShowAds(AdType adType)
{
    auto* const provider = GetReadyProvider(adType);
    if (!provider)
        return false;
    // This has to come before presenting, because a provider may raise events from within the
    // call. PracticeAds reports its impression that way, and it would be lost without the
    // subscriptions.
    SetSpecificProvider(*provider);
    adType == AdType::Interstitial ? provider->InterstitialAdPresent() : provider->RewardedAdPresent();
    AnalyticsEvent::AdsOpen(SpecificProviderName());
    AnalyticsEvent::AdsStarted(SpecificProviderName());
    return true;
}

IAdsProvider* AdsProviderService::GetReadyProvider(AdType adType) const
{
    auto& provider = *_cleverAdsService;
    // A kind that is neither interstitial nor rewarded is never ready.
    const bool isReady = adType == AdType::Interstitial ? provider.IsInterstitialAdReady()
                                                        : adType == AdType::Rewarded && provider.IsRewardedAdReady();
    // Readiness alone isn't enough: the provider must have finished its initialization too.
    if (provider.IsInitialized() && isReady)
        return &provider;
    Log::Error("There is no ready-made advertising provider for " + NameOf(adType) + " ad.");
    return nullptr;
}

QString AdsProviderService::SpecificProviderName() const
{
    return _specificProvider ? _specificProvider->SDKName() : "Error";
}

void AdsProviderService::SetSpecificProvider(IAdsProvider& specificProvider)
{
    // Providers are told apart by name. Staying with the same one keeps its subscriptions as they
    // are.
    if (_specificProvider && _specificProvider->SDKName() == specificProvider.SDKName())
        return;
    // The former provider's subscriptions end first, so that its events aren't repeated under the
    // new one's name.
    _callbacks.EndAll();
    _specificProvider = &specificProvider;
    RegisterCallbacks();
}

void AdsProviderService::RegisterCallbacks()
{
    // The handlers below copy this name, so each event carries the name of the provider it was
    // subscribed to.
    const auto name = SpecificProviderName();
    const auto& provider = *_specificProvider;
    const auto logFailure = [](const char* kind, const QString& error) {
        Log::Error(QString("%1 ad failed to show! Message: %2").arg(kind, error));
    };
    _callbacks += provider.OnInterstitialAdImpression.Subscribe(
        [=, this](const auto& data) { InterstitialAdImpression(name, data); });
    // Listeners hear of a failure before analytics does. AdShows, for one, ends its showing within
    // this call.
    _callbacks += provider.OnInterstitialAdFailedToShow.Subscribe([=, this](const QString& error) {
        logFailure("Interstitial", error);
        InterstitialAdFailedToShow(name, error);
        AnalyticsEvent::AdsFailed(name);
    });
    _callbacks += provider.OnInterstitialAdClosed.Subscribe([=, this] { InterstitialAdClosed(name); });
    _callbacks +=
        provider.OnRewardedAdImpression.Subscribe([=, this](const auto& data) { RewardedAdImpression(name, data); });
    _callbacks += provider.OnRewardedAdFailedToShow.Subscribe([=, this](const QString& error) {
        RewardedAdFailedToShow(name, error);
        logFailure("Rewarded", error);
        AnalyticsEvent::AdsFailed(name);
    });
    _callbacks += provider.OnRewardedAdClosed.Subscribe([=, this] { RewardedAdClosed(name); });
    // Completion is passed on by itself and doesn't end the showing. In AdShows it gives the
    // reward, and the closing that follows settles the outcome.
    _callbacks += provider.OnRewardedAdCompleted.Subscribe([=, this] {
        RewardedAdCompleted(name);
        AnalyticsEvent::AdsCompleted(name);
    });
}

} // namespace Code
