/*
 * An outfit for a save that isn't loaded waits in a pending load, which Save lets finish before it
 * sends the slot.
 */
#include "save/slots/SlotSaves.h"

#include "save/slots/ShownSlots.h"
#include "save/slots/StoryModelCache.h"

namespace Code {

void SlotSaves::Construct(ShownSlots& shown, StoryModelCache& cache)
{
    _shown = &shown;
    _cache = &cache;
}

void SlotSaves::Change(StorySlot slot, const std::function<void(StoryGameData&)>& change)
{
    // Called for its exception alone: Change reports a save that isn't loaded only by its result,
    // which is dropped here.
    _cache->Get(slot);
    _cache->Change(slot, change);
}

void SlotSaves::Equip(StorySlot slot, ChaptersEquippedItemsData chaptersEquippedItems)
{
    if (_cache->Change(slot, [&](auto& data) { data.chaptersEquippedItems = chaptersEquippedItems; }))
        return;
    const auto equipping = LoadAndEquip(slot, std::move(chaptersEquippedItems));
    _equipping.insert_or_assign(slot, equipping);
    Forget(equipping);
}

Task<> SlotSaves::LoadAndEquip(StorySlot slot, ChaptersEquippedItemsData chaptersEquippedItems)
{
    co_await _shown->LoadSave(slot);
    _cache->Change(slot, [&](auto& data) { data.chaptersEquippedItems = chaptersEquippedItems; });
}

Task<> SlotSaves::Save(StorySlot slot)
{
    // The entry is taken out before the wait, so a load that failed stops this Save but not the
    // next one.
    if (const auto equipping = _equipping.extract(slot))
        co_await equipping.mapped();
    co_await _cache->Save(slot);
}

} // namespace Code
