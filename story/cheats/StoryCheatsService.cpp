#include "story/cheats/StoryCheatsService.h"

#include "core/AppSettingsConfig.h"
#include "story/cheats/StoryScreenCheats.h"
#include "story/screen/StoryScreenViewModelBinding.h"

namespace Code {

void StoryCheatsService::CreateScreen(StoryScreenViewModelBinding& screen)
{
    if (_settings->EnableCheatsPanel)
        _cheatsScreenFactory->Create(screen.RootForMenu()).Init(screen.Stage());
}

} // namespace Code
