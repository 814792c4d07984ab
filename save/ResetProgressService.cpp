/*
 * Restarts a story, or a story from one of its chapters, one restart at a time in each slot. Each
 * request becomes a task kept by slot, which waits for the slot's previous one, then for the
 * permission to begin, and only then clears the save and the chronicle. A change of player stops
 * what hasn't come to the clearing yet.
 */
#include "save/ResetProgressService.h"

#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "save/IChapterDataManager.h"
#include "save/ISlotsProgress.h"
#include "save/ISlotsRestart.h"
#include "save/SaveError.h"
#include "story/log/IStoryChronicleService.h"
#include "story/model/ChapterContents.h"

namespace Code {

namespace {
constexpr Seconds PatienceForContent = 10s;
}

void ResetProgressService::Construct(ISlotsRestart& slotsService, const ISlotsProgress& progress,
    IChapterDataManager& chapters, IStoryChronicleService* chronicle, ChapterContents* contents)
{
    _progress = &progress;
    _chapters = &chapters;
    _slots = &slotsService;
    _chronicle = chronicle;
    _contents = contents;
}

Task<> ResetProgressService::ResetStoryProgress(StorySlot slot)
{
    // BeginAnew is called before the map changes, so the task it finds there is the slot's
    // previous restart and not itself.
    return _last.insert_or_assign(slot, BeginAnew(slot, nullptr, Finished(true))).first->second;
}

Task<> ResetProgressService::ResetProgressToChapter(
    StorySlot slot, Shared<ChapterModel> chapterModel, Task<bool> mayBegin)
{
    if (chapterModel)
        return _last.insert_or_assign(slot, BeginAnew(slot, chapterModel, mayBegin)).first->second;
    Log::Error(QString("No chapter to go back to in story %1").arg(slot.StoryId));
    return Finished();
}

Task<Shared<ChapterModel>> ResetProgressService::FindBeginning(StorySlot slot, Shared<ChapterModel> chapterModel)
{
    const auto player = _player.get_token();
    // Without contents the given chapter is taken as it is.
    if (!_contents)
        co_return chapterModel;
    const auto restart = co_await FindRestart(slot, chapterModel, player);
    // The save before that one will be the last, and tells what follows.
    const auto progress = _progress->GetStoryProgress(slot).value_or(StoryProgressModel());
    const auto own = progress.Chapters.find(restart->id);
    // std::prev needs a record before this one. With records 11, 12 and 13 and a restart at 13,
    // the place of 12 is loaded.
    if (restart->order > 1 && own != progress.Chapters.end() && own != progress.Chapters.begin())
        co_await _chapters->LoadPlaces(slot, {std::prev(own)->first});
    co_return co_await _contents->FindBeginning(slot, restart, player);
}

bool ResetProgressService::IsRunning(StorySlot slot) const
{
    const auto last = _last.find(slot);
    return last != _last.end() && !last->second.IsDone();
}

// From the given chapter on, else the whole story.
Task<> ResetProgressService::BeginAnew(StorySlot slot, Shared<ChapterModel> chapterModel, Task<bool> mayBegin)
{
    // Taken before the first wait: later, _player may already be the next player's.
    const auto player = _player.get_token();
    if (IsRunning(slot))
        co_await Settled(Task<>(_last.at(slot)));
    if (!co_await mayBegin)
        throw NeverSent("nothing may begin anew");
    if (chapterModel && _contents)
        chapterModel = co_await FindRestart(slot, chapterModel, player);
    // The waits above may have outlasted the player, whose successor's saves mustn't be cleared.
    ThrowIfStopped(player);
    co_await (chapterModel ? _slots->ClearToChapterData(slot, chapterModel) : _slots->ClearStoryData(slot));
    // Reached only when the clearing didn't throw, so a failed restart keeps its chronicle.
    if (_chronicle)
        _chronicle->ClearData(slot);
}

// Needs _contents; both callers check it first.
Task<Shared<ChapterModel>> ResetProgressService::FindRestart(
    StorySlot slot, Shared<ChapterModel> chapterModel, std::stop_token player) const
{
    const auto finding = _contents->FindRestart(slot, chapterModel, player);
    co_await SettledWithin(PatienceForContent, finding, player);
    // Not done after ten seconds means giving up; otherwise the last line hands on the result or
    // the error.
    if (!finding.IsDone())
        throw SaveError("the chapters' slides can't be read");
    co_return co_await finding;
}

} // namespace Code
