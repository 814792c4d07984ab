/*
 * Plays in the window while the studio gives a chapter a new id or an answer a new point under the
 * reader's hands. Each test notes the donuts, republishes the changed chapter, plays on and
 * compares, so a sale or bonus that went missing or came twice would show in the balance.
 */
#include "economy/IChapterAds.h"
#include "economy/ICurrencyService.h"
#include "server/IAccountService.h"
#include "tests/support/StudioInWindow.h"

using namespace Code;

namespace {

struct RenamedChapterInWindow : StudioInWindow
{
    int Donuts()
    {
        // The account is fetched first, so the number is the server's and not an older one held in
        // the window.
        Wait(Get<IAccountService>().UpdateAccount());
        return Get<ICurrencyService>().hardCurrencyProperty();
    }
};

} // namespace

// Nothing is sold or given under the old id.
TEST_F(RenamedChapterInWindow, WhoReadsItStillPaysAndEarnsThere)
{
    Begin({{101, 1, true, {{1001, 11}, {.point = 1002, .id = 12, .answers = 2}, {1003, 13}}}});
    const int donuts = Donuts();
    ASSERT_TRUE(Play("tap story\nsee Slide 12\nwait 60\n"));
    // Slide 12 is on the screen when the id changes. The answer must still cost its price, once.
    studio->chapters[0].id = 999;
    studio->Publish();
    EXPECT_TRUE(Play("tap 5\nsee Slide 13\nwait 5\n"));
    EXPECT_EQ(Donuts(), donuts - Studio::Price);
    studio->chapters[0].id = 998;
    studio->Publish();
    EXPECT_TRUE(Play("tap story\nsee LastSlideScreen\nwait 8\n"));
    EXPECT_GT(Donuts(), donuts - Studio::Price);
}

// To try again would never help.
TEST_F(RenamedChapterInWindow, WhoseAnswerWasWrittenAnewHearsToOpenTheStoryAgain)
{
    Begin({{101, 1, true, {{1001, 11}, {.point = 1002, .id = 12, .answers = 2}, {1003, 13}}}});
    const int donuts = Donuts();
    ASSERT_TRUE(Play("tap story\nsee Slide 12\nwait 60\n"));
    // The id of the slide stays, only its point changes, so the answer on the screen is no longer
    // for sale.
    studio->chapters[0].slides[1].point = 1009;
    studio->Publish();
    ASSERT_TRUE(Play("tap 5\nsee Это здесь больше не продаётся, и ничего не списалось. Откройте историю заново: "
                     "похоже, её переписали.\ntap Понятно\ngone popup\n"));
    EXPECT_EQ(Donuts(), donuts);
    ASSERT_TRUE(Play("tap topPanel\ntap exit\n" + InMenu + "tap Фонарщица\ntap play\nsee Slide 12\nwait 3\n"));
    ASSERT_TRUE(Play("tap 5\nsee Slide 13\nwait 5\n"));
    EXPECT_EQ(Donuts(), donuts - Studio::Price);
}

TEST_F(RenamedChapterInWindow, WhatAnAdvertisementBringsIsStillGivenTheNextDay)
{
    Begin({{101, 1, true, {{1001, 11}, {1002, 12}}}});
    const int donuts = Donuts();
    // Each request for the bonus fails, so it is still owed when the chapter gets its new id.
    game->Server().Control("fault add_chapter_bonus 500 times 0");
    const auto ad = Get<IChapterAds>().Watch(1, 1, 101);
    ASSERT_TRUE(Play("see PracticeAd\nwait 6\ntap closeAd\ngone PracticeAd\nwait 5\n"));
    EXPECT_EQ(Donuts(), donuts);
    studio->chapters[0].id = 999;
    studio->Publish();
    ASSERT_TRUE(Play("server faults off\nrestart\n" + InMenu + "wait 10\n"));
    EXPECT_EQ(Donuts(), donuts + 2);
}
