/*
 * Holds no logic of its own: each request goes to the loop, the holds, the exit, the notices or
 * the screen itself. Construct comes first, then Begin, which gives the same screen to all four
 * helpers and keeps it for Blackout and InGameLoadingScreen. Requests for those two need Begin to
 * have run.
 */
#include "story/screen/StoryScreen.h"

#include "story/screen/StoryExit.h"
#include "story/screen/StoryHolds.h"
#include "story/screen/StoryLoop.h"
#include "story/screen/StoryNotices.h"
#include "story/screen/StoryScreenViewModelBinding.h"

namespace Code {

void StoryScreen::Construct(StoryLoop& loop, StoryHolds& holds, StoryExit& exit, StoryNotices& notices)
{
    _loop = &loop;
    _holds = &holds;
    _exit = &exit;
    _notices = &notices;
}

void StoryScreen::Begin(StoryScreenViewModelBinding& screen)
{
    _screen = &screen;
    _holds->Begin(screen);
    _exit->Begin(screen);
    _notices->Begin(screen);
    // The loop begins last, when the holds, the exit and the notices already have their screen.
    _loop->Begin(screen);
}

StoryHold StoryScreen::Hold()
{
    return _holds->Hold();
}

bool StoryScreen::IsHeld() const
{
    return _holds->IsHeld();
}

StoryHold StoryScreen::Cover()
{
    return _holds->Cover();
}

void StoryScreen::ShowSlideBySlideId(int slideId)
{
    _loop->GoTo(slideId);
}

void StoryScreen::ShowCurrentSlideAgain()
{
    _loop->GoToCurrent();
}

Task<> StoryScreen::BackToMainMenuAsync()
{
    return _exit->ToMenu();
}

void StoryScreen::BuildPlatePopup(const QString& message)
{
    _notices->Show(message);
}

ScreenBlackout& StoryScreen::Blackout()
{
    return _screen->Blackout();
}

SimpleLoadingScreen& StoryScreen::InGameLoadingScreen()
{
    return _screen->InGameLoadingScreen();
}

} // namespace Code
