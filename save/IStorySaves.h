#pragma once

#include "core/Optional.h"
#include "platform/Task.h"
#include "save/StorySaveRecords.h"

namespace Code {

// A slot's save as a whole.
class IStorySaves
{
public:
    virtual ~IStorySaves() = default;

    // With what other devices have changed. Whoever holds it sees every later change too.
    virtual Task<Optional<StorySave>> LoadUserStoryGameDataAsync(StorySlot slot) = 0;
    virtual Task<> SaveStoryAndGameData(StorySlot slot) = 0;
    // Empty until the player has chosen one, and as long as the device knows nothing of the slot.
    virtual QString GetHeroName(StorySlot slot) = 0;
    virtual Task<> SaveHeroNameAsync(StorySlot slot, QString name) = 0;
    virtual Task<> SaveStatsDataForStoryAsync(StorySlot slot, StatsCostumesDataChapters statsCostumeData) = 0;
};

} // namespace Code
