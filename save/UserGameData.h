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
    std::optional<RecordsByStory<CostumesSaveData>> savedCostumes;
    std::optional<RecordsByStory<HairStylesSaveData>> savedHairStyles;
    std::optional<RecordsByStory<AccessoriesSaveData>> savedAccessories;
    std::optional<RecordsByStory<AppearancesSaveData>> savedAppearances;
    std::optional<RecordsByStory<MakeupSaveData>> savedMakeup;
    std::optional<RecordsByStoryAndCharacter<CostumesSaveData>> savedCharactersCostumes;
    std::optional<RecordsByStoryAndCharacter<HairStylesSaveData>> savedCharactersHairStyles;
    std::optional<RecordsByStoryAndCharacter<AccessoriesSaveData>> savedCharactersAccessories;
    std::optional<RecordsByStoryAndCharacter<AppearancesSaveData>> savedCharactersAppearances;
    std::optional<RecordsByStoryAndCharacter<MakeupSaveData>> savedCharactersMakeup;
    std::optional<ChaptersEquippedItemsData> chaptersEquippedItems;
    std::optional<RecordsByStory<StoryFlagsData>> storyFlags;
};

BOOST_DESCRIBE_STRUCT(StoryFlagsData, (), (ChoosesHintsEnabled))
BOOST_DESCRIBE_STRUCT(UserGameData, (),
    (savedCostumes, savedHairStyles, savedAccessories, savedAppearances, savedMakeup, savedCharactersCostumes,
        savedCharactersHairStyles, savedCharactersAccessories, savedCharactersAppearances, savedCharactersMakeup,
        chaptersEquippedItems, storyFlags))

} // namespace Code
