/*
 * Plays the calendar of daily gifts against a server whose clock the scripts move, 86400 seconds
 * for a day, and checks which day greets and when its gift is counted. There are two balances: the
 * counters on the screen, which wait until the calendar is closed or its gift taken, and the one
 * of the currency service, which follows the server. Tests note the counters while the calendar is
 * open, close it and compare; ExpectTrueCounters then demands that both balances agree.
 */
#include "economy/ICurrencyDisplayService.h"
#include "economy/ICurrencyService.h"
#include "economy/NewDay.h"
#include "economy/daily_bonus/DailyBonusWidget.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"

using namespace Code;
using namespace testing;

namespace {

// The calendar in the whole game, with a server that counts the days.
struct DailyBonusTest : GameTest
{
    // Null while no calendar is open. DayShown turns that into 0, which therefore means that
    // nothing greets.
    DailyBonusWidget* Calendar() { return FindItem<DailyBonusWidget>(*game->Running().Window().contentItem()); }
    int DayShown() { return Calendar() ? Calendar()->property("day").toInt() : 0; }
    // The position counts in days from 0 for the first. The calendar must be open.
    double Middle() { return FindItem<DailyRewardScrollController>(*Calendar())->property("position").toDouble(); }
    // This and the two below read what the screen shows, which may lag behind the real balance.
    int Coffee() { return Get<ICurrencyDisplayService>().softCurrencyProperty(); }
    int Donuts() { return Get<ICurrencyDisplayService>().hardCurrencyProperty(); }
    int Stars() { return Get<ICurrencyDisplayService>().trophyCurrencyProperty(); }
    // Asks the server for the gift directly, past the calendar, so the game on this device doesn't
    // learn of it. With 1 it takes tomorrow's gift before the clock is moved; with 0 the current
    // day's.
    void TakeOnAnotherDevice(int daysLater = 0)
    {
        const auto calendar = Get<IAppServerService>().GetBackendURL() + "user/everyday_reward/%1";
        Wait(Get<IRequestService>().SendWebRequest(RequestData::Get(calendar.arg(daysLater))));
    }
    // The counters show what the server has.
    void ExpectTrueCounters()
    {
        // Brings the currency service up to date first, or the comparison would be with an old
        // balance. Only donuts and coffee are compared, not stars.
        Wait(Get<IAccountService>().UpdateAccount());
        EXPECT_EQ(Donuts(), Get<ICurrencyService>().hardCurrencyProperty());
        EXPECT_EQ(Coffee(), Get<ICurrencyService>().softCurrencyProperty());
    }

    const QString OpenMenu = "see MainMenuScreen\ngone LoadingScreen\nwait 1\n";
    // Built from OpenMenu, so it has to be declared after it.
    const QString OpenAgain = "restart\n" + OpenMenu;
};

} // namespace

TEST_F(DailyBonusTest, EachDaysGiftGreetsOnce)
{
    struct Visit
    {
        const char* what;
        int hoursLater;
        int day; // 0: nothing greets
    };
    // The hours count from the visit before. 24 lead from day 1 to day 2, while 48 leave a whole
    // day out, so the row starts again at day 1.
    const Visit visits[] = {
        {"the first", 0, 1},
        {"the same day", 0, 0},
        {"the next day", 24, 2},
        {"a day was missed, the first comes again", 48, 1},
        {"and again", 48, 1},
        {"the same day", 0, 0},
    };
    ASSERT_TRUE(Play("tap guest\n" + OpenMenu));
    for (const auto& [what, hoursLater, day] : visits) {
        SCOPED_TRACE(what);
        // Compares the pointers, not the texts. Only the first visit is left out, as its menu has
        // just been opened.
        if (what != visits[0].what)
            ASSERT_TRUE(Play(QString("server clock %1\n").arg(hoursLater * 3600) + OpenAgain));
        ASSERT_EQ(DayShown(), day);
        if (day == 0)
            continue;
        // Read while the calendar is open and the gift not yet counted. The sum is compared below,
        // so it doesn't matter which of the two currencies the day brings.
        const int donuts = Donuts(), coffee = Coffee();
        ASSERT_TRUE(Play("tap takeGift\nsee Забрали\ngone DailyBonusWidget\nwait 1\n"));
        EXPECT_GT(Donuts() + Coffee(), donuts + coffee) << "the counters run up";
        ExpectTrueCounters();
    }
}

TEST_F(DailyBonusTest, ASubscriptionBringsTheCalendarBackOnceWithItsOwnRow)
{
    ASSERT_TRUE(Play("enter\nwait 1\n"));
    // The first row's gift is already in this number, so whatever comes on top belongs to the
    // subscription.
    const int before = Coffee();
    ASSERT_TRUE(Play("server premium 5000\naway 1\nsee DailyBonusWidget\nwait 1\n"));
    EXPECT_EQ(Coffee(), before) << "the first row was counted before";
    EXPECT_EQ(Calendar()->property("total").toList()[0].toMap()["amount"], 1) << "what taking brings";
    ASSERT_TRUE(Play("tap close\ngone DailyBonusWidget\nwait 1\n"));
    // The coffee of the new row is counted when the calendar closes, not when it opens.
    EXPECT_EQ(Coffee(), before + 1);
    ASSERT_TRUE(Play(OpenAgain));
    EXPECT_EQ(DayShown(), 0);
}

TEST_F(DailyBonusTest, AnOpenCalendarFollowsTheSubscriptionAndItsGiftCountsOnce)
{
    // The subscription is long enough to last beyond the day that the clock skips. Its answer is 8
    // seconds late, so the calendar opens with today's gift locked and has to unlock it while it
    // is open.
    ASSERT_TRUE(Play("enter\nwait 1\nserver premium 5000000\nserver clock 86400\n"
                     "server fault get_premium late lasts 8\nrestart\nsee DailyBonusWidget\ngone LoadingScreen\n"
                     "see lockedToday\nwait 12\ngone lockedToday\n"));
    const int donuts = Donuts();
    ASSERT_TRUE(Play("tap close\ngone DailyBonusWidget\nwait 3\n"));
    // Closing counts both donuts at once, and the later restart must not count them again.
    EXPECT_EQ(Donuts(), donuts + 2);
    ExpectTrueCounters();
    ASSERT_TRUE(Play(OpenAgain + "wait 5\n"));
    EXPECT_EQ(DayShown(), 0);
    ExpectTrueCounters();
}

// The device remembers it, and the server's "no" comes late.
TEST_F(DailyBonusTest, ASubscriptionThatHasEndedBringsNothing)
{
    // The game has seen the subscription and is not told of its end: the server drops it and moves
    // on to the next day while the game still runs.
    ASSERT_TRUE(Play("enter\nwait 1\nserver premium 500000\naway 1\nsee DailyBonusWidget\ntap close\n"
                     "gone DailyBonusWidget\nwait 1\nserver premium 0\nserver clock 86400\n"));
    const int stars = Stars();
    ASSERT_TRUE(Play("server fault get_premium late lasts 8\nrestart\nsee DailyBonusWidget\ngone LoadingScreen\n"));
    // Taken while the calendar still believes the device and shows no lock. When the late answer
    // brings the lock, the total must be the same, so the locked gift was never promised.
    const QVariantList total = Calendar()->property("total").toList();
    EXPECT_EQ(Stars(), stars);
    ASSERT_TRUE(Play("gone lockedToday\nwait 12\nsee lockedToday\n"));
    EXPECT_EQ(Calendar()->property("total").toList(), total);
    EXPECT_EQ(Stars(), stars);
    ASSERT_TRUE(Play("tap close\ngone DailyBonusWidget\nwait 1\n"));
    // One star comes although the subscription's row is locked by now.
    EXPECT_EQ(Stars(), stars + 1);
    ExpectTrueCounters();
}

TEST_F(DailyBonusTest, AfterASubscriptionThatEndedOvernightComesWhatIsPromisedAndTheRestOnceItIsRenewed)
{
    // The second round repeats everything with a fault on the gift's request; the player must get
    // the same in both.
    for (const QString server : {"", "server fault everyday_reward untold times 0\n"}) {
        SCOPED_TRACE(server.toStdString());
        BeginAnew();
        // 36000 seconds are ten hours, so the subscription is over when the clock has moved by 24.
        ASSERT_TRUE(Play("enter\nwait 1\nserver premium 36000\naway 1\nsee DailyBonusWidget\ntap close\n"
                         "gone DailyBonusWidget\nwait 2\n" +
                         server + "server clock 86400\n"));
        const int stars = Stars();
        // The first return brings what was promised, the second, after the renewal, the rest. Each
        // greets once and adds one star, which makes two in all.
        for (const char* news : {"", "server premium 36000\n"}) {
            SCOPED_TRACE(news);
            const int before = Stars();
            ASSERT_TRUE(Play(news + QString("away 1\nsee DailyBonusWidget\nwait 6\n")));
            EXPECT_EQ(Calendar()->property("total").toList()[1].toMap()["amount"], 1);
            EXPECT_EQ(Stars(), before);
            ASSERT_TRUE(Play("tap close\ngone DailyBonusWidget\nwait 2\n"));
            EXPECT_EQ(Stars(), before + 1);
            ExpectTrueCounters();
        }
        EXPECT_EQ(Stars(), stars + 2);
    }
}

TEST_F(DailyBonusTest, WhatASubscriptionBroughtGreetsAgainUntilItWasSeen)
{
    ASSERT_TRUE(Play("enter\nwait 1\n"));
    const int coffee = Coffee();
    // The game is killed with the calendar open, so nobody has closed it. It must greet again
    // after the start, with its coffee still not counted.
    ASSERT_TRUE(Play("server premium 5000\naway 1\nsee DailyBonusWidget\nkill\nsee DailyBonusWidget\nwait 1\n"));
    EXPECT_EQ(Coffee(), coffee);
    ASSERT_TRUE(Play("tap close\ngone DailyBonusWidget\nwait 1\n"));
    EXPECT_EQ(Coffee(), coffee + 1);

    // A day without a subscription is taken and closed first, so that the next greeting can only
    // be about what the new subscription adds.
    ASSERT_TRUE(
        Play("server clock 86400\nserver premium 0\n" + OpenAgain + "tap close\ngone DailyBonusWidget\nwait 1\n"));
    const int stars = Stars();
    // The answer would take 300 seconds and the game is killed while it waits for it. The next
    // start has to find out about the gift anyway.
    ASSERT_TRUE(Play("server premium 5000\nserver fault everyday_reward late lasts 300\naway 1\nwait 4\nkill\n"
                     "see DailyBonusWidget\nwait 1\n"));
    EXPECT_EQ(Stars(), stars);
    ASSERT_TRUE(Play("tap close\ngone DailyBonusWidget\nwait 1\n"));
    EXPECT_EQ(Stars(), stars + 1);
}

TEST_F(DailyBonusTest, WhoSubscribesWhileTheGiftIsOnItsWayGetsBothRows)
{
    // The first request is still on its way for 8 seconds when the subscription begins, so its
    // answer and the new row have to be brought together.
    ASSERT_TRUE(Play("server fault everyday_reward late lasts 8\ntap guest\n" + OpenMenu +
                     "server premium 5000\naway 1\nsee DailyBonusWidget\nwait 9\n"));
    // One coffee from each row: the calendar shows 2 at once instead of greeting twice.
    EXPECT_EQ(Calendar()->property("total").toList()[0].toMap()["amount"], 2);
    const int coffee = Coffee();
    ASSERT_TRUE(Play("tap close\ngone DailyBonusWidget\nwait 1\n"));
    EXPECT_EQ(Coffee(), coffee + 2);
    ExpectTrueCounters();
}

TEST_F(DailyBonusTest, EachPlayerOfTheDeviceHasTheirOwn)
{
    const QString logOut = "tap settings\ntap logOut\n";
    const auto logIn = [&](const QString& name) { return "tap vk\nfollow Log in as " + name + "\n" + OpenMenu; };
    ASSERT_TRUE(Play(logIn("Vera")));
    EXPECT_EQ(DayShown(), 1);
    ASSERT_TRUE(Play("tap close\ngone DailyBonusWidget\n" + logOut + logIn("Lev")));
    EXPECT_EQ(DayShown(), 1);
    // Vera has closed hers before, and Lev's visit in between must not make the game forget it.
    ASSERT_TRUE(Play("tap close\ngone DailyBonusWidget\n" + logOut + logIn("Vera")));
    EXPECT_EQ(DayShown(), 0);
}

TEST_F(DailyBonusTest, WhatWasTakenOnAnotherDeviceIsntOfferedAgain)
{
    ASSERT_TRUE(Play("tap vk\nfollow Log in as Vera\n" + OpenMenu + "tap close\ngone DailyBonusWidget\n"));
    // Tomorrow's gift is taken before the clock moves, so on the new day the server already counts
    // it as taken.
    TakeOnAnotherDevice(1);
    ASSERT_TRUE(Play("server clock 86400\n" + OpenAgain + "wait 2\n"));
    EXPECT_EQ(DayShown(), 0);
    // The calendar can still be opened from the profile. It then shows day 2 as taken, and looking
    // at it must not move the counters.
    const int coffee = Coffee(), stars = Stars();
    ASSERT_TRUE(Play("tap Профиль\ntap dailyReward\nsee Забрали\nwait 1\n"));
    EXPECT_EQ(DayShown(), 2);
    EXPECT_EQ(Coffee(), coffee);
    EXPECT_EQ(Stars(), stars);
    ExpectTrueCounters();
}

TEST_F(DailyBonusTest, YesterdaysCalendarGoesWhenAnotherDeviceHasTakenTodaysGift)
{
    // The calendar of day 1 stays open while the server's day changes.
    ASSERT_TRUE(Play("tap vk\nfollow Log in as Vera\nsee DailyBonusWidget\nwait 1\nserver clock 86400\n"));
    TakeOnAnotherDevice();
    ASSERT_TRUE(Play("away 1\nwait 5\n"));
    // It has to close and not turn to day 2, whose gift is already gone.
    EXPECT_EQ(DayShown(), 0);
    ExpectTrueCounters();
}

TEST_F(DailyBonusTest, WhatASubscriptionBroughtToAnotherDeviceIsntOfferedAgain)
{
    ASSERT_TRUE(Play("tap vk\nfollow Log in as Vera\n" + OpenMenu + "tap close\ngone DailyBonusWidget\n"));
    // Only the server knows of the subscription when the other device takes its gift. The game
    // learns of both together on its return.
    ASSERT_TRUE(Play("server premium 5000\n"));
    TakeOnAnotherDevice();
    ASSERT_TRUE(Play("away 1\nwait 6\n"));
    EXPECT_EQ(DayShown(), 0);
    ExpectTrueCounters();
    ASSERT_TRUE(Play(OpenAgain + "wait 5\n"));
    EXPECT_EQ(DayShown(), 0);
}

TEST_F(DailyBonusTest, WhatGreetedInVainYesterdayIsNoGiftOfToday)
{
    ASSERT_TRUE(Play("tap vk\nfollow Log in as Vera\nsee DailyBonusWidget\n")); // and the game is closed
    // The greeting of day 1 was never closed, so it would normally come again. The next day it has
    // to give way, and that day's gift is taken already.
    TakeOnAnotherDevice(1);
    ASSERT_TRUE(Play("server clock 86400\n" + OpenAgain + "wait 2\n"));
    EXPECT_EQ(DayShown(), 0);
    ExpectTrueCounters();
}

// Whoever buys what is offered before it sees that at once.
TEST_F(DailyBonusTest, BehindAnOfferTheCountersWaitForTheGift)
{
    ASSERT_TRUE(Play("enter\nserver clock 86400\nserver offers on\nserver offer 4 90000\n"));
    const int donuts = Donuts(), stars = Stars();
    // The offer stands in front of the calendar. The gift may have arrived behind it, but the
    // counters must not show it yet.
    ASSERT_TRUE(Play("restart\nsee PromotionWidget\ngone LoadingScreen\nwait 3\n"));
    EXPECT_EQ(Donuts(), donuts);
    EXPECT_EQ(Stars(), stars);
    ASSERT_TRUE(Play("tap buy\ntap pay\ngone PromotionWidget\nsee DailyBonusWidget\nwait 1\n"));
    // The purchase adds its 120 donuts and 15 stars at once, without the gift. Closing the
    // calendar adds one of each, hence 121 and 16 below.
    EXPECT_EQ(Donuts(), donuts + 120);
    EXPECT_EQ(Stars(), stars + 15);
    ASSERT_TRUE(Play("tap close\ngone DailyBonusWidget\nwait 2\n"));
    EXPECT_EQ(Donuts(), donuts + 121);
    EXPECT_EQ(Stars(), stars + 16);
    ExpectTrueCounters();
}

TEST_F(DailyBonusTest, ANewDayIsNoticedInAMenuThatStayedOpen)
{
    ASSERT_TRUE(Play("enter\nserver clock 86400\naway 1\nsee DailyBonusWidget\n"));
    EXPECT_EQ(DayShown(), 2);
}

// Neither greets a gift again, nor does the calendar count to another midnight than the server's.
TEST_F(DailyBonusTest, TheDevicesClockMayJump)
{
    ASSERT_TRUE(Play("enter\n"));
    // Both jumps are longer than a day, so the device's date is wrong in either direction.
    for (const int hours : {30, -60}) {
        SCOPED_TRACE(hours);
        const auto now = loop.Now(); // here it is right
        const auto begun = loop.RealTime();
        ASSERT_TRUE(Play(QString("server deviceclock %1\naway 1\nwait 3\n").arg(hours * 3600)));
        EXPECT_EQ(DayShown(), 0);
        ASSERT_TRUE(Play(OpenAgain + "wait 3\n"));
        EXPECT_EQ(DayShown(), 0);
        ASSERT_TRUE(Play("tap Профиль\ntap dailyReward\nsee Забрали\n"));
        // The text of the countdown is read as a time of day, whose distance from 0:00 is the
        // number of seconds left.
        const auto left = QTime::fromString(Calendar()->property("untilNextDay").toString(), "HH:mm:ss");
        const auto passed = loop.RealTime() - begun;
        // The right clock from before the jump gives the distance to midnight, less the real time
        // since. With an hour left and 20 seconds passed, 3580 are expected, give or take 3.
        EXPECT_NEAR(QTime(0, 0).secsTo(left), now.secsTo(NextReset(now)) - passed.count(), 3);
        // Sets the clock right again, because the next round takes its reference from it.
        ASSERT_TRUE(Play(QString("server deviceclock %1\ntap close\ngone DailyBonusWidget\n").arg(-hours * 3600)));
    }
    // A real new day of the server is still noticed after all the jumps.
    ASSERT_TRUE(Play("server clock 86400\naway 1\nsee day2\n"));
}

TEST_F(DailyBonusTest, ALateOneJoinsInTheMenuButNotInAStory)
{
    ASSERT_TRUE(Play("server fault everyday_reward late lasts 20\nenter\n"));
    EXPECT_EQ(DayShown(), 0);
    // The answer arrives after 20 seconds, within the 30 spent in the story, and must wait there
    // until the menu is back.
    ASSERT_TRUE(Play("tap Все истории\ntap Фонарщица\ntap play\nsee beginChapter\nwait 30\n"));
    EXPECT_EQ(DayShown(), 0);
    ASSERT_TRUE(Play("tap beginChapter\nsee phrase\ntap topPanel\ntap exit\n" + OpenMenu));
    EXPECT_EQ(DayShown(), 1);

    BeginAnew();
    // The same delay with the menu open: here the calendar comes by itself.
    ASSERT_TRUE(Play("server fault everyday_reward late lasts 20\nenter\nwait 30\n"));
    EXPECT_EQ(DayShown(), 1);
}

// Only what the player has closed or taken themselves was seen.
TEST_F(DailyBonusTest, WhatGreetedUnseenGreetsAgain)
{
    const QString openStory = "tap Все истории\ntap Фонарщица\nsee play\n";
    // In each case the calendar goes, or can't come, without the player having closed it. The
    // steps end where the menu can be reached again, so that the common part can look for
    // takeGift.
    const std::pair<const char*, QString> cases[] = {
        {"a story's page", "server fault everyday_reward late lasts 3\nrestart\nsee MainMenuScreen\n" + openStory +
                               "wait 5\ngone DailyBonusWidget\ntap back\n"},
        {"a story that opens", "server fault everyday_reward late lasts 3\nrestart\nsee MainMenuScreen\n" + openStory +
                                   "tap play\ntap beginChapter\nsee phrase\ntap topPanel\ntap exit\n"},
        {"the offer's way on", "server offer 3 9000 1\nrestart\ntap wayOn\nsee FullDescriptionStoryView\nwait 2\n"
                               "gone DailyBonusWidget\ntap back\n"},
        {"the game's end", "restart\nsee takeGift\nrestart\n"},
        {"its death", "restart\nsee takeGift\nkill\n"},
    };
    ASSERT_TRUE(Play("enter\n"));
    for (const auto& [what, steps] : cases) {
        SCOPED_TRACE(what);
        // Each case begins a day later and so has a gift of its own.
        ASSERT_TRUE(Play("server clock 86400\n" + steps + "see takeGift\nwait 1\n"));
        const int before = Donuts() + Coffee() + Stars();
        // Clears the fault that some of the cases set, so that it doesn't reach into the next one.
        ASSERT_TRUE(Play("tap takeGift\ngone DailyBonusWidget\nwait 1\nserver faults off\n"));
        EXPECT_GT(Donuts() + Coffee() + Stars(), before) << "the counters run up";
        ExpectTrueCounters();
    }
}

TEST_F(DailyBonusTest, IsNeverAskedForTwiceAtOnce)
{
    // The server never answers, so every further request is one that the game makes after giving
    // up the last.
    ASSERT_TRUE(Play("server fault everyday_reward silence times 0\ntap guest\n" + OpenMenu + "wait 25\n"));
    EXPECT_EQ(game->Server().CountRequests("everyday_reward"), 2) << "the second when the first was given up";
}

TEST_F(DailyBonusTest, ALostAnswerIsSoonAskedForAgainAndItsGiftCountsOnce)
{
    // The answer would take 300 seconds. A calendar within 15 can only come from another request.
    ASSERT_TRUE(Play("server fault everyday_reward late lasts 300\ntap guest\n" + OpenMenu));
    const auto opened = loop.RealTime();
    ASSERT_TRUE(Play("see DailyBonusWidget\nwait 1\n"));
    EXPECT_LT(loop.RealTime() - opened, 15s);
    const int coffee = Coffee();
    ASSERT_TRUE(Play("tap close\ngone DailyBonusWidget\nwait 1\n"));
    // The server was asked more than once, yet the gift may count only once.
    EXPECT_EQ(Coffee(), coffee + 1);
    ExpectTrueCounters();
}

TEST_F(DailyBonusTest, WhatWasTakenCanBeLookedAtWithoutTheAccount)
{
    ASSERT_TRUE(Play("enter\nwait 5\nserver fault account/get silence times 0\ntap Профиль\ntap dailyReward\n"));
    // The account never answers, so a calendar within 4 seconds can't have waited for it.
    const auto tapped = loop.RealTime();
    ASSERT_TRUE(Play("see Забрали\n"));
    EXPECT_LT(loop.RealTime() - tapped, 4s);
}

TEST_F(DailyBonusTest, WithoutAnAnswerTheProfileSaysSo)
{
    for (const auto* fault : {"500", "silence", "badjson"}) {
        SCOPED_TRACE(fault);
        BeginAnew();
        ASSERT_TRUE(Play(QString("server fault everyday_reward %1 times 0\nenter\ntap Профиль\ntap dailyReward\n"
                                 "see Календарь не открылся. Загляните ещё раз чуть позже.\ntap Понятно\ngone popup\n")
                .arg(fault)));
        // An answer that can't be read has brought the gift all the same: the balance may tell it.
        EXPECT_THAT(Coffee(), fault == QString("badjson") ? AnyOf(5, 6) : AnyOf(5, 5));
        ASSERT_TRUE(Play("server faults off\nwait 70\n"));
        // In the 70 seconds the calendar may have come by itself. If not, the profile has to open
        // it now.
        if (!Calendar())
            ASSERT_TRUE(Play("tap dailyReward\nsee DailyBonusWidget\nwait 1\n"));
        EXPECT_EQ(Coffee(), 5) << "before the gift";
        ASSERT_TRUE(Play("tap close\ngone DailyBonusWidget\nwait 1\n"));
        EXPECT_EQ(Coffee(), 6);
    }
}

// Whoever leaves it open over midnight sees the next day's.
TEST_F(DailyBonusTest, MidnightBringsTheNextGift)
{
    const auto now = loop.Now();
    // Leaves one minute until the reset: with three hours to go, 10800 seconds, the clock moves by
    // 10740. Midnight then passes while the calendar is open.
    loop.MoveClock(Seconds(now.secsTo(NextReset(now)) - 60));
    ASSERT_TRUE(Play("tap guest\n" + OpenMenu));
    EXPECT_EQ(DayShown(), 1);
    ASSERT_TRUE(Play("see day2\n"));
    ASSERT_TRUE(Play("tap close\ngone DailyBonusWidget\nwait 1\n"));
    ExpectTrueCounters();
}

TEST_F(DailyBonusTest, BothRowsStayUnderTheFingerInEveryWindow)
{
    for (const QSize size : {QSize(540, 960), QSize(1080, 1920), QSize(1920, 1080)}) {
        BeginAnew();
        ASSERT_TRUE(Play(QString("size %1 %2\ntap guest\n").arg(size.width()).arg(size.height()) + OpenMenu));
        ASSERT_EQ(Middle(), 0);
        // As far as from one card to the next.
        const auto* calendar = FindItem<DragArea>(*Calendar());
        // 303 is the step between cards in the calendar's own units. Mapped to the scene it
        // becomes the way the finger goes in this window, whatever its scale.
        const double way = calendar->mapRectToScene({0, 0, 303, 1}).width();
        // Two cards to the left. While the finger lets go the position may be slightly off 2, but
        // a second later it must rest exactly there.
        ASSERT_TRUE(Play(QString("drag calendar %1 0 2.0\n").arg(-qRound(way * 2))));
        EXPECT_NEAR(Middle(), 2, 0.15) << size.width();
        ASSERT_TRUE(Play("wait 1\n"));
        EXPECT_EQ(Middle(), 2);
        // Five cards back from the third day would lead to -3; the row has to stop at 0.
        ASSERT_TRUE(Play(QString("drag calendar %1 0\nwait 1\n").arg(qRound(way * 5))));
        EXPECT_EQ(Middle(), 0) << "no further than the first day";
    }
}

TEST_F(DailyBonusTest, WhatWaitsBehindAnOfferUntilMidnightIsNoGiftOfToday)
{
    const auto now = loop.Now();
    ASSERT_TRUE(Play("enter\n"));
    // Leads to the last minute of the next day. With three hours left today that is 10800 + 86400
    // - 60 = 97140 seconds.
    loop.MoveClock(Seconds(now.secsTo(NextReset(now)) + 86400 - 60));
    // Day 2 waits behind the offer, and midnight passes during the 90 seconds. With a silent
    // server nothing may greet when the offer closes, not even the gift that was waiting; once the
    // server answers, day 3 comes.
    ASSERT_TRUE(Play("server offers on\nserver offer 4 90000\nrestart\nsee PromotionWidget\ngone LoadingScreen\n"
                     "server fault everyday_reward silence times 0\nwait 90\ntap close\ngone PromotionWidget\n"
                     "wait 3\ngone DailyBonusWidget\nserver faults off\nsee DailyBonusWidget\n"));
    EXPECT_EQ(DayShown(), 3);
}

TEST(DailyBonusDayTest, ADayBeginsAtMidnightInGreenwich)
{
    // The last second of a day is followed by its reset at once. Midnight itself already belongs
    // to the new day, so its reset is a full day later, and the end of the year is no exception.
    const std::pair<const char*, const char*> cases[] = {
        {"2026-12-23T23:59:59Z", "2026-12-24T00:00:00Z"},
        {"2026-12-24T00:00:00Z", "2026-12-25T00:00:00Z"},
        {"2026-12-31T12:00:00Z", "2027-01-01T00:00:00Z"},
    };
    for (const auto& [moment, reset] : cases)
        EXPECT_EQ(NextReset(QDateTime::fromString(moment, Qt::ISODate)), QDateTime::fromString(reset, Qt::ISODate));
}
