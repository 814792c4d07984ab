#pragma once

#include "platform/Container.h"
#include "platform/Ref.h"
#include "platform/Tween.h"
#include "story/screen/IStoryScreen.h"

namespace Code {

class AppActivityController;
class IPopupBuilderService;
class StoryScreenViewModelBinding;

// Keeps the story still as long as anything covers it or waits for an answer.
class StoryHolds : public IDisposable
{
public:
    void Construct(IStoryScreen& story, IPopupBuilderService& popups, AppActivityController& appActivity);
    void Dispose() override { _subscriptions.EndAll(); }

    void Begin(StoryScreenViewModelBinding& screen);
    StoryHold Hold();
    StoryHold Cover();
    bool IsHeld() const { return !_hold.expired(); }
    // True for a moment after the last hold has gone: the second of two quick taps that close a popup mustn't turn the
    // page.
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
