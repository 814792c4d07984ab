/*
 * Brings the reader from the story to the menu and keeps their place on the way. Begin listens for
 * moments when the place should be saved, and for news that the save no longer belongs to this
 * reading. Such news goes to Explain, which queues a message and then takes the common way out,
 * ToMenu. _isLeaving keeps a second call from starting while the first is under way.
 */
#include "story/screen/StoryExit.h"

#include "core/AppActivityController.h"
#include "platform/LifeOf.h"
#include "platform/Scenes.h"
#include "platform/SignalBus.h"
#include "save/ChapterSaves.h"
#include "story/gameplay/ChapterFiles.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/gameplay/IGameplayService.h"
#include "story/screen/StoryScreenViewModelBinding.h"
#include "ui/popups/IPopupBuilderService.h"
#include "ui/popups/LastingPopups.h"
#include "ui/screens/PlayerReturns.h"
#include "ui/screens/WidgetQueueService.h"

#include <QScopedValueRollback>

namespace Code {

void StoryExit::Construct(IGameplayService& gameplay, const OpenStory& open, const ChapterSaves& saves,
    ChapterSteps& steps, const ChapterFiles& files, IScenes& scenes, SignalBus& signalBus,
    WidgetQueueService& greetings, const LastingPopups& lastingPopups, PlayerReturns& returns,
    AppActivityController& appActivity)
{
    _gameplay = &gameplay;
    _open = &open;
    _saves = &saves;
    _steps = &steps;
    _files = &files;
    _scenes = &scenes;
    _signalBus = &signalBus;
    _greetings = &greetings;
    _lastingPopups = &lastingPopups;
    _returns = &returns;
    _appActivity = &appActivity;
}

void StoryExit::Begin(StoryScreenViewModelBinding& screen)
{
    _screen = &screen;
    _subscriptions += _returns->WhenSeenAgain(screen, [this] { Forget(_steps->SavePlace()); });
    _subscriptions += _appActivity->PauseEvent.Subscribe([this](bool isPaused) {
        // Only going away matters here. Coming back is met by WhenSeenAgain above.
        if (!isPaused)
            return;
        Forget(_steps->SavePlace());
        _files->KeepWhatIsAheadIfFull();
    });
    _subscriptions += _saves->PlaceWanted.Subscribe([this](StorySlot slot) {
        // The signal names a slot, and that of another story is none of this one's business.
        if (slot == _open->Slot())
            Forget(_steps->SavePlace());
    });
    // Shared by the two subscriptions below. One lost save may reach it through both, and Explain
    // does nothing once the leaving has begun.
    const auto leave = [this] {
        if (!_steps->IsGivenUp()) // else what was on its way is void because of that
            Forget(Explain(_saves->WasBegunAnew(_open->Slot()) ? "StoryScreen.BegunAnewElsewhere"
                                                               : "StoryScreen.ReadOnElsewhere"));
    };
    _subscriptions += _steps->Saved.Subscribe([leave](ChapterSaveResult result) {
        if (result == ChapterSaveResult::ReadOnElsewhere)
            leave();
    });
    _subscriptions += _saves->Voided.Subscribe([=, this](StorySlot slot) { // also a refused one
        if (slot == _open->Slot())
            leave();
    });
}

Subscription StoryExit::FollowLoadingScreen()
{
    // The caller owns this subscription. It isn't among _subscriptions, so it ends when the caller
    // drops it.
    return _signalBus->Subscribe<LoadingCalledOffSignal>([this](const auto&) { Forget(ToMenu()); });
}

// The last picture stays until the menu takes its place.
Task<> StoryExit::ToMenu()
{
    if (_isLeaving)
        co_return;
    // Holds the flag for as long as this routine lives and puts it back even if the loading
    // throws, so that leaving can be tried again.
    const QScopedValueRollback leaving(_isLeaving, true);
    // Not awaited, so that a slow save doesn't keep the reader here.
    Forget(_steps->SavePlace());
    _files->KeepWhatIsAhead();
    _gameplay->HideLoadingScreen();
    // Has to live until Load is over, so it stays a local of this routine.
    const LoadingCover cover(_screen->InGameLoadingScreen());
    co_await _scenes->Load("Scenes/MainMenuScene");
}

Task<> StoryExit::Explain(QString text)
{
    if (_isLeaving)
        co_return;
    // Takes the builder and the text along, but not this: the popup may be made when the story and
    // its exit have already gone.
    const auto explain = [popups = _lastingPopups->Builder, text] {
        return NewSimpleOkPopup(*popups, "StoryScreen.Left", text, "GameUpdateWidget.Ok", text).CreateAndShow();
    };
    // Queued before the way to the menu is taken, since the routine may not live on after the
    // scene has changed.
    _greetings->EnqueueAndRun<StoryExit>(explain, WidgetQueuePriority::ExplanationPriority);
    co_await ToMenu();
}

bool StoryExit::IsLeaving() const
{
    // The second half covers the time when the story is already being torn down, whoever caused
    // that.
    return _isLeaving || LifeOf(*this).stop_requested();
}

} // namespace Code
