/*
 * Checks that the records of the saves survive reading and writing, and what becomes of them in
 * between: old versions are upgraded, changes of two devices are merged, and the server's progress
 * is sorted by story and slot. The first tests compare whole documents byte for byte, so the order
 * of members and the choice between null and leaving out count as much as the values. The later
 * ones build small records or documents by hand and look at single results. Each test stands
 * alone, and no files or server are needed.
 */
#include "save/ApplyChanges.h"
#include "save/Migrations.h"
#include "save/ServerCopy.h"
#include "save/StoriesProgress.h"
#include "save/UserGameData.h"
#include "save/slots/StoryModelCopy.h"
#include "story/model/Relations.h"

#include <gtest/gtest.h>

using namespace Code;

namespace {

template <class T>
QByteArray ThereAndBack(const QByteArray& document)
{
    // A document that can't be read makes value() throw, which ends the test that asked instead of
    // comparing against nothing.
    return Json::Write(Json::Read<T>(document).value());
}

// Shared by the global document and a slot's data, which hold the same structure. The zero under
// CharactersMakeup must be written back like any other number, and the empty maps as {} and not as
// null.
const QByteArray Equipped = R"({"Data":{"57":{"1":{"CostumeId":1,"HairStyleId":2,"AccessoryId":3,"MakeupId":4,)"
                            R"("AppearanceId":5,"CharactersCostumes":{"9":10},"CharactersHairStyles":{},)"
                            R"("CharactersAccessories":{},"CharactersMakeup":{"9":0},"CharactersAppearances":{}}}}})";

TEST(SaveRecordsTest, TheGlobalDocumentComesBackByteForByte)
{
    // An empty list stays a list: story 5 comes back as [] and is neither dropped nor turned into
    // null.
    const QByteArray costume = R"({"CurrentCostumeId":7,"IncludedCostumes":{"12":[3,4],"5":[]}})";
    const QByteArray item = R"({"CurrentId":7,"Included":{"12":[3,4]},"Purchased":[3]})";
    const QByteArray newItem = R"({"CurrentId":0,"Included":null,"Purchased":null})";
    // Two ways of saying nothing meet here. The null of costume 3 has to be written again, while
    // flags that story 57 doesn't mention, such as AreNumbersShared, must not appear in what is
    // written.
    const QByteArray document =
        R"({"savedCostumes":{"57":)" + costume + R"(,"3":null},"savedHairStyles":{},"savedAccessories":{"57":)" + item +
        R"(},"savedAppearances":{},"savedMakeup":{"57":)" + newItem + R"(},"savedCharactersCostumes":{"57":{"9":)" +
        costume +
        R"(}},"savedCharactersHairStyles":{"57":{}},"savedCharactersAccessories":{},"savedCharactersAppearances":{},)"
        R"("savedCharactersMakeup":{"57":{"9":)" +
        item + R"(}},"chaptersEquippedItems":)" + Equipped +
        R"(,"storyFlags":{"57":{"ChoosesHintsEnabled":false},"58":{"ChoosesHintsEnabled":true,"AreNumbersShared":true},)"
        R"("59":{"ChoosesHintsEnabled":true,"Restarts":{"1":{"2":1790000000000}},"PlayedAt":{"1":1790000000001}}}})";
    EXPECT_EQ(ThereAndBack<UserGameData>(document), document);
}

TEST(SaveRecordsTest, ASlotsDocumentsComeBackByteForByte)
{
    const QByteArray data =
        R"({"version":"3.0","heroName":"Аня \"O\"","slotMetaData":{"Name":"","Description":null,)"
        R"("IsOpen":true,"ViewState":2,"ChosenAt":1790000000000},"statsCostumes":{"DataByChapters":{"101":{"DataByCostumes":)"
        R"({"8":[{"Id":9,"Points":-2}]}}}},"chaptersEquippedItems":)" +
        Equipped +
        R"(,"wardrobeCharactersOrder":[9,4],"currentCostumeId":1,"currentHairStylesId":2,"currentAccessoryId":3,)"
        R"("currentAppearanceId":4,"currentMakeupId":5,"wardrobeCharactersData":{"wardrobeCharactersData":{"9":)"
        R"({"currentCostumeId":1,"currentHairStylesId":2,"currentAccessoryId":3,"currentAppearanceId":4,)"
        R"("currentMakeupId":5}}}})";
    EXPECT_EQ(ThereAndBack<StoryGameData>(data), data);

    // Here the game data is a string that holds JSON, so its quotes are escaped once more and it
    // isn't opened on the way.
    const QByteArray story =
        R"({"storyId":57,"saveSlot":2,"activeSlot":1,"progress":1,"gameData":"{\"version\":\"3.0\"}","done":true})";
    EXPECT_EQ(ThereAndBack<SaverSystem::StoryDto>(story), story);
    const QByteArray chapter =
        R"({"storyID":57,"chapterID":101,"chapterNumber":2,"progress":1,"saveSlot":3,"gameData":"{}","done":false,)"
        R"("dontReset":true})";
    EXPECT_EQ(ThereAndBack<SaverSystem::ChapterDto>(chapter), chapter);
    const QByteArray points =
        R"({"RelationProgress":{"9":{"CharId":9,"CharName":null,"Points":-2}},"LastSlideId":120,"Version":null})";
    EXPECT_EQ(ThereAndBack<ChapterGameData>(points), points);
    // A chapter's record that was never filled names all its members with null, unlike the story
    // flags, where unset members are left out.
    EXPECT_EQ(Json::Write(SaverSystem::ChapterDto()),
        R"({"storyID":null,"chapterID":null,"chapterNumber":null,"progress":null,"saveSlot":null,"gameData":null,)"
        R"("done":null,"dontReset":null})");
}

TEST(SaveRecordsTest, TheProgressComesBackByteForByte)
{
    // Chapter 102 stands before 101 on purpose: a map sorted by key would write them the other way
    // round and fail the comparison.
    const QByteArray progress =
        R"({"slots":{"2":{"stories":{"57":{"storyID":57,"slotsCount":3,"activeSlot":2,"chaptersCompleted":1,)"
        R"("chaptersTotal":10,"maxChapter":4,"chapters":{"102":{"chapterID":102,"slideID":null,"done":false},)"
        R"("101":{"chapterID":101,"slideID":7,"done":true}},"done":false}},"slotsPrice":[30,40],"saveSlot":2}}})";
    EXPECT_EQ(ThereAndBack<ProgressDto>(progress), progress);
}

TEST(SaveRecordsTest, TheDevicesCopyHasNamesAndWaysOfItsOwn)
{
    // Unlike the server's record, this one holds the game data as an object and not as a string,
    // spells the slot's members with a small first letter, and leaves out what is unset, such as
    // the description. Zeros are still written, as chosenAt shows.
    const QByteArray copy =
        R"({"storyId":12,"slotIndex":3,"activeSlot":1,"progress":1,"isDone":false,"gameData":{"version":"3.0",)"
        R"("heroName":"Anna","slotMetaData":{"name":"One","isOpen":true,"viewState":1,"chosenAt":0},"currentCostumeId":0,)"
        R"("currentHairStylesId":0,"currentAccessoryId":0,"currentAppearanceId":0,"currentMakeupId":0,)"
        R"("wardrobeCharactersData":{"wardrobeCharactersData":{}}}})";
    EXPECT_EQ(StoryModelCopy::FromText(copy)->ToText(), copy);
    // All of these give no copy at all instead of an empty one. The last is valid JSON, but has
    // slot index 0 and no game data.
    for (const char* none : {"", " ", "null", "{}", R"({"storyId":12,"slotIndex":0})"})
        EXPECT_FALSE(StoryModelCopy::FromText(none)) << none;
}

TEST(SaveRecordsTest, OldDataGetsWhatWasOnceKeptForAllSlots)
{
    // What used to be kept once for all slots: the costume 5, the hair style 6, the appearance 7
    // and the order of the characters, 9. Upgrade puts them into the data of a slot.
    const Migrations migrations({{.CurrentCostumeId = 5}}, {{.CurrentCostumeId = 6}}, {.CurrentId = 7}, {}, {9});
    const auto upgrade = [&](const char* text) {
        auto data = *Json::Read<StoryGameData>(QByteArray(text));
        migrations.Upgrade(data);
        return data;
    };
    // A missing version counts as old, just like 1.0. In the second text the costume 1 gives way
    // to the shared 5, while the hero's name is kept.
    for (const auto* old : {R"({"heroName":"Anna"})", R"({"version":"1.0","heroName":"Anna","currentCostumeId":1})"}) {
        const auto data = upgrade(old);
        EXPECT_EQ(data.version, "3.0");
        EXPECT_EQ(data.heroName, "Anna");
        EXPECT_EQ(data.slotMetaData->ViewState, SlotViewState::Active);
        EXPECT_EQ(data.currentCostumeId, 5);
        EXPECT_EQ(data.currentHairStylesId, 6);
        EXPECT_EQ(data.currentAppearanceId, 7);
        EXPECT_EQ(data.wardrobeCharactersOrder, std::vector{9});
    }
    // From 2.0 on the slot's own values count: costume 1 stays, and nothing but the version may
    // change. Comparing the whole record also catches a shared value that slips in elsewhere.
    for (const auto* newer : {R"({"version":"2.0","currentCostumeId":1})", R"({"version":"3.0","currentCostumeId":1})"})
    {
        auto expected = *Json::Read<StoryGameData>(QByteArray(newer));
        expected.version = "3.0";
        EXPECT_EQ(upgrade(newer), expected);
    }
    // A version from the future is refused with an exception, not taken for the newest known one.
    EXPECT_THROW(upgrade(R"({"version":"4.0"})"), std::invalid_argument);
}

TEST(SaveRecordsTest, ChangesOfTwoDevicesComeTogether)
{
    // A merge of three: "before" is what both devices began with, "there" receives the result, and
    // "here" brings its differences from "before". Where both changed the same member, as with the
    // hero's name, "here" wins.
    StoryGameData before;
    before.heroName = "Anna";
    before.slotMetaData = SlotMetaData{.Name = "One"};
    before.chaptersEquippedItems = ChaptersEquippedItemsData{{{7, {{1, {.CostumeId = 1}}, {2, {.CostumeId = 2}}}}}};
    auto here = before, there = before;
    here.heroName = "Maria";
    here.slotMetaData->Name = "First";
    here.chaptersEquippedItems->Data[7].erase(1);
    here.chaptersEquippedItems->Data[7][2].CostumeId = 5;
    there.heroName = "Vera";
    there.slotMetaData->Description = "Try";
    there.currentCostumeId = 3;
    there.chaptersEquippedItems->Data[7][2].MakeupId = 6;
    there.chaptersEquippedItems->Data[7][3].CostumeId = 7;

    ApplyChanges(there, before, here);
    EXPECT_EQ(there.heroName, "Maria") << "what was changed here counts";
    EXPECT_EQ(there.slotMetaData, (SlotMetaData{.Name = "First", .Description = "Try"}));
    EXPECT_EQ(there.currentCostumeId, 3);
    // Entry 1 was erased here and left alone there, so it goes. Entry 2 takes costume 5 from here
    // and keeps makeup 6 from there, so entries are merged member by member. Entry 3 is new there
    // and stays.
    EXPECT_EQ(there.chaptersEquippedItems->Data, (decltype(ChaptersEquippedItemsData::Data){{7,
                                                     {{2, {.CostumeId = 5, .MakeupId = 6}}, {3, {.CostumeId = 7}}}}}));

    // A fresh record has ChoosesHintsEnabled true both in the base and in the change, so this is
    // no difference and the false on the other side survives. Copying the whole record would have
    // lost it.
    StoryFlagsData flags{.ChoosesHintsEnabled = false};
    ApplyChanges(flags, {}, {.AreNumbersShared = true});
    EXPECT_EQ(flags, (StoryFlagsData{.ChoosesHintsEnabled = false, .AreNumbersShared = true}));
}

TEST(SaveRecordsTest, WhoGoesBackToWhatTheyHadBeforeKeepsThat)
{
    FrameLoop loop;
    StoryGameData jacket, gown;
    jacket.currentCostumeId = 1;
    gown.currentCostumeId = 2;
    // The server is known to have the jacket, then the gown that was sent. When it answers with
    // the gown while the player is back in the jacket, the jacket is the newer change and must not
    // be overwritten.
    ServerCopy<StoryGameData> copy(jacket);
    copy.NoteSent(gown);
    EXPECT_EQ(copy.TakeAnswer(gown, jacket, loop.RealTime()), jacket);
    EXPECT_EQ(copy.Latest(), gown) << "the way back has still to be sent";

    // The gown was on its way, and nobody knows whether it arrived. Measured against the jacket
    // alone, a gown in the answer would look like another device's change and win, so what was
    // being sent has to be remembered too.
    copy = ServerCopy(jacket);
    copy.NoteSending(gown); // and no answer comes
    EXPECT_EQ(copy.TakeAnswer(gown, jacket, loop.RealTime()), jacket);
}

TEST(SaveRecordsTest, MissingMembersKeepWhatARecordBeginsWith)
{
    // A missing member keeps its initial value, whereas an explicit null clears it, as the two
    // readings of wardrobeCharactersData show. Names are matched without regard to case:
    // "VIEWSTATE" fills ViewState.
    EXPECT_TRUE(Json::Read<StoryFlagsData>(QByteArray("{}"))->ChoosesHintsEnabled);
    EXPECT_TRUE(Json::Read<StoryGameData>(QByteArray("{}"))->wardrobeCharactersData);
    EXPECT_FALSE(Json::Read<StoryGameData>(QByteArray(R"({"wardrobeCharactersData":null})"))->wardrobeCharactersData);
    EXPECT_EQ(Json::Read<SlotMetaData>(QByteArray(R"({"name":"a","VIEWSTATE":1})"))->ViewState, SlotViewState::Active);
}

TEST(SaveRecordsTest, ACopyForAnotherSlotShowsNothingOfTheOld)
{
    StoryGameData data;
    data.slotMetaData = SlotMetaData{"One", "First try", true, SlotViewState::Active};
    data.currentCostumeId = 4;
    // Only the description of the slot is reset to its defaults, as it belongs to the old slot.
    // The costume is part of the story's state and goes along.
    EXPECT_EQ(data.Clone().slotMetaData, SlotMetaData());
    EXPECT_EQ(data.Clone().currentCostumeId, 4);
}

TEST(SaveRecordsTest, ProgressIsReadForEachStoryAndSlot)
{
    // The keys of the maps name the story, not the records: story 12 says it is 13 inside and is
    // still found as 12.
    auto progress = BuildStoriesProgress(R"({"slots":{
        "1":{"saveSlot":1,"slotsPrice":[10,20],"stories":{
            "12":{"storyID":13,"slotsCount":2,"activeSlot":1,"chaptersCompleted":3,"chaptersTotal":10,"maxChapter":7,"done":false,
                "chapters":{"101":{"chapterID":101,"slideID":5,"done":true},"99":{"chapterID":99,"slideID":null,"done":false}}}}},
        "2":{"saveSlot":2,"slotsPrice":[10,20],"stories":{"12":{"slotsCount":3,"activeSlot":2,"chapters":{}}}}}})");

    EXPECT_EQ(progress.GetStoryIds(), std::vector{12});
    EXPECT_EQ(progress.GetActiveSlot(12), 2) << "the slot listed last decides for the story";
    EXPECT_EQ(progress.Find(12)->SlotsCount, 3);
    // A story without progress has slot 1 as its active one.
    EXPECT_EQ(progress.GetActiveSlot(5), 1);
    const auto& first = *progress.Find({12, 1});
    EXPECT_EQ(first.StoryId, 12);
    // The 7 comes from maxChapter, not from chaptersCompleted, which is 3.
    EXPECT_EQ(first.ChaptersCompletedOverTime, 7);
    EXPECT_EQ(first.ChaptersTotal, 10);
    EXPECT_EQ(first.Chapters.back().first, 99) << "in the server's order";
    // "first" refers into the progress itself, so the new slide shows through it without another
    // Find.
    progress.SetSlide({12, 1}, 101, 8);
    EXPECT_EQ(first.Chapters.at(101).slideID, 8);
}

TEST(SaveRecordsTest, ASpoiltProgressRecordIsNeitherNewNorTheEndOfTheOthers)
{
    // Story 5 is spoilt in both slots, by null and by a word instead of a number. Story 6 lacks
    // its chapters, which is enough to make the slot unreadable. Story 7 lacks only the count of
    // slots and is read.
    const auto progress = BuildStoriesProgress(R"({"slots":{
        "1":{"saveSlot":1,"stories":{"5":null,"6":{"slotsCount":2,"activeSlot":1},"7":{"activeSlot":1,"chapters":{}}}},
        "2":{"saveSlot":2,"stories":{"5":{"slotsCount":"many","chapters":{}},"7":{"activeSlot":2,"chapters":{}}}}}})");
    EXPECT_EQ(progress.Find(5)->UnreadableSlots, (std::set{1, 2}));
    // Neither record gave a usable count, yet the slots 1 and 2 were mentioned, so the story has
    // two.
    EXPECT_EQ(progress.Find(5)->SlotsCount, 2);
    EXPECT_FALSE(progress.Find({5, 1}));
    EXPECT_EQ(progress.Find(6)->UnreadableSlots, std::set{1});
    EXPECT_EQ(progress.GetActiveSlot(7), 2);
}

TEST(SaveRecordsTest, SlotsThatNoStoryHasAreLeftOut)
{
    const auto progress = BuildStoriesProgress(R"({"slots":{
        "10":{"saveSlot":10,"stories":{"7":{"slotsCount":2,"activeSlot":10,"chapters":{}}}},
        "11":{"saveSlot":11,"stories":{"7":{"slotsCount":2,"activeSlot":11,"chapters":{}}}}}})");
    // Slot 11 is listed last and would have decided on the active slot, had it not been left out
    // before.
    EXPECT_EQ(progress.GetActiveSlot(7), 10);
    EXPECT_FALSE(progress.Find({7, 11}));
}

TEST(SaveRecordsTest, AnAnswerWithoutProgressIsThatOfANewPlayer)
{
    for (const char* answer : {"", "null", "{}", R"({"slots":{}})"})
        EXPECT_TRUE(BuildStoriesProgress(answer).GetStoryIds().empty()) << answer;
    // Text that isn't JSON must not pass for a new player's answer, so it throws.
    EXPECT_THROW(BuildStoriesProgress("<html>"), JsonError);
}

} // namespace
