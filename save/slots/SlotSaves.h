#pragma once

#include "save/IPlayerMemory.h"
#include "save/StorySaveRecords.h"

#include <map>

namespace Code {

class ShownSlots;
class StoryModelCache;

// Changes a slot's save and sends it, also while it is still being loaded.
class SlotSaves : public IPlayerMemory
{
public:
    void Construct(ShownSlots& shown, StoryModelCache& cache);
    void BeginPlayer() override { _equipping.clear(); }

    // Throws std::invalid_argument when it isn't loaded.
    void Change(StorySlot slot, const std::function<void(StoryGameData&)>& change);
    // Loads it first if need be.
    void Equip(StorySlot slot, ChaptersEquippedItemsData chaptersEquippedItems);
    Task<> Save(StorySlot slot);

private:
    Task<> LoadAndEquip(StorySlot slot, ChaptersEquippedItemsData chaptersEquippedItems);

    ShownSlots* _shown = nullptr;
    StoryModelCache* _cache = nullptr;
    std::map<StorySlot, Task<>> _equipping;
};

} // namespace Code
