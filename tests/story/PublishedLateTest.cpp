/*
 * The studio's changes are known here before they can be read, and readers must neither lose their
 * place nor pay twice. Each test begins a story, reads some of it, rewrites studio->chapters and
 * publishes. What really gets out is settled by soon, which ChooseToPublish() consults, so it has
 * to be set before Publish() is called. Slide() then shows where the reader has landed.
 */
#include "tests/story/RewrittenStories.h"

using namespace Code;

namespace {

// Readers of bundles know from the server what the studio has written since, but can't read it yet.
struct PublishedLateTest : RewrittenStoriesTest
{
    PublishedLateTest() { delivery = ContentDelivery::Bundles; }
    StudioBundles::Part ChooseToPublish(StudioBundles::Tables written) override
    {
        // Tables that aren't in the set are held back. An empty set thus holds back everything.
        if (soon)
            std::erase_if(written, [this](const QString& table) { return !soon->contains(table); });
        return {std::move(written)};
    }
    // Unset, all that was written is published.
    std::optional<StudioBundles::Tables> soon;
};

} // namespace

TEST_F(PublishedLateTest, TheSecondHalfOfAChapterThatWasReadWholeIsntSoldAgain)
{
    Begin({{101, 1, true, {{1001, 11}, {1002, 12}, {1003, 13}}}, {102, 2, true, {{1004, 21}}}});
    studio->chapters = {{101, 1, true, {{1005, 31}}}, {103, 2, true, {{1001, 11}, {1002, 12}, {1003, 13}}},
        {102, 3, true, {{1004, 21}}}};
    // The new text of 101 is held back, so Open() still gives its old slides 11 to 13. Those are
    // what 103 now consists of, and after them the reader has to land in 102.
    soon = {"Slides/103"};
    studio->Publish();
    ASSERT_TRUE(Open());
    while (Read()) {
    }
    ASSERT_TRUE(Open());
    EXPECT_EQ(Slide(), 21);
}

// Where each chapter numbers its slides from 1, only its id tells that it is the same.
TEST_F(PublishedLateTest, AChapterWithANewIdIsReadOnUnderItsOldOne)
{
    Begin({{101, 1, true, {{1001, 11}, {1002, 12}, {1003, 13}}}, {102, 2, true, {{1004, 21}, {1005, 22}}}}, true);
    ASSERT_TRUE(Open());
    ReadTo(2);
    studio->chapters[0].id = 103;
    soon.emplace();
    studio->Publish();
    // Opened anew for each slide, so the place has to be found again under the old id both times.
    for (const int slide : {2, 3}) {
        ASSERT_TRUE(Open());
        EXPECT_EQ(Slide(), slide);
        Read();
    }
    // One point for each slide: reopening the chapter under another id must not count any of them
    // twice.
    EXPECT_EQ(Earned(), Points({{1001, 1}, {1002, 1}, {1003, 1}}));
}

// Their slide isn't in the first part any more, and the newest one isn't published.
TEST_F(PublishedLateTest, WhoseChapterWasSplitTwiceReadsOnInThePartThatIsPublished)
{
    Begin({{101, 1, true, {{1001, 11}, {1002, 12}, {1003, 13}, {1004, 14}}}, {102, 2, true, {{1005, 21}}}});
    ASSERT_TRUE(Open());
    ReadTo(14);
    studio->chapters = {{101, 1, true, {{1001, 11}, {1002, 12}}}, {103, 2, true, {{1003, 13}, {1004, 14}}},
        {102, 3, true, {{1005, 21}}}};
    studio->Publish();
    // From here nothing gets out. The second split moves slide 14 to 104, but the published 103
    // still has it.
    soon.emplace();
    studio->chapters = {{101, 1, true, {{1001, 11}, {1002, 12}}}, {103, 2, true, {{1003, 13}}},
        {104, 3, true, {{1004, 14}}}, {102, 4, true, {{1005, 21}}}};
    studio->Publish();
    ASSERT_TRUE(Open());
    EXPECT_EQ(Slide(), 14);
}

// On a train lists come, and bundles don't.
TEST_F(PublishedLateTest, AChapterThatWasOnTheDeviceIsReadToItsEndOnATrainWhateverTheStudioHasMadeOfIt)
{
    const Studio::Slide one{1001, 11}, two{1002, 12}, three{1003, 13};
    const Studio::Chapter whole{101, 1, true, {one, two, three}};
    struct Case
    {
        const char* name;
        std::vector<Studio::Chapter> written;
        // False for the changed id, so there the old chapter is all that was opened before the
        // bundles fail.
        bool isOpened = true; // once more before the train
    };
    for (const auto& [name, written, isOpened] : std::initializer_list<Case>{
             {"the second half is new", {{101, 1, true, {one}}, {102, 2, true, {two, three}}}},
             {"two new parts", {{102, 1, true, {one}}, {103, 2, true, {two}}, {101, 3, true, {three}}}},
             {"it has another id", {{102, 1, true, {one, two, three}}}, false},
         })
    {
        SCOPED_TRACE(name);
        Begin({whole});
        ASSERT_TRUE(Open());
        studio->chapters = written;
        studio->Publish();
        if (isOpened)
            ASSERT_TRUE(Open());
        // Set after the last opening, so what was fetched until then is on the device and no
        // further bundle comes.
        server->Fail({.path = ".bundle", .times = 0});
        std::vector<int> read;
        // Stops at three slides or when nothing opens, so that a chapter offered again and again
        // can't keep the loop going.
        while (read.size() < 3 && Open())
            do
                read.push_back(Slide());
            while (Read());
        EXPECT_THAT(read, testing::ElementsAre(11, 12, 13));
    }
}

TEST_F(PublishedLateTest, ANewChapterThatDoesntComeHoldsUpNoCorrection)
{
    for (const bool areNumbersShared : {false, true}) {
        SCOPED_TRACE(areNumbersShared);
        Begin({{101, 1, true, {{1001, 11}, {1002, 12}}}}, areNumbersShared);
        ASSERT_TRUE(Open());
        studio->chapters = {{101, 1, true, {{1001, 11}, {1002, 12}, {1003, 13}}}, {102, 2, true, {{1004, 21}}}};
        studio->Publish();
        server->Fail({.path = "TL_2", .times = 0});
        ASSERT_TRUE(Open());
        // The third slide is the correction, and it has to arrive although the files of the new
        // chapter fail.
        EXPECT_EQ(device->game->Story().slides->size(), 3);
    }
}

// Meanwhile an earlier chapter is back, whose slides have the numbers that theirs had.
TEST_F(PublishedLateTest, WhoHasFinishedAChapterThatIsWrittenAnewWaitsForThat)
{
    const Studio::Chapter second{102, 2, true, {{1002, 21}}};
    Begin({{101, 1, true, {{1001, 11}}}, second, {103, 3, true, {{1003, 31}}}}, true);
    ASSERT_TRUE(Open());
    Read();
    studio->chapters.erase(studio->chapters.begin() + 1);
    studio->Publish();
    ASSERT_TRUE(Open());
    Read();
    // After the erasing above, index 1 is chapter 103. It has to be rewritten before 102 is put
    // back in front of it.
    studio->chapters[1].slides = {{1004, 32}, {1005, 33}};
    studio->chapters.insert(studio->chapters.begin() + 1, second);
    soon.emplace();
    studio->Publish();
    // Nothing to read yet: the returned 102 must not be offered in place of the rewritten chapter.
    EXPECT_FALSE(Open());
    soon.reset();
    studio->Publish();
    ASSERT_TRUE(Open());
    // The numbers start from 1 in each chapter and 102 has a single slide, so 2 can only be the
    // second slide of 103. Its first number counts as read.
    EXPECT_EQ(Slide(), 2);
}

// Since it was gone, they have seen only the first slide of another one.
TEST_F(PublishedLateTest, AChapterThatComesBackIsReadOnOnceItIsPublished)
{
    const Studio::Chapter first{101, 1, true, {{1001, 11}, {1002, 12}}};
    Begin({first, {102, 2, true, {{1003, 21}}}, {103, 3, true, {{1004, 31}, {1005, 32}}}});
    ASSERT_TRUE(Open());
    ReadTo(12);
    studio->chapters.erase(studio->chapters.begin());
    studio->Publish();
    ASSERT_TRUE(Open());
    Read();
    ASSERT_TRUE(Open());
    studio->chapters.insert(studio->chapters.begin(), first);
    soon.emplace();
    studio->Publish();
    ASSERT_TRUE(Open());
    // The list already has 101 again, but its slides aren't out, so the reader stays in 103 where
    // they were.
    EXPECT_EQ(Slide(), 31);
    soon.reset();
    studio->Publish();
    ASSERT_TRUE(Open());
    // Once it is out, they go back to the slide where they had stopped, and not to the beginning
    // of the chapter.
    EXPECT_EQ(Slide(), 12);
}
