/*
 * Offers a lost chapter's two ways out, a restart through ChapterReplay or the menu, and reports
 * itself busy while the restart runs.
 */
#include "features/conspiracy/ConspiracyFailedPopup.h"

#include "features/conspiracy/ChapterReplay.h"
#include "story/screen/IStoryScreen.h"

#include <QScopeGuard>

namespace Code {

void ConspiracyFailedPopup::Construct(ChapterReplay& replay, IStoryScreen& storyScreen)
{
    _replay = &replay;
    _storyScreen = &storyScreen;
}

void ConspiracyFailedPopup::restartChapter()
{
    Forget(RestartChapter());
}

void ConspiracyFailedPopup::backToMenu()
{
    Forget(_storyScreen->BackToMainMenuAsync());
}

Task<> ConspiracyFailedPopup::RestartChapter()
{
    SetBusy(true);
    // A successful restart reloads the scene, and this popup may be gone by then, hence the Ref.
    const auto free = qScopeGuard([self = Ref(this)] {
        if (self)
            self->SetBusy(false);
    });
    co_await _replay->RestartChapter();
}

void ConspiracyFailedPopup::SetBusy(bool isBusy)
{
    _isBusy = isBusy;
    emit busyChanged();
}

} // namespace Code
