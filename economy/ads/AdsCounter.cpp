/*
 * Keeps the count in the preferences and announces two milestones on the way to storing it.
 */
#include "economy/ads/AdsCounter.h"

#include "economy/ads/TikTokBusinessService.h"
#include "platform/Preferences.h"
#include "server/AnalyticsEvent.h"

namespace Code {

namespace {
const QString AD_WATCHED_COUNT = "AdWatchedCount";
}

void AdsCounter::Construct(Preferences& preferences, TikTokBusinessService& tikTokBusinessService)
{
    _preferences = &preferences;
    _tikTokBusinessService = &tikTokBusinessService;
}

int AdsCounter::Count() const
{
    return _preferences->GetInt(AD_WATCHED_COUNT);
}

void AdsCounter::SetCount(int value)
{
    // Equality, not a threshold, keeps a milestone from being told again as the count grows: going
    // from 9 to 10 reports ten, going from 10 to 11 reports nothing.
    if (value == 25) {
        AnalyticsEvent::TwentyFiveRewardAdsShown();
        _tikTokBusinessService->SubmitEventViewedTwentyFiveAds();
    } else if (value == 10) {
        AnalyticsEvent::TenRewardAdsShown();
        _tikTokBusinessService->SubmitEventViewedTenAds();
    }
    _preferences->SetInt(AD_WATCHED_COUNT, value);
    _preferences->Save();
}

} // namespace Code
