#pragma once

#include "platform/Json.h"

namespace Code {

enum class EquippedItemType
{
    Costume = 0,
    HairStyle = 1,
    Appearance = 2,
    Accessory = 3,
    Makeup = 4
};

// What everybody wore in one chapter. 0 means nothing; the maps go from character id to item id.
struct ChapterEquippedItems
{
    int CostumeId = 0;
    int HairStyleId = 0;
    int AccessoryId = 0;
    int MakeupId = 0;
    int AppearanceId = 0;
    OrderedMap<int, int> CharactersCostumes;
    OrderedMap<int, int> CharactersHairStyles;
    OrderedMap<int, int> CharactersAccessories;
    OrderedMap<int, int> CharactersMakeup;
    OrderedMap<int, int> CharactersAppearances;
    friend bool operator==(const ChapterEquippedItems&, const ChapterEquippedItems&) = default;
};

struct ChaptersEquippedItemsData
{
    // story id → order of the chapter in the story; 0: before it was begun
    OrderedMap<int, OrderedMap<int, ChapterEquippedItems>> Data;

    // Of that chapter, and of all behind it.
    void ForgetFrom(int storyId, int chapterOrder)
    {
        auto story = Data.find(storyId);
        if (story == Data.end())
            return;
        auto& chapters = story.value();
        for (auto one = chapters.begin(); one != chapters.end();)
            one = one->first < chapterOrder ? std::next(one) : chapters.erase(one);
    }
    friend bool operator==(const ChaptersEquippedItemsData&, const ChaptersEquippedItemsData&) = default;
};

BOOST_DESCRIBE_STRUCT(ChapterEquippedItems, (),
    (CostumeId, HairStyleId, AccessoryId, MakeupId, AppearanceId, CharactersCostumes, CharactersHairStyles,
        CharactersAccessories, CharactersMakeup, CharactersAppearances))
BOOST_DESCRIBE_STRUCT(ChaptersEquippedItemsData, (), (Data))

} // namespace Code
