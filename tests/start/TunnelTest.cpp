#include "economy/ICurrencyService.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"
#include "tests/support/GameTest.h"
#include "tests/support/Studio.h"

namespace Code {

namespace {

// Where there is no network, a chapter is read to its end all the same, and the menu is never closed.
struct TunnelTest : GameTest
{
    Studio studio{{{.id = 101, .order = 1, .isOpen = true, .slides = {{1001, 11}, {1002, 12}, {1003, 13}, {1004, 14}}},
        {.id = 102, .order = 2, .isOpen = true, .slides = {{1005, 21}, {1006, 22}}}}};

    TunnelTest()
    {
        qputenv("LAMPLIGHT_CONTENT", studio.Folder().toUtf8());
        BeginAnew();
        qunsetenv("LAMPLIGHT_CONTENT");
    }
    int Coffee() { return Get<ICurrencyService>().softCurrencyProperty(); }
    int Point(int character)
    {
        return Get<IRelationController>().GetRelationsWithCharacter(Get<OpenStory>().currentChapterId, character);
    }
    void ExpectWithin(Seconds most, const QString& steps)
    {
        const auto from = loop.RealTime();
        ASSERT_TRUE(Play(steps));
        EXPECT_LE(loop.RealTime() - from, most) << steps.toStdString();
    }
};

} // namespace

TEST_F(TunnelTest, AChapterIsLeftAndReadToItsEndWithoutAServer)
{
    const QString toSlide = "wait 3\ntap story\nsee Slide ";
    ASSERT_TRUE(Play(ComeIn));
    const int coffee = Coffee();
    ASSERT_TRUE(Play("tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee Slide 11\n" + toSlide +
                     "12\n"
                     "wait 3\nserver fault / silence times 0\n" +
                     toSlide + "13\nwait 3\ntap topPanel\n"));
    ExpectWithin(1s, "tap exit\nsee MainMenuScreen\nsee Фонарщица\ngone LoadingScreen\n");
    ExpectWithin(8s, "tap Фонарщица\ntap play\nsee Slide 13\n");
    ASSERT_TRUE(Play(toSlide + "14\nwait 3\ntap story\nsee LastSlideScreen\nwait 15\ntap closeChapter\n"
                               "see MainMenuScreen\nserver faults off\nwait 60\n"));

    ASSERT_TRUE(Play("damage saves/\nrestart\nmenu\ntap Фонарщица\ntap play\ntap beginChapter\nsee Slide 21\n"));
    for (const int point : {1001, 1002, 1003, 1004})
        EXPECT_EQ(Point(point), 1) << point;
    EXPECT_EQ(Coffee(), coffee - 2);
}

TEST_F(TunnelTest, WhatWasReadInOneThatBeganWhileTheStoryOpenedIsntLostToAnAnswerFromBefore)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee Slide 11\nwait 3\n"
                              "tap story\nsee Slide 12\nwait 3\ntap topPanel\ntap exit\nsee MainMenuScreen\nwait 15\n"
                              "server fault load_chapter late times 0 lasts 40\ntap Фонарщица\ntap play\nwait 2\n"
                              "server fault / silence times 0\n"));
    ExpectWithin(11s, "see Slide 12\n");
    ASSERT_TRUE(Play("wait 3\ntap story\nsee Slide 13\nwait 3\ntap story\nsee Slide 14\nserver faults off\nwait 90\n"
                     "damage saves/\nrestart\nmenu\ntap Фонарщица\ntap play\nsee Slide 14\n"));
    for (const int point : {1001, 1002, 1003})
        EXPECT_EQ(Point(point), 1) << point;
}

} // namespace Code
