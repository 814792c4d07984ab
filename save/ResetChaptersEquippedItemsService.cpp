/*
 * Takes the outfits of the chapters to be read again out of a slot's save, and marks the slot as
 * restarted.
 */
#include "save/ResetChaptersEquippedItemsService.h"

#include "save/ISlotsService.h"

namespace Code {

void ResetChaptersEquippedItemsService::SetReset(StorySlot slot, bool isReset)
{
    if (isReset)
        _restarted.insert(slot);
    else
        _restarted.erase(slot);
}

Task<> ResetChaptersEquippedItemsService::ResetToChapter(StorySlot slot, int chapterOrder)
{
    auto items = _slots->GetChaptersEquippedItemsData(slot);
    if (!items)
        co_return;
    if (items->Data.contains(slot.StoryId))
        while (items->Data[slot.StoryId].erase(chapterOrder))
            ++chapterOrder;
    // Marked before the wait, so IsReset already holds while the save is under way.
    SetReset(slot, true);
    co_await _slots->SaveChaptersEquippedItemsData(slot, *items);
}

} // namespace Code
