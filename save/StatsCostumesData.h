/*
 * Plain records of granted points, nested by chapter, then costume, then a list with one entry per
 * character and its points. The descriptions name the members for code that walks them
 * generically.
 */
#pragma once

#include "platform/Json.h"

#include <vector>

namespace Code::StatsCostumes {

struct CharacterData
{
    int Id = 0;
    int Points = 0;
    friend bool operator==(const CharacterData&, const CharacterData&) = default;
};
BOOST_DESCRIBE_STRUCT(CharacterData, (), (Id, Points))

} // namespace Code::StatsCostumes

namespace Code {

// The relation points that costumes have granted in one chapter, by costume.
struct StatsCostumesData
{
    // No map and an empty map are different values, also for ==.
    std::optional<OrderedMap<int, std::vector<StatsCostumes::CharacterData>>> DataByCostumes;
    friend bool operator==(const StatsCostumesData&, const StatsCostumesData&) = default;
};
struct StatsCostumesDataChapters
{
    // A chapter may stand here with a null record, which isn't equal to having no entry.
    std::optional<OrderedMap<int, std::optional<StatsCostumesData>>> DataByChapters;
    friend bool operator==(const StatsCostumesDataChapters&, const StatsCostumesDataChapters&) = default;
};

BOOST_DESCRIBE_STRUCT(StatsCostumesData, (), (DataByCostumes))
BOOST_DESCRIBE_STRUCT(StatsCostumesDataChapters, (), (DataByChapters))

} // namespace Code
