#include "save/ResetProgressService.h"

#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "save/ISlotsRestart.h"
#include "save/SaveError.h"
#include "story/log/IStoryChronicleService.h"
#include "story/model/ChapterContents.h"

namespace Code {

namespace {
constexpr Seconds PatienceForContent = 10s;
}

void ResetProgressService::Construct(
    ISlotsRestart& slotsService, IStoryChronicleService* chronicle, ChapterContents* contents)
{
    _slots = &slotsService;
    _chronicle = chronicle;
    _contents = contents;
}

Task<> ResetProgressService::ResetStoryProgress(StorySlot slot)
{
    return _last.insert_or_assign(slot, BeginAnew(slot, nullptr)).first->second;
}

Task<> ResetProgressService::ResetProgressToChapter(StorySlot slot, Shared<ChapterModel> chapterModel)
{
    if (chapterModel)
        return _last.insert_or_assign(slot, BeginAnew(slot, chapterModel)).first->second;
    Log::Error(QString("No chapter to go back to in story %1").arg(slot.StoryId));
    return Finished();
}

bool ResetProgressService::IsRunning(StorySlot slot) const
{
    const auto last = _last.find(slot);
    return last != _last.end() && !last->second.IsDone();
}

// From the given chapter on, else the whole story.
Task<> ResetProgressService::BeginAnew(StorySlot slot, Shared<ChapterModel> chapterModel)
{
    const auto player = _player.get_token();
    if (IsRunning(slot))
        co_await Settled(Task<>(_last.at(slot)));
    if (chapterModel && _contents)
        chapterModel = co_await FindRestart(slot, chapterModel, player);
    ThrowIfStopped(player);
    co_await (chapterModel ? _slots->ClearToChapterData(slot, chapterModel) : _slots->ClearStoryData(slot));
    if (_chronicle)
        _chronicle->ClearData(slot);
}

Task<Shared<ChapterModel>> ResetProgressService::FindRestart(
    StorySlot slot, Shared<ChapterModel> chapterModel, std::stop_token player) const
{
    const auto finding = _contents->FindRestart(slot, chapterModel, player);
    co_await SettledWithin(PatienceForContent, finding, player);
    if (!finding.IsDone())
        throw SaveError("the chapters' slides can't be read");
    co_return co_await finding;
}

} // namespace Code
