#include "save/slots/StorySlotCacheLoader.h"

#include "save/ISlotsService.h"
#include "story/gameplay/IGameplayService.h"

namespace Code {

void StorySlotCacheLoader::Construct(IGameplayService& gameplayService, ISlotsService& slotsService)
{
    _gameplayService = &gameplayService;
    _slotsService = &slotsService;
}

void StorySlotCacheLoader::Awake()
{
    _cacheCleared = _slotsService->OnSlotModelsCacheCleared.Subscribe(
        [this] { Forget(OnCacheClearedAsync(_reload.Restart()), "StorySlotCacheLoader"); });
}

Task<> StorySlotCacheLoader::OnCacheClearedAsync(std::stop_token stop)
{
    const LoadingCover cover(*_inGameLoadingScreen);
    co_await Within(
        _slotsService->LoadSlotsAsync(_gameplayService->currentStoryId(), SlotsLoadingMode::ClearCache), stop);
}

} // namespace Code
