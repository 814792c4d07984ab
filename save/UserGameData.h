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
    RecordsByStory<CostumesSaveData> savedHairStyles{};
    RecordsByStory<ClothesSaveData> savedAccessories{};
    RecordsByStory<ClothesSaveData> savedAppearances{};
    RecordsByStory<ClothesSaveData> savedMakeup{};
    RecordsByStoryAndCharacter<CostumesSaveData> savedCharactersCostumes{};
    RecordsByStoryAndCharacter<CostumesSaveData> savedCharactersHairStyles{};
    RecordsByStoryAndCharacter<ClothesSaveData> savedCharactersAccessories{};
    RecordsByStoryAndCharacter<ClothesSaveData> savedCharactersAppearances{};
    RecordsByStoryAndCharacter<ClothesSaveData> savedCharactersMakeup{};
    ChaptersEquippedItemsData chaptersEquippedItems{};
    RecordsByStory<StoryFlagsData> storyFlags{};

    // Takes over each single record that the changes hold.
    void Overlay(const UserGameData& changes);
    void AddItemsOf(const UserGameData& others);
    bool HasItemsOf(const UserGameData& others) const;
    // Whether anybody's clothes of that story are known.
    bool HasClothesOf(int storyId) const;
    friend bool operator==(const UserGameData&, const UserGameData&) = default;
};

// What counts when two devices have changed it since it was `before`.
UserGameData Merged(UserGameData theirs, const UserGameData& before, const UserGameData& ours);

BOOST_DESCRIBE_STRUCT(StoryFlagsData, (), (ChoosesHintsEnabled))
BOOST_DESCRIBE_STRUCT(UserGameData, (),
    (savedCostumes, savedHairStyles, savedAccessories, savedAppearances, savedMakeup, savedCharactersCostumes,
        savedCharactersHairStyles, savedCharactersAccessories, savedCharactersAppearances, savedCharactersMakeup,
        chaptersEquippedItems, storyFlags))

} // namespace Code
