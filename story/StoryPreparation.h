#pragma once

#include "platform/Task.h"
#include "save/StorySlot.h"
#include "story/model/ChapterModel.h"
#include "story/model/StoryModel.h"

namespace Code {

class ChaptersModelsStorage;
class IAnalyticsService;
class ICatalogueMemory;
class IGameplayService;
class IMainAudioSource;
class ISlotsCache;
class SignalBus;

// Loads a story behind the loading screen until it can be opened: with what other devices have saved, and for the price
// that the player has seen.
class StoryPreparation
{
public:
    void Construct(IGameplayService& gameplay, ISlotsCache& slotsCache, const ChaptersModelsStorage& chapters,
        ICatalogueMemory& catalogueMemory, IAnalyticsService& analytics, IMainAudioSource& mainAudioSource,
        SignalBus& signalBus);

    // Throws Cancelled when the player waits no longer, or when it would cost a cup by now that nobody has named to
    // them.
    Task<> Load(Shared<StoryModel> story, StorySlot slot, Shared<ChapterModel> chapter, bool isWardrobe, bool wasBegun);

private:
    IGameplayService* _gameplay = nullptr;
    ISlotsCache* _slotsCache = nullptr;
    const ChaptersModelsStorage* _chapters = nullptr;
    ICatalogueMemory* _catalogueMemory = nullptr;
    IAnalyticsService* _analytics = nullptr;
    IMainAudioSource* _mainAudioSource = nullptr;
    SignalBus* _signalBus = nullptr;
};

} // namespace Code
