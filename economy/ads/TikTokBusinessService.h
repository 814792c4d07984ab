#pragma once

#include "platform/Container.h"

#include <QString>

namespace Code {

class ITikTokBusiness;
struct AppSettingsConfig;

// Tells the network that brought a player what the player's advertisements have come to. Before it has started, and in
// stores that it doesn't serve, nothing is told or kept.
class TikTokBusinessService : public IInitializable
{
public:
    void Construct(ITikTokBusiness& sdk, const AppSettingsConfig& appSettingsConfig);
    void Initialize() override;

    bool IsInitialized = false;
    void SubmitEventViewedTenAds() { Submit("Viewed_10_Ads", "The user viewed 10 advertisements."); }
    void SubmitEventViewedTwentyFiveAds() { Submit("Viewed_25_Ads", "The user viewed 25 advertisements."); }
    // JSON
    void SubmitEventAdRevenue(const QString& revenue) { Submit("Ad_Revenue", revenue); }

private:
    void OnInitialized(bool success, int errorCode, const QString& message);
    void Submit(const QString& name, const QString& value);

    ITikTokBusiness* _sdk = nullptr;
    const AppSettingsConfig* _appSettingsConfig = nullptr;
};

} // namespace Code
