#pragma once

#include "platform/Json.h"

#include <vector>

namespace Code {

// What the player owns and wears of one kind of clothes in one story: one record for the main character and one for
// every other character. `Included` tells by chapter id which items came with the chapter.
struct ClothesSaveData
{
    int CurrentId = 0; // what is worn now; 0: nothing was ever chosen
    std::optional<OrderedMap<int, std::vector<int>>> Included;
    std::optional<std::vector<int>> Purchased;
    friend bool operator==(const ClothesSaveData&, const ClothesSaveData&) = default;
};

// The same for costumes and hairstyles, whose saves have names of their own.
struct CostumesSaveData
{
    int CurrentCostumeId = 0;
    std::optional<OrderedMap<int, std::vector<int>>> IncludedCostumes;
    friend bool operator==(const CostumesSaveData&, const CostumesSaveData&) = default;
};

BOOST_DESCRIBE_STRUCT(ClothesSaveData, (), (CurrentId, Included, Purchased))
BOOST_DESCRIBE_STRUCT(CostumesSaveData, (), (CurrentCostumeId, IncludedCostumes))

} // namespace Code
