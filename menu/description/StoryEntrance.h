#pragma once

#include "platform/Task.h"
#include "save/StorySlot.h"
#include "story/model/ChapterModel.h"
#include "story/model/StoryModel.h"

namespace Code {

class IAccountService;
class ICatalogueMemory;
class IChapterAds;
class ICurrencyService;
class IOutfitContainerService;
class ISlotsProgress;
class ServerClock;
class StoryLoadService;
class WardrobeSaves;

// The ways from a story's page into it, and what they ask for: its chapters a cup each, its wardrobe somebody to dress.
class StoryEntrance
{
public:
    void Construct(const ISlotsProgress& progress, const WardrobeSaves& clothes, const IOutfitContainerService& outfits,
        ICurrencyService& currency, IAccountService& accounts, ICatalogueMemory& catalogueMemory,
        const ServerClock& clock, StoryLoadService& loading, IChapterAds* ads);

    bool HasSaves(int storyId) const; // in any slot
    bool HasSaves(StorySlot slot) const;

    bool HasCoffee() const;
    // The same after the server was asked, which may take some seconds.
    Task<bool> HasCoffeeByNow();
    // False when the story didn't open; the player has been told.
    Task<bool> Read(Shared<StoryModel> story, StorySlot slot, Shared<ChapterModel> chapter, std::stop_token stop);

    // Whether there is somebody to dress: so it is for whoever has begun the story in any slot, or owns an outfit of
    // it.
    bool HasWardrobe(StorySlot slot, int chapterId) const;
    Task<bool> OpenWardrobe(Shared<StoryModel> story, StorySlot slot);

private:
    const ISlotsProgress* _progress = nullptr;
    const WardrobeSaves* _clothes = nullptr;
    const IOutfitContainerService* _outfits = nullptr;
    ICurrencyService* _currency = nullptr;
    IAccountService* _accounts = nullptr;
    ICatalogueMemory* _catalogueMemory = nullptr;
    const ServerClock* _clock = nullptr;
    StoryLoadService* _loading = nullptr;
    IChapterAds* _ads = nullptr;
};

} // namespace Code
