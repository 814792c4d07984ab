/*
 * Fills the chapter's statistics once at the start and passes on later changes to QML.
 */
#include "story/widgets/LastSlideScreen.h"

#include "story/gameplay/IGameplayService.h"

namespace Code {

void LastSlideScreen::Start()
{
    // Needs Construct and the view from QML first, as both are dereferenced here.
    Forget(_statsView->SetStats(
               _gameplay->currentStoryId(), _gameplay->currentChapterId(), _gameplay->previousChapter(), false),
        "LastSlideScreen");
}

void LastSlideScreen::Show(const ChapterEnd& end)
{
    _end = end;
    emit changed();
}

void LastSlideScreen::SetBusy(bool isBusy)
{
    _isBusy = isBusy;
    emit changed();
}

} // namespace Code
