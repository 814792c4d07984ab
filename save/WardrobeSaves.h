#pragma once

#include "save/IStorySaves.h"
#include "save/WardrobeSaveData.h"

#include <functional>

namespace Code {

// What the people of a story own and wear. One record for each person (0 is the hero) and kind of item says what they
// own in all slots, and what they wear in the given one.
class WardrobeSaves : public IStorySaves
{
public:
    // With `ignoreSlots` it says what was worn last, in whichever slot.
    template <class Record>
    std::optional<Record> Get(StorySlot slot, int characterId, bool ignoreSlots = false)
    {
        return std::get<std::optional<Record>>(GetRecord(slot, characterId, std::optional<Record>(), ignoreSlots));
    }
    // Kept on the device until the slot is saved.
    template <class Record>
    void Set(StorySlot slot, int characterId, Record record)
    {
        SetRecord(slot, characterId, std::optional(std::move(record)));
    }

    // The same, each by its name.
    auto GetSaveCostumes(StorySlot slot, bool ignoreSlots) { return Get<CostumesSaveData>(slot, 0, ignoreSlots); }
    auto GetSaveHairStyles(StorySlot slot, bool ignoreSlots) { return Get<HairStylesSaveData>(slot, 0, ignoreSlots); }
    auto GetSaveAccessories(StorySlot slot, bool ignoreSlots) { return Get<AccessoriesSaveData>(slot, 0, ignoreSlots); }
    auto GetSaveAppearances(StorySlot slot, bool ignoreSlots) { return Get<AppearancesSaveData>(slot, 0, ignoreSlots); }
    auto GetSaveMakeup(StorySlot slot, bool ignoreSlots) { return Get<MakeupSaveData>(slot, 0, ignoreSlots); }
    auto GetCharacterSaveCostumes(StorySlot slot, int id, bool ignoreSlots)
    {
        return Get<CostumesSaveData>(slot, id, ignoreSlots);
    }
    auto GetCharacterSaveHairStyles(StorySlot slot, int id, bool ignoreSlots)
    {
        return Get<HairStylesSaveData>(slot, id, ignoreSlots);
    }
    auto GetCharacterSaveAccessories(StorySlot slot, int id, bool ignoreSlots)
    {
        return Get<AccessoriesSaveData>(slot, id, ignoreSlots);
    }
    auto GetCharacterSaveAppearances(StorySlot slot, int id, bool ignoreSlots)
    {
        return Get<AppearancesSaveData>(slot, id, ignoreSlots);
    }
    auto GetCharacterSaveMakeup(StorySlot slot, int id, bool ignoreSlots)
    {
        return Get<MakeupSaveData>(slot, id, ignoreSlots);
    }
    void SetCostumesData(StorySlot slot, CostumesSaveData data) { Set(slot, 0, std::move(data)); }
    void SetHairStylesData(StorySlot slot, HairStylesSaveData data) { Set(slot, 0, std::move(data)); }
    void SetAccessoriesData(StorySlot slot, AccessoriesSaveData data) { Set(slot, 0, std::move(data)); }
    void SetAppearancesData(StorySlot slot, AppearancesSaveData data) { Set(slot, 0, std::move(data)); }
    void SetMakeupData(StorySlot slot, MakeupSaveData data) { Set(slot, 0, std::move(data)); }
    void SetCharacterCostumesData(StorySlot slot, int id, CostumesSaveData data) { Set(slot, id, std::move(data)); }
    void SetCharacterHairStylesData(StorySlot slot, int id, HairStylesSaveData data) { Set(slot, id, std::move(data)); }
    void SetCharacterAccessoriesData(StorySlot slot, int id, AccessoriesSaveData data)
    {
        Set(slot, id, std::move(data));
    }
    void SetCharacterAppearancesData(StorySlot slot, int id, AppearancesSaveData data)
    {
        Set(slot, id, std::move(data));
    }
    void SetCharacterMakeupData(StorySlot slot, int id, MakeupSaveData data) { Set(slot, id, std::move(data)); }

    virtual bool HasWardrobeSaveData(int storyId) const = 0;
    // The player has chosen an item, perhaps one that is worn already: that is saved all the same, as another device
    // may have put on something else since. `wear` puts it on, and is called with another id first, which shows what
    // the choice changes.
    virtual void Choose(StorySlot slot, int itemId, const std::function<void(int)>& wear) = 0;
    virtual std::optional<std::vector<int>> GetWardrobeCharactersOrder(StorySlot slot) = 0;
    virtual Task<> SaveWardrobeCharactersOrder(StorySlot slot, std::vector<int> saveData) = 0;
    // With which clothes each chapter began.
    virtual std::optional<ChaptersEquippedItemsData> GetChaptersEquippedItemsData(StorySlot slot) = 0;
    // Saved with the next SaveStoryAndGameData.
    virtual void SetChaptersEquippedItemsData(StorySlot slot, ChaptersEquippedItemsData chaptersEquippedItems) = 0;
    virtual Task<> SaveChaptersEquippedItemsData(StorySlot slot, ChaptersEquippedItemsData chaptersEquippedItems) = 0;

protected:
    // An empty record says which kind is meant.
    virtual WardrobeRecord GetRecord(StorySlot slot, int characterId, WardrobeRecord kind, bool ignoreSlots) = 0;
    virtual void SetRecord(StorySlot slot, int characterId, WardrobeRecord record) = 0;
};

} // namespace Code
