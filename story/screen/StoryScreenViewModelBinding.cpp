#include "story/screen/StoryScreenViewModelBinding.h"

#include "story/screen/StoryLoop.h"

namespace Code {

void StoryScreenViewModelBinding::tap()
{
    _loop->OnTap();
}

void StoryScreenBootstrapper::Construct(
    StoryScreenViewModelBinding::Factory& storyScreenFactory, StoryLoop& loop, UICanvas& uiCanvas)
{
    _storyScreenFactory = &storyScreenFactory;
    _loop = &loop;
    _uiCanvas = &uiCanvas;
}

void StoryScreenBootstrapper::Initialize()
{
    auto& screen = _storyScreenFactory->Create();
    _uiCanvas->ClearAll(); // the menu
    _loop->Begin(screen);
}

} // namespace Code
