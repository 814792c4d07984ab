/*
 * Plays random evenings in the whole game, by scripted taps on its real window, and checks that
 * the counters shown match the currency owned and that nothing was paid. Each round may change
 * something on the server, tries one wish and then clicks a struck-through button if there is one.
 * RandomEvening chooses by seed and keeps the diary that failures print. The checks come after
 * CalmDown, since they need a server that answers.
 */
#include "economy/ICurrencyDisplayService.h"
#include "economy/ICurrencyService.h"
#include "platform/Button.h"
#include "server/IAccountService.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"
#include "tests/support/RandomEvening.h"
#include "tests/support/Setting.h"
#include "ui/loading/SimpleLoadingScreen.h"

using namespace Code;

namespace {

// Two players take turns on a device. Days pass, gifts come, the gold rush begins and ends, and the server fails
// anywhere. They take what is struck through, and nothing that costs.
struct GiftEveningsTest : GameTest
{
    const QString intoStory = "enter\ntap Все истории\ntap Фонарщица\ntap play\nsee StoryScreen\ngone LoadingScreen\n"
                              "slide 101052\nwait 5\n";
    // One of these is picked evenly each round. The way into the story stands here twice, so it
    // comes up in two of seven.
    const QStringList wishes = {
        "enter\nwait 5\n",
        "restart\nsee takeGift\ntap takeGift\ngone DailyBonusWidget\n",
        "enter\ntap Профиль\ntap dailyReward\nwait 12\n",
        "enter\ntap settings\ntap logOut\ntap vk\nfollow Log in as Vera\nmenu\n",
        "enter\ntap settings\ntap logOut\ntap vk\nfollow Log in as Lev\nmenu\n",
        intoStory,
        intoStory,
    };
    const QStringList news = {"clock 86400", "clock 7200", "rush 600", "rush 0", "rush 600 premium", "rush 0 premium",
        "premium 5000", "premium 0"};

    // Hours pass: a few frames a second do.
    template <class T>
    T Wait(const Task<T>& task)
    {
        // Hides GameTest's Wait for calls made in this struct. The base is called once the task is
        // done, to hand over its result.
        for (; !task.IsDone(); loop.Step(100ms))
            Settle(game->Server());
        return GameTest::Wait(task);
    }

    static Button* FindStruckThrough(const QQuickItem& within)
    {
        for (auto* const child : within.childItems()) {
            // Looks at a child before its descendants, so the outermost match wins. A button
            // without the property counts as not struck through, because an invalid variant reads
            // as false.
            if (auto* const button = dynamic_cast<Button*>(child); button && button->property("strucken").toBool())
                return button;
            if (auto* const found = FindStruckThrough(*child))
                return found;
        }
        return nullptr;
    }

    void PlayEvening(unsigned seed)
    {
        SCOPED_TRACE(seed);
        BeginAnew();
        ASSERT_TRUE(Play("enter\n"));
        RandomEvening evening(*game, seed);
        for (int i = 0; i < 5 && !HasFailure(); ++i) {
            // Sent before the wish, so the change on the server can meet the player in the middle
            // of it.
            if (evening.Happens(0.7))
                game->Server().Control(news[evening.Pick(news.size())]);
            Wait(evening.Try(wishes[evening.Pick(wishes.size())]));
            // Searches the window as the wish left it, even if the wish got stuck halfway. At most
            // one button is clicked a round.
            if (auto* const choice = FindStruckThrough(*game->Running().Window().contentItem())) {
                choice->Click();
                Wait(evening.Try("wait 8"));
            }
        }
        Wait(evening.CalmDown());
        EXPECT_TRUE(Play("enter\nwait 10\nmenu\nwait 2\n")) << evening.Diary();

        // Fetches the account again, so both sides are compared after the server's latest word.
        Wait(Get<IAccountService>().UpdateAccount());
        const auto& shown = Get<ICurrencyDisplayService>();
        const auto& owned = Get<ICurrencyService>();
        EXPECT_EQ(shown.softCurrencyProperty().Value(), owned.softCurrencyProperty().Value()) << evening.Diary();
        EXPECT_EQ(shown.hardCurrencyProperty().Value(), owned.hardCurrencyProperty().Value()) << evening.Diary();
        EXPECT_EQ(shown.trophyCurrencyProperty().Value(), owned.trophyCurrencyProperty().Value()) << evening.Diary();
        // A lower bound is enough: gifts may add to the balance, but less than 100 means that
        // something was spent.
        EXPECT_GE(owned.hardCurrencyProperty().Value(), 100) << "something was paid" << evening.Diary();
        EXPECT_FALSE(FindItem<SimpleLoadingScreenContainer>(*game->Running().Window().contentItem()))
            << "a cover is left" << evening.Diary();
        // Shows that the menu still takes taps and nothing invisible lies over it.
        EXPECT_TRUE(Play("tap settings\nsee SettingsScreen\n")) << evening.Diary();
    }
};

} // namespace

// GIFT_EVENINGS=200 for many more, GIFT_EVENING=17 GIFT_EVENINGS=1 for one again.
TEST_F(GiftEveningsTest, WhateverHappensTheCountersAreTrueAndNothingWasPaid)
{
    const int first = Setting("GIFT_EVENING", 1);
    // GIFT_EVENING=17 with GIFT_EVENINGS=3 plays seeds 17, 18 and 19, and stops at the first that
    // fails.
    for (int seed = first; seed < first + Setting("GIFT_EVENINGS", 1) && !HasFailure(); ++seed)
        PlayEvening(seed);
}
