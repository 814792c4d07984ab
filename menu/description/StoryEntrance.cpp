/*
 * Decides whether a story's page may lead into its chapters or its wardrobe, and opens them
 * through the loading service. The questions are answered from saves, outfits and the currency
 * balance, and only HasCoffeeByNow asks the server first. Construct must run before anything else
 * and keeps plain pointers, so the services have to outlive this object.
 */
#include "menu/description/StoryEntrance.h"

#include "characters/IOutfitContainerService.h"
#include "economy/IChapterAds.h"
#include "economy/ICurrencyService.h"
#include "platform/SettledWithin.h"
#include "save/ICatalogueMemory.h"
#include "save/ISlotsProgress.h"
#include "save/WardrobeSaves.h"
#include "server/IAccountService.h"
#include "server/ServerClock.h"
#include "story/StoryLoadService.h"
#include "story/WardrobeStoryScreenFactory.h"

namespace Code {

void StoryEntrance::Construct(const ISlotsProgress& progress, const WardrobeSaves& clothes,
    const IOutfitContainerService& outfits, ICurrencyService& currency, IAccountService& accounts,
    ICatalogueMemory& catalogueMemory, const ServerClock& clock, StoryLoadService& loading, IChapterAds* ads)
{
    _progress = &progress;
    _clothes = &clothes;
    _outfits = &outfits;
    _currency = &currency;
    _accounts = &accounts;
    _catalogueMemory = &catalogueMemory;
    _clock = &clock;
    _loading = &loading;
    _ads = ads;
}

bool StoryEntrance::HasSaves(int storyId) const
{
    // A slot without chapters doesn't count, so a story whose slots are all empty has no saves.
    return std::ranges::any_of(
        _progress->GetStoryProgressModels(storyId), [](const auto& slot) { return !slot.second.Chapters.empty(); });
}

bool StoryEntrance::HasSaves(StorySlot slot) const
{
    return _progress->GetLastChapter(slot) != 0;
}

bool StoryEntrance::HasCoffee() const
{
    return _currency->softCurrencyProperty() > 0;
}

Task<bool> StoryEntrance::HasCoffeeByNow()
{
    constexpr Seconds patience = 5s;
    // If the update is late or fails, the answer rests on the balance known by then.
    co_await SettledWithin(patience, OrLogged(_accounts->UpdateAccount()));
    co_return HasCoffee();
}

Task<bool> StoryEntrance::Read(
    Shared<StoryModel> story, StorySlot slot, Shared<ChapterModel> chapter, std::stop_token stop)
{
    // Ads are optional, and a chapter already registered in this slot is opened without one. The
    // stop token covers only the ad, not the loading after it.
    if (_ads && !_progress->HasRegisteredChapter(slot, chapter->id))
        co_await Within(_ads->ShowBeforeChapter(chapter->order), stop);
    // Set before loading, so the date is kept even if the story then fails to open.
    _catalogueMemory->SetLaunchDate(story->id, _clock->Now());
    co_return co_await _loading->LoadAndOpenStoryScreen(story, slot, chapter);
}

bool StoryEntrance::HasWardrobe(StorySlot slot, int chapterId) const
{
    // The first check concerns this slot and chapter; the other two take only the story's id and
    // hold for whichever slot.
    return _progress->HasRegisteredChapter(slot, chapterId) || _clothes->HasWardrobeSaveData(slot.StoryId) ||
           _outfits->HasPurchasedOutfitsForStory(slot.StoryId);
}

Task<bool> StoryEntrance::OpenWardrobe(Shared<StoryModel> story, StorySlot slot)
{
    return _loading->LoadAndOpenWardrobeStoryScreen({.StoryModel = story}, slot);
}

} // namespace Code
