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
    void Choose(StorySlot slot, int itemId, const std::function<void(int)>& wear) override;

protected:
    // What is asked about a slot that isn't loaded.
    static std::invalid_argument NoActiveSlot(StorySlot slot);
    // Throws when its save isn't loaded.
    const StoryGameData& DataOf(StorySlot slot);
    // That chapter begins anew: what was worn from there on is forgotten, and everybody wears what they did in the one
    // before it. Who is dressed for the first time wears nothing yet, which shows as the default clothes.
    void WearAsBefore(StorySlot slot, int chapterOrder);

    WardrobeRecord GetRecord(StorySlot slot, int characterId, WardrobeRecord kind, bool ignoreSlots) override;
    void SetRecord(StorySlot slot, int characterId, WardrobeRecord record) override;

    StoryModelCache* _cache = nullptr;
};

} // namespace Code
