/*
 * Records the slides and messages that widgets ask a story screen for, and lends out holds on it
 * as shared pointers. The screen is held as long as one copy of a hold lives, and
 * ScreenStateChangedEvent tells of the first and the last.
 */
#pragma once

#include "story/screen/IStoryScreen.h"
#include "ui/loading/SimpleLoadingScreen.h"

namespace Code::inline StoryTests {

// Notes what its widgets ask for.
struct FakeStoryScreen : IStoryScreen
{
    // Must be set before anything asks for InGameLoadingScreen.
    SimpleLoadingScreen* loading = nullptr;
    std::vector<int> shown; // slides
    std::vector<QString> plates;

    StoryHold Hold() override
    {
        if (auto held = _hold.lock())
            return held;
        // Owns nothing: the deleter only fires the event once the last copy is gone, when IsHeld
        // is already false.
        StoryHold hold(this, [this](const void*) { ScreenStateChangedEvent(false); });
        // Kept before the event is fired, so that whoever hears it finds the screen held.
        _hold = hold;
        ScreenStateChangedEvent(true);
        return hold;
    }
    bool IsHeld() const override { return !_hold.expired(); }
    void ShowSlideBySlideId(int slideId) override { shown.push_back(slideId); }
    void ShowCurrentSlideAgain() override {}
    Task<> BackToMainMenuAsync() override { return Finished(); }
    void BuildPlatePopup(const QString& message) override
    {
        if (!message.isEmpty())
            plates.push_back(message);
    }
    ScreenBlackout& Blackout() override { throw std::logic_error("not faked"); }
    SimpleLoadingScreen& InGameLoadingScreen() override { return *loading; }

private:
    std::weak_ptr<const void> _hold;
};

} // namespace Code::inline StoryTests
