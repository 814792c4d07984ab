#pragma once

#include "story/screen/IStoryScreen.h"

namespace Code {

// Stands in for the story around a line or a choice of things: whoever answers has seen them.
class GalleryStoryScreen : public IStoryScreen
{
public:
    Event<> Answered;

    void Use(ScreenBlackout& blackout, SimpleLoadingScreen& loading)
    {
        _blackout = &blackout;
        _loading = &loading;
    }
    StoryHold Hold() override { return nullptr; }
    bool IsHeld() const override { return false; }
    void ShowSlideBySlideId(int) override { Answered(); }
    void ShowCurrentSlideAgain() override {}
    Task<> BackToMainMenuAsync() override { return Finished(); }
    void BuildPlatePopup(const QString&) override {}
    ScreenBlackout& Blackout() override { return *_blackout; }
    SimpleLoadingScreen& InGameLoadingScreen() override { return *_loading; }

private:
    ScreenBlackout* _blackout = nullptr;
    SimpleLoadingScreen* _loading = nullptr;
};

} // namespace Code
