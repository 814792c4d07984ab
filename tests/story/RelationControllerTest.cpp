/*
 * Checks how points with characters are changed, saved, carried into new chapters and loaded, with
 * the server's saves and the account replaced by objects that the tests set by hand. SaveOnServer
 * decides what a load will find, MakeProgress says which chapter to ask for, and the two agree on
 * their ids. Several tests start a load, change something while it is under way and only then wait
 * for it, so the order of these lines is what they test.
 */
#include "tests/story/StoryRules.h"

using namespace Code;
using namespace testing;

namespace {

// The fixture is itself the popup, so a test hands over `this` and reads the texts from popups.
struct RelationControllerTest : StoryRulesTest, IChangeStatPopup
{
    QStringList popups;
    void BuildChangeStatPopup(const QString& text, const QString& imagePath) override
    {
        popups << text + " (" + imagePath + ")";
    }
    // Gives story 1 a single stat that belongs to the character. Without it the character has
    // points but no stat.
    void AddStat(int characterId, bool isNotNegative)
    {
        const auto story = MakeStory(1);
        story->stats = {{StatModel(
            StatDto{.id = 1, .name = "Courage", .character = characterId, .is_non_negative = isNotNegative}, "icon")}};
        stories.SetStoriesModels({story});
    }
    // Chapter 10·n of story n holds n points with character 7.
    static StoryProgressModel MakeProgress(int storyId)
    {
        StoryProgressModel progress;
        progress.StoryId = storyId;
        progress.SaveSlot = 1;
        progress.Chapters[storyId * 10] = {.chapterID = storyId * 10, .slideID = {}};
        return progress;
    }
    void SaveOnServer(int storyId, int points)
    {
        // For story 12 that is chapter 120, last saved at slide 125.
        saves.saved[storyId] = {.Version = 0,
            .ChapterId = storyId * 10,
            .ChapterOrder = 1,
            .LastSavedSlideId = storyId * 10 + 5,
            .RelationData = {{7, {7, "Osip", points}}}};
    }
};

TEST_F(RelationControllerTest, ChangesPointsByTheirOwnSign)
{
    struct Case
    {
        RelationOperation operation;
        int points;
        int result;
        int resultNotNegative;
    };
    // Each case starts from 3. Sub with -5 gives -2, and Sub with 5 gives 8: the sign lies in the
    // points, not in the operation. Only Sub stops at 0 for a stat that can't be negative, since
    // Add with -4 gives -1 for both kinds. None adds like Add.
    for (const auto& [operation, points, result, notNegative] :
        {Case{RelationOperation::Sub, -5, -2, 0}, {RelationOperation::Sub, 5, 8, 8}, {RelationOperation::Set, 7, 7, 7},
            {RelationOperation::Add, -4, -1, -1}, {RelationOperation::None, 1, 4, 4}})
    {
        for (const bool isNotNegative : {false, true}) {
            AddStat(7, isNotNegative);
            // Back to 3 before each change, or the second run would build on the first.
            SetPoints(7, 3);
            Change(7, points, operation);
            EXPECT_EQ(relations.GetRelationsWithCharacter(10, 7), isNotNegative ? notNegative : result)
                << int(operation) << " " << points;
        }
    }
}

TEST_F(RelationControllerTest, TellsThePlayerOnlyOfStats)
{
    AddStat(7, true);
    Change(7, 5, RelationOperation::Add, 10, false, this);
    Change(7, -5, RelationOperation::Sub, 10, false, this);
    Change(7, -2, RelationOperation::Add, 10, false, this);
    Change(7, 3, RelationOperation::Set, 10, false, this);
    // Character 8 has no stat: the points count, but no popup tells of them.
    Change(8, 3, RelationOperation::Add, 10, false, this);
    // Add and Sub show the change with its sign, Set shows the bare new value.
    EXPECT_EQ(popups, (QStringList{"Courage +5 (icon)", "Courage -5 (icon)", "Courage -2 (icon)", "Courage 3 (icon)"}));
    EXPECT_EQ(relations.GetRelationsWithCharacter(10, 8), 3);
}

TEST_F(RelationControllerTest, AnnouncesAChangeWhenItIsSaved)
{
    int told = 0;
    const auto listening = relations.OnRelationOperationApplied.Subscribe([&] { ++told; });
    Change(7, 1, RelationOperation::Add, 10, true);
    EXPECT_EQ(relations.RelationRevision(), 1);
    // From here the save fails. The points stay changed, 2 in all, but the revision and the
    // listeners hear only of the first change, which was saved.
    saves.result = ChapterSaveResult::ReadOnElsewhere;
    EXPECT_THROW(Change(7, 1, RelationOperation::Add, 10, true), SaveError);
    EXPECT_EQ(relations.RelationRevision(), 1);
    EXPECT_EQ(told, 1);
    EXPECT_EQ(relations.GetRelationsWithCharacter(10, 7), 2);
}

TEST_F(RelationControllerTest, CarriesPointsIntoANewChapterOnlyOnce)
{
    SetPoints(7, 4);
    relations.CopyRelationProgress({1, 1}, MakeChapter(11), MakeChapter(10));
    SetPoints(7, 9);
    // Chapter 11 already has its 4, so the 9 that chapter 10 holds by now doesn't replace it.
    relations.CopyRelationProgress({1, 1}, MakeChapter(11), MakeChapter(10));
    EXPECT_EQ(relations.GetRelationsWithCharacter(11, 7), 4);
    // Chapter 99 has no points to give, yet chapter 12 counts as having relations afterwards, if
    // empty ones.
    relations.CopyRelationProgress({1, 1}, MakeChapter(12), MakeChapter(99));
    EXPECT_TRUE(relations.IsChapterContainsRelations(12));
}

TEST_F(RelationControllerTest, LoadsFiveStoriesAtATimeAndTellsHowFarItIs)
{
    std::vector<StoryProgressModel> progress;
    for (int storyId = 1; storyId <= 12; ++storyId) {
        progress.push_back(MakeProgress(storyId));
        SaveOnServer(storyId, storyId);
    }
    // It has no chapter, so it is neither asked for nor counted: the share is told in twelfths,
    // not thirteenths.
    progress.emplace_back().StoryId = 13; // never played
    std::vector<float> told;
    const auto loading = relations.LoadRelationProgress(progress, [&](float value) { told.push_back(value); }, {});
    // Five requests go out at once, before anything is waited for. The other seven follow as the
    // load goes on.
    EXPECT_EQ(saves.asked, 5);
    Wait(loading);
    EXPECT_EQ(saves.asked, 12);
    ASSERT_EQ(told.size(), 12);
    // The twelfth and last report says 11/12, so nobody who listens is told 1 at the end.
    EXPECT_FLOAT_EQ(told[11], 11 / 12.f);
    EXPECT_EQ(relations.GetRelationsWithCharacter(120, 7), 12);
    EXPECT_EQ(relations.GetLastSaveSlideId({12, 1}, 120), 125);
    EXPECT_EQ(relations.GetLastSaveSlideId({13, 1}, 130), -1);
}

TEST_F(RelationControllerTest, AStoryThatCanNotBeReadKeepsItsPoints)
{
    SaveOnServer(1, 1);
    SaveOnServer(2, 2);
    Wait(relations.LoadRelationProgress({MakeProgress(1), MakeProgress(2)}, {}, {}));
    // Story 1 now has 5 on the server and story 2 can't be read.
    saves.failing = {2};
    SaveOnServer(1, 5);
    const auto loading = relations.LoadRelationProgress({MakeProgress(1), MakeProgress(2)}, {}, {});
    loop.Step();
    EXPECT_EQ(relations.GetRelationsWithCharacter(10, 7), 1) << "the old points count until all are there";
    // The load throws only after it has taken over what it could read: story 1 gets its 5, story 2
    // keeps its 2, and the error names story 2 alone.
    try {
        Wait(loading);
        FAIL();
    } catch (const RelationsNotLoaded& error) {
        EXPECT_THAT(error.storyIds, ElementsAre(2));
    }
    EXPECT_EQ(relations.GetRelationsWithCharacter(10, 7), 5);
    EXPECT_EQ(relations.GetRelationsWithCharacter(20, 7), 2);
}

TEST_F(RelationControllerTest, ALoadThatWasOvertakenChangesNothing)
{
    std::vector<StoryProgressModel> many;
    for (int storyId = 1; storyId <= 12; ++storyId)
        many.push_back(MakeProgress(storyId));
    SaveOnServer(1, 1);
    const auto slow = relations.LoadRelationProgress(many, {}, {});
    Wait(relations.LoadRelationProgress({MakeProgress(1)}, {}, {}));
    // The slow load was asked for chapter 10 only and knows nothing of 11. If its result still
    // counted, the copied point would be lost.
    relations.CopyRelationProgress({1, 1}, MakeChapter(11), MakeChapter(10));
    Wait(slow);
    EXPECT_EQ(relations.GetRelationsWithCharacter(11, 7), 1) << "the new chapter keeps its points";
}

TEST_F(RelationControllerTest, TheSlotThatIsReadOnCountsWithWhatWasKnownOfIt)
{
    SaveOnServer(1, 1);
    Wait(relations.LoadRelationProgress({MakeProgress(1)}, {}, {}));
    auto other = MakeProgress(1);
    other.SaveSlot = 2;
    SaveOnServer(1, 5);
    Wait(relations.LoadRelationProgress({other}, {}, {}));
    EXPECT_EQ(relations.GetRelationsWithCharacter(10, 7), 5);
    // The server holds 5 by now, but slot 1 was known with 1. GoOn makes that known value count at
    // once, and the load that ends after it doesn't put 5 in its place.
    const auto late = relations.LoadRelationProgress({MakeProgress(1)}, {}, {});
    relations.GoOn({1, 1});
    Wait(late);
    EXPECT_EQ(relations.GetRelationsWithCharacter(10, 7), 1);
}

TEST_F(RelationControllerTest, AnotherPlayerBeginsWithoutPoints)
{
    SetPoints(7, 4);
    SaveOnServer(1, 4);
    const auto loading = relations.LoadRelationProgress({MakeProgress(1)}, {}, {});
    // The player changes while the load is under way. Neither the 4 set before nor the 4 that
    // arrives may count for the new one.
    account.Id = "2";
    Wait(loading);
    EXPECT_FALSE(relations.IsChapterContainsRelations(10));
}

} // namespace
