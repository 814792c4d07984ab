/*
 * Registers the advertising services with the application's container and ties them to the
 * interfaces by which other code asks for them. From the source upwards, the chain is PracticeAds,
 * CleverAdsService, AdsProviderService and then AdShows, with ChapterAds on top. Rewards hook into
 * the menu's loading and the daily steps.
 */
#include "economy/ads/AdsBindings.h"

#include "core/OptionalStep.h"
#include "economy/NewDay.h"
#include "economy/ads/AdRewards.h"
#include "economy/ads/AdShows.h"
#include "economy/ads/AdsApi.h"
#include "economy/ads/AdsCounter.h"
#include "economy/ads/AdsImpressionService.h"
#include "economy/ads/AdsProviderService.h"
#include "economy/ads/AdvertisementService.h"
#include "economy/ads/ChapterAds.h"
#include "economy/ads/CleverAdsService.h"
#include "economy/ads/PracticeAds.h"
#include "economy/ads/RewardedAdView.h"
#include "economy/ads/SaveAdMetaService.h"
#include "economy/ads/TikTokBusinessService.h"
#include "platform/services/RecordedTikTokBusiness.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

void BindAds(Container& application)
{
    application.Bind<RecordedTikTokBusiness>().As<ITikTokBusiness>();
    application.Bind<TikTokBusinessService>().Eager();
    BindScreen<PracticeAdWidget>(application);
    // CleverAdsService knows its mediation only as IAdMediation, so this line alone decides where
    // advertisements come from.
    application.Bind<PracticeAds>().As<IAdMediation>();

    application.Bind<AdsCounter>();
    application.Bind<CleverAdsService>().Eager();
    application.Bind<AdsProviderService>().As<IAdsProviderService>();
    application.Bind<AdsImpressionService>().Eager();
    application.Bind<AdvertisementService>().Eager();
    application.Bind<AdShows>();

    application.Bind<SaveAdMetaService>().As<ISaveAdMetaService>();
    application.Bind<AdsApi>().As<IAdsApi>();
    application.Bind<AdRewards>().As<IPlayerMemory>();
    // AdRewards takes part three times: as a player memory, as this step of the menu's loading and
    // as a daily step.
    BindOptionalStep<AdRewards>(
        application, LoadingPlace::Menu, "what watched advertisements still bring", &AdRewards::GiveAll);
    BindDailyStep<AdRewards>(application, &AdRewards::BeginDay);
    application.Bind<ChapterAds>().As<IChapterAds>();
    Behaviour::Link<RewardedAdView>();
}

} // namespace Code
