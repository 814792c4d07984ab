#pragma once

#include "platform/Container.h"
#include "platform/Ref.h"
#include "platform/Tween.h"
#include "story/screen/IStoryScreen.h"

namespace Code {

class AppActivityController;
class IPopupBuilderService;
class StoryScreenViewModelBinding;

// Who covers the story or waits for an answer: until all of them have let go, it stands still.
class StoryHolds : public IDisposable
{
public:
    void Construct(IStoryScreen& story, IPopupBuilderService& popups, AppActivityController& appActivity);
    void Dispose() override { _subscriptions.EndAll(); }

    void Begin(StoryScreenViewModelBinding& screen);
    StoryHold Hold();
    StoryHold Cover();
    bool IsHeld() const { return !_hold.expired(); }
    // Who closes a popup with two quick taps hasn't read on.
    bool IsJustOver() const;

private:
    void Tell(bool isHeld);
    void FadeLine(double alpha);

    IStoryScreen* _story = nullptr;
    IPopupBuilderService* _popups = nullptr;
    AppActivityController* _appActivity = nullptr;

    Ref<StoryScreenViewModelBinding> _screen;
    std::weak_ptr<const void> _hold, _cover;
    StoryHold _hiddenWindow, _underPopup;
    Tween _lineFade;
    Seconds _lastHeld = -1s;
    Subscriptions _subscriptions;
};

} // namespace Code
