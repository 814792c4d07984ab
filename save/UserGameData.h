#pragma once

#include "save/EquippedItems.h"
#include "save/WardrobeSaveData.h"

namespace Code {

struct StoryFlagsData
{
    bool ChoosesHintsEnabled = true;
    friend bool operator==(const StoryFlagsData&, const StoryFlagsData&) = default;
};

template <class T>
using RecordsByStory = OrderedMap<int, std::optional<T>>;
template <class T>
using RecordsByStoryAndCharacter = OrderedMap<int, OrderedMap<int, std::optional<T>>>;

// The player's global game data: what all slots of a story share.
struct UserGameData
{
    RecordsByStory<CostumesSaveData> savedCostumes{};
    RecordsByStory<HairStylesSaveData> savedHairStyles{};
    RecordsByStory<AccessoriesSaveData> savedAccessories{};
    RecordsByStory<AppearancesSaveData> savedAppearances{};
    RecordsByStory<MakeupSaveData> savedMakeup{};
    RecordsByStoryAndCharacter<CostumesSaveData> savedCharactersCostumes{};
    RecordsByStoryAndCharacter<HairStylesSaveData> savedCharactersHairStyles{};
    RecordsByStoryAndCharacter<AccessoriesSaveData> savedCharactersAccessories{};
    RecordsByStoryAndCharacter<AppearancesSaveData> savedCharactersAppearances{};
    RecordsByStoryAndCharacter<MakeupSaveData> savedCharactersMakeup{};
    ChaptersEquippedItemsData chaptersEquippedItems{};
    RecordsByStory<StoryFlagsData> storyFlags{};

    // Takes over each single record that the changes hold.
    void Overlay(const UserGameData& changes);
    // What the player has got elsewhere is theirs in these records too.
    void AddItemsOf(const UserGameData& others);
    friend bool operator==(const UserGameData&, const UserGameData&) = default;
};

BOOST_DESCRIBE_STRUCT(StoryFlagsData, (), (ChoosesHintsEnabled))
BOOST_DESCRIBE_STRUCT(UserGameData, (),
    (savedCostumes, savedHairStyles, savedAccessories, savedAppearances, savedMakeup, savedCharactersCostumes,
        savedCharactersHairStyles, savedCharactersAccessories, savedCharactersAppearances, savedCharactersMakeup,
        chaptersEquippedItems, storyFlags))

} // namespace Code
