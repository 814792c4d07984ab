#pragma once

#include "save/StorySaveRecords.h"
#include "save/WardrobeSaveData.h"

namespace Code {

// Brings slots' data of earlier versions up to date. What it lacks was kept once for all slots together: whoever reads
// old saves gives it here. The game doesn't meet any yet.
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
