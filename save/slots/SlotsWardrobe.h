#pragma once

#include "save/StorySlot.h"
#include "save/WardrobeSaveData.h"

namespace Code {

class ISaverService;
class StoryModelCache;

// Dresses people: the saver's records say what the player owns, the slot what is worn in it.
class SlotsWardrobe
{
public:
    void Construct(ISaverService& saver, StoryModelCache& cache);

    // See WardrobeSaves.
    WardrobeRecord GetRecord(StorySlot slot, int characterId, WardrobeRecord kind, bool ignoreSlots);
    void SetRecord(StorySlot slot, int characterId, WardrobeRecord record);
    // That chapter begins anew: what was worn from there on is forgotten, and everybody wears what they did in the one
    // before it. Who is dressed for the first time wears nothing yet, which shows as the default clothes.
    void WearAsBefore(StorySlot slot, int chapterOrder);

private:
    ISaverService* _saver = nullptr;
    StoryModelCache* _cache = nullptr;
};

} // namespace Code
