/*
 * Joins showing, rewards, timers and subscriptions into the chapter's side of advertising. The
 * object owns none of its services, so they have to outlive it.
 */
#pragma once

#include "economy/IChapterAds.h"

namespace Code {

class AdRewards;
class AdShows;
class AdvertisementService;
class IAdsProviderService;
class ISubscriptionsService;
class ITimersService;

class ChapterAds : public IChapterAds
{
public:
    void Construct(AdShows& shows, AdRewards& rewards, IAdsProviderService& adsProviderService,
        AdvertisementService& advertisementService, ITimersService& timersService,
        ISubscriptionsService* subscriptionsService);

    // Empty when advertisements aren't initialized or this chapter is already paid.
    Task<std::optional<int>> GetBonus(int chapterId) override;
    Task<AdOutcome> Watch(int storyId, int slotIndex, int chapterId) override;
    // Finishes when the advertisement has ended, or at once when none is due.
    Task<> ShowBeforeChapter(int order) override;

private:
    AdShows* _shows = nullptr;
    AdRewards* _rewards = nullptr;
    IAdsProviderService* _adsProviderService = nullptr;
    AdvertisementService* _advertisementService = nullptr;
    ITimersService* _timersService = nullptr;
    // May be null, unlike the others, which come as references; null counts as not subscribed.
    ISubscriptionsService* _subscriptionsService = nullptr;
};

} // namespace Code
