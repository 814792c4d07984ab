/*
 * Puts the mediation behind the interface that AdsProviderService works with. Readiness is asked
 * of the SDK each time and never stored, while initialization is remembered here.
 */
#pragma once

#include "economy/ads/IAdsProvider.h"
#include "platform/Container.h"
#include "platform/FrameLoop.h"

namespace Code {

class AdsCounter;

// The advertisements of the mediation SDK.
class CleverAdsService : public IAdsProvider, public IInitializable
{
public:
    void Construct(IAdMediation& mediation, AdsCounter& adsCounter);
    void Initialize() override;

    // Goes out with events and analytics, and AdsProviderService recognizes a provider by it.
    QString SDKName() const override { return "CAS"; }
    const Observable<bool>& IsInitialized() const override { return _isInitialized; }
    bool IsInterstitialAdReady() const override { return _mediation->Interstitial().IsReady(); }
    bool IsRewardedAdReady() const override { return _mediation->Rewarded().IsReady(); }
    void InterstitialAdPresent() override { _mediation->Interstitial().Present(); }
    void RewardedAdPresent() override;

private:
    void OnInitializedCallback();

    IAdMediation* _mediation = nullptr;
    AdsCounter* _adsCounter = nullptr;
    // Turned on by the mediation's Initialized event; a failed start leaves it untouched.
    Observable<bool> _isInitialized;
    Seconds _startInitTime{};
    Subscriptions _callbacks;
};

} // namespace Code
