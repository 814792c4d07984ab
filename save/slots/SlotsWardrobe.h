#pragma once

#include "save/slots/SlotsProgress.h"

namespace Code {

class StoryModelCache;

// The part of the slots' service that dresses people: the saver's records say what the player owns, the active slot
// what is worn in it.
class SlotsWardrobe : public SlotsProgress
{
public:
    bool HasWardrobeSaveData(int storyId) const override;
    std::optional<ClothesSaveData> GetClothes(StorySlot slot, int characterId, EquippedItemType kind) override;
    void SetClothes(StorySlot slot, int characterId, EquippedItemType kind, ClothesSaveData clothes) override;
    void Choose(StorySlot slot, int itemId, const std::function<void(int)>& wear) override;

protected:
    // What is asked about a slot that isn't loaded.
    static std::invalid_argument NoActiveSlot(StorySlot slot);
    // Throws when its save isn't loaded.
    const StoryGameData& DataOf(StorySlot slot);

    StoryModelCache* _cache = nullptr;
};

} // namespace Code
