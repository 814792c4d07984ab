/*
 * Plays the story screen with its menu in the whole game. One test taps twice in quick succession
 * to see that the second tap does no harm to what the first has brought up; the others change the
 * language during an item or a payment and check on which slide the reader ends. Each test begins
 * with the first phrase of the chapter on screen.
 */
#include "story/gameplay/OpenStory.h"
#include "tests/platform/Tap.h"
#include "tests/support/GameTest.h"

namespace Code {

struct StoryMenuTest : GameTest
{
    StoryMenuTest() { Play("enter\ntap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 3"); }

    // As fast as a finger can; whatever is there then gets the second one.
    void TapTwice(const QString& name)
    {
        auto& window = game->Running().Window();
        const auto* item = Find(*window.contentItem(), name);
        ASSERT_TRUE(item) << qUtf8Printable(name);
        // Worked out once, before the first tap, so the second hits the same spot even if the item
        // has moved or something else covers it.
        const auto middle = item->mapRectToScene(item->boundingRect()).center();
        for (int i = 0; i < 2; ++i) {
            Tap(window, middle);
            Wait(DelayRealtime(120ms));
        }
        Wait(DelayRealtime(1s));
    }
    // Searches depth first and returns the first visible item of that name, so a hidden one with
    // the same name is passed over.
    static const QQuickItem* Find(const QQuickItem& within, const QString& name)
    {
        if (within.objectName() == name && within.isVisible())
            return &within;
        for (const auto* child : within.childItems())
            if (const auto* found = Find(*child, name))
                return found;
        return nullptr;
    }
};

TEST_F(StoryMenuTest, OfTwoQuickTapsTheSecondNeitherClosesWhatTheFirstOpenedNorLeavesTheStory)
{
    TapTwice("menu");
    ASSERT_TRUE(Play("tap Настройки\nsee SettingsScreen\nwait 1"));
    TapTwice("wayOut");
    EXPECT_TRUE(Play("gone SettingsScreen\nsee StoryScreen\nwait 7\ngone exit"));
    // The first tap only brings the exit up; the second must not use it yet. Once it has been
    // seen, the next pair of taps does leave for the menu.
    TapTwice("exit");
    EXPECT_TRUE(Play("see exit\nsee StoryScreen"));
    TapTwice("exit");
    EXPECT_TRUE(Play(InMenu));
}

TEST_F(StoryMenuTest, WhatWasTakenIsntAskedAgainInAnotherLanguage)
{
    EXPECT_TRUE(Play("slide 101047\ntap takeItem\nwait 1\nlanguage en\ngone ItemsChooseWidget\nsee phrase"));
    EXPECT_EQ(Get<OpenStory>().CurrentSlideId, 101048);
}

TEST_F(StoryMenuTest, WhoPaysWhileTheLanguageChangesReadsOn)
{
    // The language changes while the payment is still unanswered. The long wait outlasts the
    // delay, and the reader must then be on the slide after the paid one.
    EXPECT_TRUE(Play("slide 101052\nsee 15\nwait 3\nserver fault decrease_check late lasts 5\ntap 15\nlanguage en\n"
                     "wait 15"));
    EXPECT_EQ(Get<OpenStory>().CurrentSlideId, 101053);
}

} // namespace Code
