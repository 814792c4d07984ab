#include "save/ResetProgressService.h"

#include "platform/Log.h"
#include "save/ISlotsService.h"
#include "story/log/IStoryChronicleService.h"
#include "story/model/ChapterContents.h"

namespace Code {

void ResetProgressService::Construct(
    ISlotsService& slotsService, IStoryChronicleService* chronicle, const ChapterContents* contents)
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
    if (IsRunning(slot))
        co_await Settled(Task<>(_last.at(slot)));
    if (chapterModel && _contents)
        chapterModel = co_await _contents->FindRestart(slot, chapterModel, {});
    co_await (chapterModel ? _slots->ClearToChapterData(slot, chapterModel) : _slots->ClearStoryData(slot));
    if (_chronicle)
        _chronicle->ClearData(slot);
}

} // namespace Code
