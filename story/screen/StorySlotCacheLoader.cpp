/*
 * Loads the open story's slots again whenever their cache has been cleared. Awake subscribes, and
 * each event starts OnCacheClearedAsync with a token from the shared routine.
 */
#include "story/screen/StorySlotCacheLoader.h"

#include "platform/SettledWithin.h"
#include "save/IShownSlots.h"
#include "story/gameplay/OpenStory.h"
#include "story/screen/IStoryScreen.h"

namespace Code {

namespace {

constexpr Seconds Patience = 10s; // the story can do without them

}

void StorySlotCacheLoader::Construct(const OpenStory& open, IShownSlots& slotsService, IStoryScreen* story)
{
    _open = &open;
    _slotsService = &slotsService;
    _story = story;
}

void StorySlotCacheLoader::Awake()
{
    _cacheCleared =
        _slotsService->OnSlotModelsCacheCleared.Subscribe([this] { Forget(OnCacheClearedAsync(_reload.Restart())); });
}

Task<> StorySlotCacheLoader::OnCacheClearedAsync(std::stop_token stop)
{
    // The hold and the cover are locals of the coroutine, so both last until the wait below ends,
    // however it ends.
    const auto hold = _story ? _story->Hold() : nullptr;
    const LoadingCover cover(*_inGameLoadingScreen);
    const auto loading = _slotsService->LoadSlotsAsync(_open->currentStoryId(), SlotsLoadingMode::ClearCache);
    Forget(loading);
    // Only the wait is limited to 10 seconds; the loading itself isn't given the token.
    co_await SettledWithin(Patience, loading, stop);
}

} // namespace Code
