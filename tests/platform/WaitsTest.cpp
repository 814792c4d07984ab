/*
 * Checks countdowns, delays and timed tokens on a loop that is stepped by hand. Pass moves on in
 * real time, which also runs at time scale 0, and PretendSleep imitates a machine that has slept.
 * A countdown takes such a sleep into account, a delay doesn't.
 */
#include "platform/Countdown.h"
#include "platform/DelayWithSilentCancellation.h"
#include "platform/MachineSleep.h"
#include "platform/StopAfter.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

struct WaitsTest : Test
{
    FrameLoop loop;
    void Pass(Seconds time)
    {
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end;)
            loop.Step();
    }
};

TEST_F(WaitsTest, ACountdownTellsEachSecondAndItsEndOnce)
{
    Countdown countdown;
    int ends = 0;
    // The watcher is told the present 0 first. The second Start replaces the first together with
    // its callback, whose 100 would show in ends. 2500 then falls by whole seconds to 500 and ends
    // at 0.
    std::vector<qint64> told;
    const auto watching = countdown.Left().Watch([&](qint64 left) { told.push_back(left); });
    countdown.Start(9000, [&] { ends += 100; });
    countdown.Start(2500, [&] { ++ends; });
    loop.SetTimeScale(0);
    Pass(5s);
    EXPECT_THAT(told, ElementsAre(0, 9000, 2500, 1500, 500, 0));
    EXPECT_EQ(ends, 1);

    countdown.Start(5000, [&] { ++ends; });
    Pass(1s);
    countdown.Stop();
    Pass(9s);
    EXPECT_EQ(countdown.Left(), 4000);
    countdown.Start(-7, [&] { ++ends; });
    Pass(1s);
    EXPECT_EQ(countdown.Left(), 0);
    EXPECT_EQ(ends, 1) << "there was nothing to wait for";
}

TEST_F(WaitsTest, ACountdownKnowsAtOnceHowLongTheMachineHasSlept)
{
    Countdown rush, day;
    int ends = 0;
    rush.Start(7'200'000, [&] { ++ends; });
    day.Start(86'400'500);
    const auto delay = DelayRealtime(1min);
    Pass(2s);
    // 2 s and 10 h are 36,002,000 ms: more than the two hours of rush, and they leave 50,398,500
    // to day. One step must be enough to notice it.
    PretendSleep(10h);
    loop.Step();
    EXPECT_EQ(rush.Left(), 0);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(day.Left(), 86'400'500 - 36'002'000);
    EXPECT_FALSE(delay.IsDone()) << "nobody was kept waiting meanwhile";
}

TEST_F(WaitsTest, ATokenStopsWithItsTimeOrEarlierWithItsOwner)
{
    std::stop_source owner;
    // Only early has an owner, so it can stop before its 3 s. A token made for an owner who has
    // already stopped is stopped from the start.
    const auto late = StopAfter(3s), early = StopAfter(3s, owner.get_token());
    Pass(1s);
    owner.request_stop();
    EXPECT_TRUE(early.stop_requested());
    EXPECT_FALSE(late.stop_requested());
    Pass(2s);
    EXPECT_TRUE(late.stop_requested());
    EXPECT_TRUE(StopAfter(3s, owner.get_token()).stop_requested());
}

TEST_F(WaitsTest, ACancelledDelayOnlyTellsOfIt)
{
    DelayWithSilentCancellation delay;
    const auto whole = delay.WaitForSeconds(1);
    Pass(1s);
    // The result tells whether the delay was cut short, so false means that it ran its whole time.
    // Cancel also holds for later waits until Reset, and Dispose cuts short the one that is
    // pending.
    EXPECT_FALSE(whole.Result());
    const auto cut = delay.WaitForSeconds(1);
    delay.Cancel();
    EXPECT_TRUE(cut.Result());
    EXPECT_TRUE(delay.WaitForSeconds(1).Result()) << "as long as it isn't reset";
    delay.Reset();
    const auto last = delay.WaitForSeconds(1);
    EXPECT_FALSE(last.IsDone());
    delay.Dispose();
    EXPECT_TRUE(last.Result());
}

} // namespace
