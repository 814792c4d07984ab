#include "save/ResetProgressService.h"

#include "platform/Log.h"
#include "save/ISlotsService.h"
#include "story/log/IStoryChronicleService.h"

namespace Code {

void ResetProgressService::Construct(ISlotsService& slotsService, IStoryChronicleService* chronicle)
{
    _slots = &slotsService;
    _chronicle = chronicle;
}

Task<> ResetProgressService::ResetStoryProgress(int storyId)
{
    const auto turn = co_await _resets.EnterGlobal();
    co_await _slots->ClearStoryData(storyId);
    ClearChronicle(storyId);
}

Task<> ResetProgressService::ResetProgressToChapter(int storyId, Shared<ChapterModel> chapterModel)
{
    if (!chapterModel) {
        Log::Error(QString("No chapter to go back to in story %1").arg(storyId));
        co_return;
    }
    const auto turn = co_await _resets.EnterGlobal();
    co_await _slots->ClearToChapterData(storyId, chapterModel);
    ClearChronicle(storyId);
}

void ResetProgressService::ClearChronicle(int storyId)
{
    if (_chronicle)
        _chronicle->ClearData(storyId, _slots->GetActiveSlotIndex(storyId));
}

} // namespace Code
