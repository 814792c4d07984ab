/*
 * Joins the menu bar, the panel with the speeds and the auto-advance service for the story screen.
 * Begin is called once the bar exists, then Show for each slide; Hide and Close pass straight on
 * to the panel.
 */
#pragma once

#include "platform/Container.h"
#include "platform/Ref.h"
#include "platform/Routine.h"
#include "platform/Task.h"
#include "story/screen/IStoryMenuBar.h"

namespace Code {

class ChoicesService;
struct OpenStory;
class IPopupBuilderService;
class IStoryScreen;
class NavigationSlidesService;
class SlideDisplay;
class StoryRewindService;
struct SlideModel;

// Lets auto-advance run where it may, and stops it where the reader has to do something.
class RewindControl : public IStoryMenuBarUser
{
public:
    void Construct(IStoryScreen& screen, SlideDisplay& display, const OpenStory& open, ChoicesService& choices,
        NavigationSlidesService& navigation, StoryRewindService& rewind, IPopupBuilderService& popups,
        IRewindPanelView::Factory& panels);

    void Begin(IStoryMenuBar& bar) override;
    void Show(const SlideModel& slide);
    void Hide() { _panel->Hide(); }
    void Close() { _panel->Close(); }

private:
    bool IsReaderNeeded(const SlideModel& slide) const;
    // Looks just one slide ahead, so auto-advance can stop before the clock of the choice starts.
    bool IsTimedChoiceAhead(const SlideModel& slide) const;
    Task<> LetLook(std::stop_token otherSlide);
    Task<> StopBeforeTimedChoice(std::stop_token otherSlide);

    IStoryScreen* _screen = nullptr;
    SlideDisplay* _display = nullptr;
    const OpenStory* _open = nullptr;
    ChoicesService* _choices = nullptr;
    NavigationSlidesService* _navigation = nullptr;
    StoryRewindService* _rewind = nullptr;
    IPopupBuilderService* _popups = nullptr;
    IRewindPanelView::Factory* _panels = nullptr;

    Ref<IStoryMenuBar> _bar;
    // Set in Begin and used without a check in Show, Hide and Close.
    Ref<IRewindPanelView> _panel;
    Subscription _clicks;
    // Shared by LetLook and StopBeforeTimedChoice: restarting it for a new slide gives the token
    // that ties their waits to that slide.
    Routine _stopping;
};

} // namespace Code
