#include "story/screen/StoryScreenViewModelBinding.h"

#include "story/cheats/StoryCheatsService.h"
#include "story/screen/StoryLoop.h"

namespace Code {

void StoryScreenViewModelBinding::tap()
{
    _loop->OnTap();
}

void StoryScreenBootstrapper::Construct(StoryScreenViewModelBinding::Factory& storyScreenFactory, StoryLoop& loop,
    UICanvas& uiCanvas, StoryCheatsService* cheats)
{
    _storyScreenFactory = &storyScreenFactory;
    _loop = &loop;
    _uiCanvas = &uiCanvas;
    _cheats = cheats;
}

void StoryScreenBootstrapper::Initialize()
{
    auto& screen = _storyScreenFactory->Create();
    _uiCanvas->ClearAll(); // the menu
    _loop->Begin(screen);
    if (_cheats)
        _cheats->CreateScreen(screen);
}

} // namespace Code
