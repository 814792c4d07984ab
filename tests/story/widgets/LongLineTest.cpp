/*
 * Plays the running game by script and checks where taps on a slide's words lead. A long line must
 * keep its slide until its last page has been read, while a short one gives way to the next slide
 * at the first tap.
 */
#include "tests/platform/Tap.h"
#include "tests/story/RewriteSlide.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"

#include <QTest>

using namespace Code;

// A line that is longer than its place is read page by page, and then a tap on it leads on like any other.
TEST_F(GameTest, ALongLineIsReadToItsEndByTaps)
{
    ASSERT_TRUE(Play("enter\ntap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n"));
    // The text is replaced before the script goes to the slide; 20 repeats of 37 characters make
    // 740.
    RewriteSlide(Get<OpenStory>(), 101005,
        [](SlideModel& slide) { slide.text = QString("Каждый фонарь горит чьим-то вечером. ").repeated(20); });
    ASSERT_TRUE(Play("wait 10\nslide 101005\nwait 15\n"));
    const auto tap = [this] {
        EXPECT_TRUE(Play("tap words\nwait 5\n"));
        QTest::qWait(400); // pages turn by the real clock
        return Get<OpenStory>().CurrentSlideId;
    };
    EXPECT_EQ(tap(), 101005) << "the rest hasn't been read yet";
    int taps = 1;
    // The bound ends the loop if the slide never changes; taps then reaches 12 and the check below
    // fails.
    while (tap() == 101005 && taps < 12)
        ++taps;
    EXPECT_LT(taps, 12);
}

TEST_F(GameTest, ATapOnTheWordsLeadsOnAsOneBesideThem)
{
    ASSERT_TRUE(Play("enter\n"));
    const std::pair<QString, int> stories[] = {{"Фонарщица", 101001}, {"Последний трамвай", 401001}};
    for (const auto& [story, slide] : stories) {
        ASSERT_TRUE(Play("tap Все истории\ntap " + story + "\ntap play\ntap beginChapter\nsee phrase\nwait 15\n"));
        auto& window = game->Running().Window();
        const auto* words = FindItem(*window.contentItem(), "words");
        Tap(window, words->mapRectToScene(words->boundingRect()).center());
        ASSERT_TRUE(Play("wait 5\n"));
        EXPECT_EQ(Get<OpenStory>().CurrentSlideId, slide + 1);
        // Back to the menu, where the script for the next story starts.
        ASSERT_TRUE(Play("tap topPanel\ntap exit\nmenu\n"));
    }
}
