#pragma once

#include "platform/Json.h"

#include <variant>
#include <vector>

namespace Code {

// What the player owns and wears in one story: one record for each kind of item, for the main character and for every
// other character. `Included` and `IncludedCostumes` tell by chapter id which items came with the chapter.

struct BaseCostumesSaveData
{
    int CurrentCostumeId = 0;
    std::optional<OrderedMap<int, std::vector<int>>> IncludedCostumes;
    friend bool operator==(const BaseCostumesSaveData&, const BaseCostumesSaveData&) = default;
};
struct CostumesSaveData : BaseCostumesSaveData
{
};
struct HairStylesSaveData : BaseCostumesSaveData
{
};

struct AccessoriesSaveData
{
    int CurrentId = 0;
    std::optional<OrderedMap<int, std::vector<int>>> Included;
    std::optional<std::vector<int>> Purchased;
    friend bool operator==(const AccessoriesSaveData&, const AccessoriesSaveData&) = default;
};
struct AppearancesSaveData
{
    int CurrentId = 0;
    std::optional<OrderedMap<int, std::vector<int>>> Included;
    std::optional<std::vector<int>> Purchased;
    friend bool operator==(const AppearancesSaveData&, const AppearancesSaveData&) = default;
};
struct MakeupSaveData
{
    int CurrentId = 0;
    std::optional<OrderedMap<int, std::vector<int>>> Included;
    std::optional<std::vector<int>> Purchased;
    friend bool operator==(const MakeupSaveData&, const MakeupSaveData&) = default;
};

// A record of any kind. It is empty where the player has never been given such an item for that person.
using WardrobeRecord = std::variant<std::optional<CostumesSaveData>, std::optional<HairStylesSaveData>,
    std::optional<AccessoriesSaveData>, std::optional<AppearancesSaveData>, std::optional<MakeupSaveData>>;

// What is worn now; 0 for nothing.
auto& CurrentItem(auto& record)
{
    if constexpr (requires { record.CurrentCostumeId; })
        return record.CurrentCostumeId;
    else
        return record.CurrentId;
}

BOOST_DESCRIBE_STRUCT(BaseCostumesSaveData, (), (CurrentCostumeId, IncludedCostumes))
BOOST_DESCRIBE_STRUCT(CostumesSaveData, (BaseCostumesSaveData), ())
BOOST_DESCRIBE_STRUCT(HairStylesSaveData, (BaseCostumesSaveData), ())
BOOST_DESCRIBE_STRUCT(AccessoriesSaveData, (), (CurrentId, Included, Purchased))
BOOST_DESCRIBE_STRUCT(AppearancesSaveData, (), (CurrentId, Included, Purchased))
BOOST_DESCRIBE_STRUCT(MakeupSaveData, (), (CurrentId, Included, Purchased))

} // namespace Code
