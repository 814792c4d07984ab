/*
 * Loads the current story's slots again whenever their cache has been cleared. Awake subscribes,
 * so Construct must have run before a clearing is reported.
 */
#include "save/slots/StorySlotCacheLoader.h"

#include "save/ISlotsService.h"
#include "story/gameplay/OpenStory.h"

namespace Code {

void StorySlotCacheLoader::Construct(const OpenStory& open, ISlotsService& slotsService)
{
    _open = &open;
    _slotsService = &slotsService;
}

void StorySlotCacheLoader::Awake()
{
    _cacheCleared =
        _slotsService->OnSlotModelsCacheCleared.Subscribe([this] { Forget(OnCacheClearedAsync(_reload.Restart())); });
}

Task<> StorySlotCacheLoader::OnCacheClearedAsync(std::stop_token stop)
{
    // Lives in the coroutine's frame, so the cover stays until the wait ends, also by an
    // exception.
    const LoadingCover cover(*_inGameLoadingScreen);
    co_await Within(_slotsService->LoadSlotsAsync(_open->currentStoryId(), SlotsLoadingMode::ClearCache), stop);
}

} // namespace Code
