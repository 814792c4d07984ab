#pragma once

#include "economy/ads/IAdsProvider.h"

namespace Code {

class CleverAdsService;

class AdsProviderService : public IAdsProviderService
{
public:
    void Construct(CleverAdsService& cleverAdsService);

    const Observable<bool>& IsInitialized() const override;
    bool TryToShowAds(AdType adType) override;

    // "Error" before the first advertisement.
    QString SpecificProviderName() const;
    // None when there is no advertisement of this kind.
    IAdsProvider* GetReadyProvider(AdType adType) const;
    // From now on its events are the service's.
    void SetSpecificProvider(IAdsProvider& specificProvider);

private:
    void RegisterCallbacks();

    IAdsProvider* _cleverAdsService = nullptr;
    IAdsProvider* _specificProvider = nullptr;
    Subscriptions _callbacks;
};

} // namespace Code
