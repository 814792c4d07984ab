/*
 * Plays the game with content that a Studio writes into a folder, and changes that content while
 * the game is running. Tests alter studio.chapters and call Publish, then come back to the game,
 * wait or restart, and check which chapter the menu, the story's page or the end of a chapter
 * offers.
 */
#include "platform/Files.h"
#include "tests/support/GameTest.h"
#include "tests/support/Studio.h"

namespace Code {

namespace {

// The studio publishes while the game is open.
struct NewsTest : GameTest
{
    // The second number of each slide is the one that scripts see, as in "Slide 1001". The second
    // chapter exists from the start but is closed.
    Studio studio{{{.id = 101, .order = 1, .isOpen = true, .slides = {{1, 1001}, {2, 1002}}},
        {.id = 102, .order = 2, .isOpen = false, .slides = {{3, 1003}, {4, 1004}}}}};

    NewsTest()
    {
        // The variable is set just while the game begins, so that tests which run later in the
        // same process don't get this studio's content.
        qputenv("LAMPLIGHT_CONTENT", studio.Folder().toUtf8());
        BeginAnew();
        qunsetenv("LAMPLIGHT_CONTENT");
    }
    void PublishSecondChapter()
    {
        studio.chapters[1].isOpen = true;
        studio.Publish();
    }

    const QString BeginFirst = ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee Slide 1001\n";
    const QString EndFirst = "wait 3\ntap story\nsee Slide 1002\nwait 3\ntap story\ntap Забрать\n";
    const QString GoToMenu = "tap closeChapter\nmenu\nwait 4\ntap close\ngone SocialWidget\n";
};

} // namespace

TEST_F(NewsTest, AChapterThatComesOutIsOfferedInTheOpenMenu)
{
    const QString back = "tap back\ngone FullDescriptionStoryView\n";
    ASSERT_TRUE(Play(BeginFirst + EndFirst + GoToMenu + "tap Фонарщица\nsee Продолжение следует\n" + back));
    PublishSecondChapter();
    // The new chapter must have been fetched on the return to the game. Data/ is silent before the
    // story is tapped, so play can't come from a request made by the tap.
    ASSERT_TRUE(Play("away 30\nwait 3\nserver fault Data/ silence times 0\ntap Фонарщица\nsee play\n" + back +
                     "server faults off\n"));

    studio.chapters[1].isOpen = false;
    studio.Publish();
    // The way back works too, and without leaving the game: within 15 s the withdrawn chapter is
    // no longer offered.
    ASSERT_TRUE(Play("wait 15\ntap Фонарщица\nsee Продолжение следует\ngone play\n"));
}

TEST_F(NewsTest, AChapterThatComesOutWhileTheLastOneIsReadFollowsIt)
{
    ASSERT_TRUE(Play(BeginFirst));
    PublishSecondChapter();
    ASSERT_TRUE(Play(EndFirst + "tap continue\ntap beginChapter\nsee Slide 1003\n"));
}

TEST_F(NewsTest, TheOpenEndOfAChapterOffersWhatHasComeOutSince)
{
    ASSERT_TRUE(Play(BeginFirst + EndFirst + "see Продолжение следует\nwait 3\n"));
    PublishSecondChapter();
    // The end of the chapter is already on the screen when the second one comes out, and it has to
    // change without a tap.
    EXPECT_TRUE(Play("away 3\nsee Следующая серия\ntap continue\ntap beginChapter\nsee Slide 1003\n"));
}

// Who has only looked into the third chapter since goes on in the second.
TEST_F(NewsTest, TheMenuNamesTheChapterToWhichItLeads)
{
    const auto first = studio.chapters[0];
    const Studio::Chapter second{102, 2, true, {{3, 1003}, {4, 1004}}}, third{103, 3, true, {{5, 1005}, {6, 1006}}};
    const auto publish = [this](std::vector<Studio::Chapter> chapters) {
        studio.chapters = std::move(chapters);
        studio.Publish();
    };
    const QString leave = "wait 3\ntap topPanel\ntap exit\nmenu\nwait 12\n";
    publish({first, second, third});
    // The second chapter is left at its last slide without being finished. It is then withdrawn,
    // the third is begun, and the second returns: the menu must name 2 of 3, not the third, which
    // was opened last.
    ASSERT_TRUE(Play("restart\n" + BeginFirst + EndFirst + "tap continue\ntap beginChapter\nsee Slide 1003\nwait 3\n" +
                     "tap close\nwait 1\ntap story\nsee Slide 1004\n" + leave + "tap close\nwait 1\n"));
    publish({first, third});
    ASSERT_TRUE(Play("away 3\nwait 3\ntap Фонарщица\ntap play\ntap beginChapter\nsee Slide 1005\n" + leave));
    publish({first, second, third});
    EXPECT_TRUE(Play("restart\n" + InMenu + "see Сезон 1, серия 2 (2 из 3)\n"));
}

// The chapter that they have read is two by now.
TEST_F(NewsTest, NorDoesTheMenuNameAPartOfWhatWasRead)
{
    PublishSecondChapter();
    ASSERT_TRUE(Play("restart\n" + BeginFirst + EndFirst + GoToMenu));
    // Slide 1002 moves from chapter 101 into the new 103, and 102 becomes the third. Whoever
    // finished the old 101 has read both parts, so the menu must skip 103 and name 102, as 3 of 3.
    studio.chapters = {
        {101, 1, true, {{1, 1001}}}, {103, 2, true, {{2, 1002}}}, {102, 3, true, {{3, 1003}, {4, 1004}}}};
    studio.Publish();
    EXPECT_TRUE(Play("restart\n" + InMenu + "see Сезон 1, серия 3 (3 из 3)\n"));
}

// Its chapters are still there.
TEST_F(NewsTest, ThePageOfAStoryThatWasWithdrawnOffersNothing)
{
    ASSERT_TRUE(Play(BeginFirst + "wait 3\ntap topPanel\ntap exit\nmenu\nwait 15\n"));
    // The list is edited directly because Publish works from the chapters, and those should stay
    // as they are.
    const auto list = studio.Folder() + "/api/Data/Stories.json";
    auto stories = *Json::Read<Json::Value>(ReadFile(list));
    std::erase_if(stories.EditItems(), [](const auto& story) { return story["id"].Int() == Studio::Story; });
    WriteFile(list, Json::Write(stories));
    EXPECT_TRUE(Play("tap Фонарщица\nsee Скоро\ngone play\nwait 3\n"));
    EXPECT_FALSE(FindItem(*game->Running().Window().contentItem(), "restart")->property("interactable").toBool());
}

} // namespace Code
