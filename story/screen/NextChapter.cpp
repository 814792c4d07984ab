/*
 * Leads the reader from the chapter that has ended into the next one, and tells what that costs.
 * Open lets Load save, look for the chapter again and load the story, then turns the result into a
 * new scene, an error popup or a plain return. The loading screen goes up in Load and, unless the
 * story opens, is hidden before Open returns its outcome.
 */
#include "story/screen/NextChapter.h"

#include "platform/LifeOf.h"
#include "platform/Log.h"
#include "platform/Scenes.h"
#include "platform/SettledWithin.h"
#include "save/ISaverService.h"
#include "save/ISlotsProgress.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/OpenStory.h"
#include "story/gameplay/ReadersChapter.h"
#include "story/model/ChapterContents.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

void NextChapter::Construct(IGameplayService& gameplay, const OpenStory& open, const ISlotsProgress& progress,
    ISaverService& saver, const ChapterContents& contents, ReadersChapter& readersChapter, IScenes& scenes,
    IPopupBuilderService& popups)
{
    _gameplay = &gameplay;
    _open = &open;
    _progress = &progress;
    _saver = &saver;
    _contents = &contents;
    _readersChapter = &readersChapter;
    _scenes = &scenes;
    _popups = &popups;
}

Task<> NextChapter::LookForIt()
{
    return _readersChapter->LookForNext();
}

int NextChapter::CoffeePrice(const ChapterModel& ended, const ChapterModel& next) const
{
    // Free if the slot has the next chapter registered and it isn't done yet, or if it is the
    // ended chapter itself. One that is registered and done costs 1, like one that the slot
    // doesn't have.
    const auto slot = _open->Slot();
    const bool isBegun = _progress->HasRegisteredChapter(slot, next.id) &&
                         (next.id == ended.id || !_progress->IsChapterDone(slot, next.id));
    return isBegun ? 0 : 1;
}

Task<NextChapter::Outcome> NextChapter::Open(Shared<ChapterModel> next, bool isNew, std::stop_token stop)
{
    auto outcome = co_await Load(next, isNew, stop);
    // Load has already hidden the loading screen for these two.
    if (outcome == Outcome::CalledOff || outcome == Outcome::Rests)
        co_return outcome;
    // Asked even after a failure, so Closed can replace Failed, and then no error popup comes.
    if (_contents->FindKnownPlace(_open->chapters, _open->Slot()).IsAllRead)
        outcome = Outcome::Closed;
    if (outcome == Outcome::Opens)
        co_await _scenes->Load("Scenes/StoryScene");
    else
        _gameplay->HideLoadingScreen();
    if (outcome == Outcome::Failed)
        Forget(
            NewSimpleErrorOkPopup(*_popups, "Settings.Error.Exclamation", "StoryLoading.Failed", "GameUpdateWidget.Ok")
                .CreateAndShow());
    co_return outcome;
}

Task<NextChapter::Outcome> NextChapter::Load(Shared<ChapterModel> next, bool isNew, std::stop_token stop)
{
    try {
        const auto looking = _readersChapter->LookAgain(stop);
        co_await Within(_saver->UpdateSaveData(), stop);
        co_await SettledWithin(3s, looking, stop);
        _gameplay->ShowLoadingScreen(next);
        const auto price = isNew ? ToLoad::Price::Cup : ToLoad::Price::Nothing;
        co_return co_await _gameplay->LoadStory({.Costs = price, .Chapter = next}) ? Outcome::Opens : Outcome::Failed;
    } catch (const Cancelled&) {
        // If this object is gone, its members mustn't be touched, so its life is checked first. A
        // stop by the caller goes on as an exception; a cancellation from elsewhere becomes an
        // outcome.
        ThrowIfStopped(LifeOf(*this));
        ThrowIfStopped(stop);
        _gameplay->HideLoadingScreen();
        co_return _progress->IsOpen(_open->Slot()) ? Outcome::CalledOff : Outcome::Rests;
    } catch (const std::exception& error) {
        ThrowIfStopped(LifeOf(*this));
        ThrowIfStopped(stop);
        Log::Error(QString("The next chapter didn't open: ") + error.what());
    }
    co_return Outcome::Failed;
}

} // namespace Code
