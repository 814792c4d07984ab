#pragma once

#include "economy/ads/IAdsProviderService.h"
#include "platform/Container.h"

namespace Code {

class IAppMetrica;
class TikTokBusinessService;

// Reports each advertisement that was seen, and what it has earned.
class AdsImpressionService : public IInitializable
{
public:
    void Construct(
        IAdsProviderService& adsProviderService, TikTokBusinessService& tikTokBusinessService, IAppMetrica& metrica);
    void Initialize() override;

private:
    void OnAdImpression(const QString& sdkName, const AdImpressionData& data, AdType adType);
    void SendAdRevenue(const QString& sdkName, const AdImpression& impression, AdType adType);
    // For networks that report in a text of their own (JSON).
    void SendAdRevenue(const QString& sdkName, const QString& impression, AdType adType);

    IAdsProviderService* _adsProviderService = nullptr;
    TikTokBusinessService* _tikTokBusinessService = nullptr;
    IAppMetrica* _metrica = nullptr;
    Subscriptions _impressions;
};

} // namespace Code
