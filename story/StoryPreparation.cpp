#include "story/StoryPreparation.h"

#include "content/IMainAudioSource.h"
#include "platform/SignalBus.h"
#include "save/ICatalogueMemory.h"
#include "save/ISlotsCache.h"
#include "server/AnalyticsEvent.h"
#include "server/IAnalyticsService.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/IGameplayService.h"
#include "story/model/ChaptersModelsStorage.h"

namespace Code {

void StoryPreparation::Construct(IGameplayService& gameplay, ISlotsCache& slotsCache,
    const ChaptersModelsStorage& chapters, ICatalogueMemory& catalogueMemory, IAnalyticsService& analytics,
    IMainAudioSource& mainAudioSource, SignalBus& signalBus)
{
    _gameplay = &gameplay;
    _slotsCache = &slotsCache;
    _chapters = &chapters;
    _catalogueMemory = &catalogueMemory;
    _analytics = &analytics;
    _mainAudioSource = &mainAudioSource;
    _signalBus = &signalBus;
}

Task<> StoryPreparation::Load(
    Shared<StoryModel> story, StorySlot slot, Shared<ChapterModel> chapter, bool isWardrobe, bool wasBegun)
{
    std::stop_source leaving;
    const auto calledOff =
        _signalBus->Subscribe<LoadingCalledOffSignal>([&leaving](const auto&) { leaving.request_stop(); });
    const auto name = _analytics->GetStoryAnalyticsParam(story->id);
    isWardrobe ? AnalyticsEvent::OpenWardrobe(name, false) : AnalyticsEvent::StoryOpen(name, chapter->order);
    _mainAudioSource->Stop();
    _catalogueMemory->SetLastViewStoryId(story->id);
    const auto icons = _gameplay->InitStory(story, slot);
    const auto saves = _slotsCache->PrepareSlot(slot);
    _gameplay->ShowLoadingScreen(chapter);
    // The save may turn out to rest. Where the story goes on instead, the player is led if that costs nothing.
    if (const auto open = co_await Within(saves, leaving.get_token()); open != slot) {
        const auto place = _chapters->FindPlace(open);
        const auto next = isWardrobe ? place.Current : place.Next;
        if (!next || !(isWardrobe || place.IsBegun))
            throw Cancelled();
        co_return co_await Load(story, open, next, isWardrobe, true);
    }
    // The chapter was paid when the player tapped, but another device has finished it since, or begun the story anew.
    // The next one costs a cup, about which the player decides.
    if (!isWardrobe && wasBegun && !_chapters->FindPlace(slot).IsBegun)
        throw Cancelled();
    co_await Within(icons, leaving.get_token());
    using Price = ToLoad::Price;
    const auto price = isWardrobe ? Price::Whatever : wasBegun ? Price::Nothing : Price::Cup;
    if (!co_await _gameplay->LoadStory({isWardrobe, price, chapter}))
        throw std::runtime_error("its chapter can't be played");
}

} // namespace Code
