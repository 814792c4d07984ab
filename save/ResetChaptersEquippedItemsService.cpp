#include "save/ResetChaptersEquippedItemsService.h"

#include "save/ISlotsService.h"

namespace Code {

bool ResetChaptersEquippedItemsService::IsReset(int storyId) const
{
    return _restarted.contains({storyId, _slots->GetActiveSlotIndex(storyId)});
}

void ResetChaptersEquippedItemsService::SetReset(int storyId, bool isReset)
{
    const std::pair slot(storyId, _slots->GetActiveSlotIndex(storyId));
    if (isReset)
        _restarted.insert(slot);
    else
        _restarted.erase(slot);
}

Task<> ResetChaptersEquippedItemsService::ResetToChapter(int storyId, int chapterOrder)
{
    auto items = _slots->GetChaptersEquippedItemsData(storyId);
    if (!items)
        co_return;
    if (items->Data.contains(storyId))
        while (items->Data[storyId].erase(chapterOrder))
            ++chapterOrder;
    SetReset(storyId, true);
    co_await _slots->SaveChaptersEquippedItemsData(storyId, *items);
}

} // namespace Code
