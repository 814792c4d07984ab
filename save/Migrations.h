#pragma once

#include "save/StorySaveRecords.h"
#include "save/WardrobeSaveData.h"

namespace Code {

// Brings a slot's data of version 1.0 or 2.0 up to date, for whoever imports saves of games before this one: nothing
// calls it so far, as this game's server has none. What the oldest lack was kept once for all slots together, and is
// given here.
class Migrations
{
public:
    Migrations(CostumesSaveData costumes, HairStylesSaveData hairStyles, AppearancesSaveData appearances,
        ChaptersEquippedItemsData equipment, std::vector<int> orders);

    // Throws std::invalid_argument for a version that isn't known.
    void Upgrade(StoryGameData& data) const;

private:
    void AddWhatSlotsHave(StoryGameData& data) const;

    CostumesSaveData _costumes;
    HairStylesSaveData _hairStyles;
    AppearancesSaveData _appearances;
    ChaptersEquippedItemsData _equipment;
    std::vector<int> _orders;
};

} // namespace Code
