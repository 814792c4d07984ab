#pragma once

#include "save/EquippedItems.h"
#include "save/WardrobeSaveData.h"

namespace Code {

// What is known of a story in all of its slots, whatever becomes of its chapters' saves.
struct StoryFlagsData
{
    bool ChoosesHintsEnabled = true;
    bool AreNumbersShared = false; // slides of different chapters have been seen to have the same ids
    // By slot and by the number from which on chapters were given up there: when that was, in UTC milliseconds.
    OrderedMap<int, OrderedMap<int, qint64>> Restarts{};
    // By slot: when the player last changed to it or began to read there, in UTC milliseconds. See ActiveSlots.
    std::map<int, qint64> PlayedAt{};

    void FromJson(const Json::Value& json);
    Json::Value ToJson() const; // as older games write it, unless there is more to tell
    friend bool operator==(const StoryFlagsData&, const StoryFlagsData&) = default;
};
BOOST_DESCRIBE_STRUCT(StoryFlagsData, (),
    (ChoosesHintsEnabled, AreNumbersShared, Restarts, PlayedAt)) // for ApplyChanges, which takes each by itself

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
    // What only ever grows: the items, and the times at which slots were played.
    void AddItemsOf(const UserGameData& others);
    bool HasItemsOf(const UserGameData& others) const;
    friend bool operator==(const UserGameData&, const UserGameData&) = default;
};

// What counts when two devices have changed it since it was `before`.
UserGameData Merged(UserGameData theirs, const UserGameData& before, const UserGameData& ours);

BOOST_DESCRIBE_STRUCT(UserGameData, (),
    (savedCostumes, savedHairStyles, savedAccessories, savedAppearances, savedMakeup, savedCharactersCostumes,
        savedCharactersHairStyles, savedCharactersAccessories, savedCharactersAppearances, savedCharactersMakeup,
        chaptersEquippedItems, storyFlags))

} // namespace Code
