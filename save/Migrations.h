#pragma once

#include "save/StorySaveRecords.h"
#include "save/WardrobeSaveData.h"

namespace Code {

// Brings a slot's data of version 1.0 or 2.0 up to date, for whoever imports saves of games before this one: nothing
// calls it so far, as this game's server has none. What the oldest lack was kept once for all slots together, and is
// given here.
struct Migrations
{
    CostumesSaveData Costumes;
    HairStylesSaveData HairStyles;
    AppearancesSaveData Appearances;
    ChaptersEquippedItemsData Equipment;
    std::vector<int> Orders;

    // Throws std::invalid_argument for a version that isn't known.
    void Upgrade(StoryGameData& data) const;

private:
    void AddWhatSlotsHave(StoryGameData& data) const;
};

} // namespace Code
