#pragma once

#include "platform/Routine.h"
#include "platform/Task.h"
#include "story/screen/IStoryPanels.h"

namespace Code {

class IStoryWardrobe;
class SlideDisplay;
class SlideLine;
class StoryLoop;
class StoryScreenViewModelBinding;

// What a slide asks besides its answers: how the hero is called, and what to wear.
class StoryQuestions : public IDisposable
{
public:
    void Construct(StoryLoop& loop, SlideDisplay& display, SlideLine& line, IStoryWardrobe& wardrobe,
        IChangeHeroNameWidget::Factory& nameFields);
    void Dispose() override { _subscriptions.EndAll(); }

    void Begin(StoryScreenViewModelBinding& screen);
    // To be called when the slide is there as a whole.
    void Ask();
    // To be called when the reader goes on: clothes for which the slide was still waiting are asked for now.
    Task<> AskBeforeNext();
    void Stop() { _asking.Stop(); }

private:
    void AskForHeroName();
    void TakeHeroName();
    Task<> AskForClothes(std::stop_token left);

    StoryLoop* _loop = nullptr;
    SlideDisplay* _display = nullptr;
    SlideLine* _line = nullptr;
    IStoryWardrobe* _wardrobe = nullptr;
    IChangeHeroNameWidget::Factory* _nameFields = nullptr;

    QString _typedName; // and not saved yet
    Subscriptions _subscriptions;
    Routine _asking;
};

} // namespace Code
