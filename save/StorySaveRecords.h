#pragma once

#include "save/EquippedItems.h"
#include "save/StatsCostumesData.h"
#include "save/StorySlot.h"

#include <memory>
#include <set>

namespace Code {

// How a save slot looks to the player; what a tap on it does depends on it.
enum class SlotViewState
{
    Inactive = 0, // played before, not the active one
    Active = 1,
    Available = 2, // open, not played yet
    Blocked = 3,   // to be bought
};

struct SlotMetaData
{
    QString Name{};
    QString Description{};
    bool IsOpen = false; // only written, for older games
    SlotViewState ViewState = SlotViewState::Inactive;
    // When the player last changed to this slot, in UTC milliseconds. Older games go by it, this one by ActiveSlots.
    qint64 ChosenAt = 0;
    // The state is found out when the save leaves, and is no change.
    friend bool operator==(const SlotMetaData& a, const SlotMetaData& b)
    {
        return std::tie(a.Name, a.Description, a.IsOpen, a.ChosenAt) ==
               std::tie(b.Name, b.Description, b.IsOpen, b.ChosenAt);
    }
};

// What the other characters wear now in one slot.
struct StoryWardrobeCharactersData
{
    struct CharacterData
    {
        int currentCostumeId = 0;
        int currentHairStylesId = 0;
        int currentAccessoryId = 0;
        int currentAppearanceId = 0;
        int currentMakeupId = 0;
        friend bool operator==(const CharacterData&, const CharacterData&) = default;
    };
    OrderedMap<int, CharacterData> wardrobeCharactersData;
    friend bool operator==(const StoryWardrobeCharactersData&, const StoryWardrobeCharactersData&) = default;
};

// Everything that one save slot of a story remembers.
struct StoryGameData
{
    static constexpr auto CurrentVersion = "3.0";

    QString version;
    QString heroName;
    std::optional<SlotMetaData> slotMetaData;
    std::optional<StatsCostumesDataChapters> statsCostumes;
    std::optional<ChaptersEquippedItemsData> chaptersEquippedItems;
    std::optional<std::vector<int>> wardrobeCharactersOrder;
    int currentCostumeId = 0;
    int currentHairStylesId = 0;
    int currentAccessoryId = 0;
    int currentAppearanceId = 0;
    int currentMakeupId = 0;
    std::optional<StoryWardrobeCharactersData> wardrobeCharactersData = StoryWardrobeCharactersData();
    // A copy for another slot: all but this one's name, description and state.
    StoryGameData Clone() const;
    // The names of the members that are null. A game writes each time what it has written once: what was there before
    // was lost.
    std::set<QString> Missing() const;
    friend bool operator==(const StoryGameData&, const StoryGameData&) = default;
};

BOOST_DESCRIBE_ENUM(SlotViewState, Inactive, Active, Available, Blocked)
BOOST_DESCRIBE_STRUCT(SlotMetaData, (), (Name, Description, IsOpen, ViewState, ChosenAt))
BOOST_DESCRIBE_STRUCT(StoryWardrobeCharactersData::CharacterData, (),
    (currentCostumeId, currentHairStylesId, currentAccessoryId, currentAppearanceId, currentMakeupId))
BOOST_DESCRIBE_STRUCT(StoryWardrobeCharactersData, (), (wardrobeCharactersData))
BOOST_DESCRIBE_STRUCT(StoryGameData, (),
    (version, heroName, slotMetaData, statsCostumes, chaptersEquippedItems, wardrobeCharactersOrder, currentCostumeId,
        currentHairStylesId, currentAccessoryId, currentAppearanceId, currentMakeupId, wardrobeCharactersData))

} // namespace Code

namespace Code::SaverSystem {

// A story's save in one slot. Everybody who plays or edits that slot shares the one object.
struct StoryModel
{
    int StoryId = 0;
    int SlotIndex = 0;
    int ActiveSlot = 0; // of the story. It is found out when the save leaves, and is no change
    int Progress = 0;
    bool IsDone = false;
    std::optional<StoryGameData> GameData;

    StorySlot Slot() const { return {StoryId, SlotIndex}; }
    friend bool operator==(const StoryModel& a, const StoryModel& b)
    {
        return std::tie(a.StoryId, a.SlotIndex, a.Progress, a.IsDone, a.GameData) ==
               std::tie(b.StoryId, b.SlotIndex, b.Progress, b.IsDone, b.GameData);
    }
};

// The same save on its way to and from the server; gameData is a StoryGameData document.
struct StoryDto
{
    static constexpr std::array Needed{"gameData"};
    int storyId = 0;
    int saveSlot = 0;
    int activeSlot = 0;
    int progress = 0;
    QString gameData;
    bool done = false;
};

struct CopyStoryDto
{
    int storyID = 0;
    int saveSlotOld = 0;
    int saveSlotNew = 0;
};

// A chapter's save; gameData is a ChapterGameData document.
struct ChapterDto
{
    static constexpr std::array Needed{"chapterID", "chapterNumber"};
    std::optional<int> storyID;
    std::optional<int> chapterID;
    std::optional<int> chapterNumber;
    std::optional<int> progress;
    std::optional<int> saveSlot;
    QString gameData;
    std::optional<bool> done;
    std::optional<bool> dontReset;

    StorySlot Slot() const { return {storyID.value_or(0), saveSlot.value_or(0)}; }
    friend bool operator==(const ChapterDto&, const ChapterDto&) = default;
};

BOOST_DESCRIBE_STRUCT(StoryModel, (), (StoryId, SlotIndex, ActiveSlot, Progress, IsDone, GameData))
BOOST_DESCRIBE_STRUCT(StoryDto, (), (storyId, saveSlot, activeSlot, progress, gameData, done))
BOOST_DESCRIBE_STRUCT(CopyStoryDto, (), (storyID, saveSlotOld, saveSlotNew))
BOOST_DESCRIBE_STRUCT(
    ChapterDto, (), (storyID, chapterID, chapterNumber, progress, saveSlot, gameData, done, dontReset))

} // namespace Code::SaverSystem

namespace Code {

// A slot's save, to be read. Of each slot there is one object, which only the slots' service changes.
using StorySave = std::shared_ptr<const SaverSystem::StoryModel>;

} // namespace Code
