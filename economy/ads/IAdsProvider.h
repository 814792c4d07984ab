/*
 * Sets the contract between AdsProviderService and a source of advertisements: ask whether one is
 * ready, present it, and learn the rest from events.
 */
#pragma once

#include "economy/ads/IAdsProviderService.h"
#include "platform/Observable.h"

namespace Code {

BOOST_DEFINE_ENUM_CLASS(AdsProviderEnum, None, CAS, YandexMobile)

// One source of advertisements.
class IAdsProvider
{
public:
    virtual ~IAdsProvider() = default;
    // Must differ between providers, since a switch to one of the same name is ignored.
    virtual QString SDKName() const = 0;
    virtual const Observable<bool>& IsInitialized() const = 0;
    virtual bool IsInterstitialAdReady() const = 0;
    virtual bool IsRewardedAdReady() const = 0;

    // These carry no provider name; AdsProviderService adds it when it repeats them.
    Event<const AdImpressionData&> OnInterstitialAdImpression;
    Event<const QString&> OnInterstitialAdFailedToShow;
    Event<> OnInterstitialAdClosed;
    Event<const AdImpressionData&> OnRewardedAdImpression;
    Event<const QString&> OnRewardedAdFailedToShow;
    Event<> OnRewardedAdClosed;
    Event<> OnRewardedAdCompleted;

    virtual void InterstitialAdPresent() = 0;
    virtual void RewardedAdPresent() = 0;
};

} // namespace Code
