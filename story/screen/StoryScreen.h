/*
 * Declares the one object through which the rest of the game reaches the running story, by way of
 * IStoryScreen. It only points to its helpers, so they must outlive it.
 */
#pragma once

#include "platform/Ref.h"
#include "story/screen/IStoryScreen.h"

namespace Code {

class StoryExit;
class StoryHolds;
class StoryLoop;
class StoryNotices;
class StoryScreenViewModelBinding;

// Hands on what others ask of the story screen to whoever does it.
class StoryScreen : public IStoryScreen
{
public:
    void Construct(StoryLoop& loop, StoryHolds& holds, StoryExit& exit, StoryNotices& notices);
    void Begin(StoryScreenViewModelBinding& screen);

    StoryHold Hold() override;
    bool IsHeld() const override;
    StoryHold Cover() override;
    void ShowSlideBySlideId(int slideId) override;
    void ShowCurrentSlideAgain() override;
    Task<> BackToMainMenuAsync() override;
    void BuildPlatePopup(const QString& message) override;
    ScreenBlackout& Blackout() override;
    SimpleLoadingScreen& InGameLoadingScreen() override;

private:
    StoryLoop* _loop = nullptr;
    StoryHolds* _holds = nullptr;
    StoryExit* _exit = nullptr;
    StoryNotices* _notices = nullptr;
    // Empty until Begin. Blackout and InGameLoadingScreen dereference it without a check, so they
    // must not be called earlier.
    Ref<StoryScreenViewModelBinding> _screen;
};

} // namespace Code
