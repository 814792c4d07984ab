#pragma once

#include "platform/Ref.h"
#include "platform/Routine.h"
#include "platform/Task.h"
#include "story/model/SlideModel.h"

namespace Code {

class AutoAdvance;
class ChapterEnding;
class ChapterOpening;
class ChapterSlides;
class ChapterSteps;
class IGameplayService;
class IPopupBuilderService;
class LostThings;
class NavigationSlidesService;
class SlideDisplay;
class SlideLine;
class StoryExit;
class StoryHolds;
class StoryNotices;
class StoryQuestions;
class StoryScreenViewModelBinding;

// Turns taps into the next slide, from where the chapter was left to its end.
class StoryLoop
{
public:
    void Construct(StoryHolds& holds, StoryExit& exit, ChapterSlides& slides, StoryQuestions& questions,
        StoryNotices& notices, AutoAdvance& autoAdvance, SlideDisplay& display, SlideLine& line,
        NavigationSlidesService& navigation, ChapterSteps& steps, const LostThings& lostThings, ChapterOpening& opening,
        ChapterEnding& ending, IGameplayService& gameplay, IPopupBuilderService& popups);

    void Begin(StoryScreenViewModelBinding& screen);
    void OnTap();
    // Nothing lies over the story, and it isn't being left.
    bool CanGoOn() const;
    Task<> GoToNextSlide();
    // Leaves the slide on show, whatever is still going on there.
    void GoTo(int slideId);
    // Also if it was stopped half-way.
    void GoToCurrent();
    // Goes to one of the chapter's last slides, and on from there as if it had been read.
    Task<> EndChapter(int lastSlideId);

private:
    Task<> Start();
    Task<> ShowSlide(int slideId);
    Task<> OfferLater(Shared<SlideModel> slide, std::stop_token newer);
    Task<bool> TryToShow(Shared<SlideModel> slide);
    void PrepareNext(const SlideModel& slide);

    StoryHolds* _holds = nullptr;
    StoryExit* _exit = nullptr;
    ChapterSlides* _slides = nullptr;
    StoryQuestions* _questions = nullptr;
    StoryNotices* _notices = nullptr;
    AutoAdvance* _autoAdvance = nullptr;
    SlideDisplay* _display = nullptr;
    SlideLine* _line = nullptr;
    NavigationSlidesService* _navigation = nullptr;
    ChapterSteps* _steps = nullptr;
    const LostThings* _lostThings = nullptr;
    ChapterOpening* _opening = nullptr;
    ChapterEnding* _ending = nullptr;
    IGameplayService* _gameplay = nullptr;
    IPopupBuilderService* _popups = nullptr;

    Ref<StoryScreenViewModelBinding> _screen;
    Routine _showing;
};

} // namespace Code
