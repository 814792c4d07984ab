#pragma once

#include "platform/Event.h"
#include "platform/Task.h"

#include <QString>

namespace Code {

class ScreenBlackout;
class SimpleLoadingScreen;

// Keep it as long as something covers the story or waits for an answer: meanwhile neither taps nor auto-advance turn
// the page, and no clock runs. It may outlive the story.
using StoryHold = std::shared_ptr<const void>;

// What those who stand on the story screen may ask of it. Bound in the story scene, for widgets and services alike.
class IStoryScreen
{
public:
    virtual ~IStoryScreen() = default;

    // True when the first hold came, false when the last one has gone.
    Event<bool> ScreenStateChangedEvent;
    virtual StoryHold Hold() = 0;
    virtual bool IsHeld() const = 0;
    // Holds the story and hides the slide's line, for what lies over the picture.
    virtual StoryHold Cover() { return Hold(); }
    // Covers the story as long as that panel is there.
    void CoverWhile(const QObject& panel)
    {
        QObject::connect(&panel, &QObject::destroyed, &panel, [cover = Cover()] {});
    }

    // Leaves the slide on show, whatever is still going on there.
    virtual void ShowSlideBySlideId(int slideId) = 0;
    // Also one that was stopped half-way.
    virtual void ShowCurrentSlideAgain() = 0;
    // The place in the story is kept.
    virtual Task<> BackToMainMenuAsync() = 0;

    // A short notice. The hero's name is put in; an empty one is no notice.
    virtual void BuildPlatePopup(const QString& message) = 0;
    virtual ScreenBlackout& Blackout() = 0;
    virtual SimpleLoadingScreen& InGameLoadingScreen() = 0;
};

} // namespace Code
