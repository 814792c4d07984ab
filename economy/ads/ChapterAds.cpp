/*
 * Decides when a chapter comes with an advertisement and leaves the showing to AdShows. GetBonus
 * tells what watching would bring, Watch shows the rewarded kind and hands the chapter to
 * AdRewards, and ShowBeforeChapter shows an interstitial to those who aren't spared it.
 */
#include "economy/ads/ChapterAds.h"

#include "economy/ISubscriptionsService.h"
#include "economy/ITimersService.h"
#include "economy/ads/AdRewards.h"
#include "economy/ads/AdShows.h"
#include "economy/ads/AdvertisementService.h"

namespace Code {

void ChapterAds::Construct(AdShows& shows, AdRewards& rewards, IAdsProviderService& adsProviderService,
    AdvertisementService& advertisementService, ITimersService& timersService,
    ISubscriptionsService* subscriptionsService)
{
    _shows = &shows;
    _rewards = &rewards;
    _adsProviderService = &adsProviderService;
    _advertisementService = &advertisementService;
    _timersService = &timersService;
    _subscriptionsService = subscriptionsService;
}

Task<std::optional<int>> ChapterAds::GetBonus(int chapterId)
{
    if (!_adsProviderService->IsInitialized() || _rewards->IsChapterPaid(chapterId))
        co_return std::nullopt;
    const auto timer = co_await _timersService->GetTimerStatus(TimerType::Adds);
    // Zero means that the amount isn't known, while the empty result above means that there is no
    // offer.
    co_return timer ? timer->amountDonut.value_or(0) : 0;
}

Task<AdOutcome> ChapterAds::Watch(int storyId, int slotIndex, int chapterId)
{
    const ChapterBonusDto chapter{storyId, slotIndex, chapterId};
    // The chapter and the pointer to the rewards are copied into the callback, because it may run
    // after this call has returned.
    return _shows->Show(AdType::Rewarded, [rewards = _rewards, chapter] { rewards->GiveForChapterAd(chapter); });
}

Task<> ChapterAds::ShowBeforeChapter(int order)
{
    const bool isSubscribed = _subscriptionsService && _subscriptionsService->IsSubscriptionActive();
    // The first chapter in order, an active subscription or the first hour each rule it out.
    const bool isAllowed = order != 1 && !isSubscribed && _advertisementService->IsAllowShowAdvertisement();
    if (isAllowed && _adsProviderService->IsInitialized())
        co_await _shows->Show(AdType::Interstitial);
}

} // namespace Code
