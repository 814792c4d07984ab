#include "story/screen/StoryScreenViewModelBinding.h"

#include "story/screen/StoryLoop.h"

namespace Code {

void StoryScreenViewModelBinding::Start()
{
    _exits = _exitButton->Clicked.Subscribe([this] { Forget(_loop->BackToMainMenuAsync(), "StoryScreen"); });
}

void StoryScreenViewModelBinding::tap()
{
    _loop->OnTap();
}

void StoryScreenViewModelBinding::SetPlace(const QString& place)
{
    _place = place;
    emit placeChanged();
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
