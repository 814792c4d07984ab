/*
 * Runs tweens on a loop that the tests advance frame by frame, so a value can be checked at an
 * exact moment. The setters write into the fixture's a and b and Count into calls, while life ends
 * a tween from outside. A frame lasts 1/60 s, so six make 100 ms. Start applies the first value
 * itself, before any step.
 */
#include "platform/Tween.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

struct TweenTest : Test
{
    FrameLoop loop;
    std::stop_source life;
    // -1 lies outside the values that the tweens give, so it means "not yet set".
    double a = -1, b = -1;
    int calls = 0;

    auto SetA()
    {
        return [this](double value) { a = value; };
    }
    auto SetB()
    {
        return [this](double value) { b = value; };
    }
    auto Count()
    {
        return [this] { ++calls; };
    }
    void Steps(int count)
    {
        while (count-- > 0)
            loop.Step();
    }
};

TEST_F(TweenTest, RunsFromItsFirstValueToExactlyItsLast)
{
    auto tween = Tween(0, 0.3, 300ms, SetA(), QEasingCurve::Linear).Start(life.get_token());
    EXPECT_EQ(a, 0) << "at once, not a frame later";
    Steps(9);
    EXPECT_NEAR(a, 0.15, 1e-6);
    loop.SetTimeScale(0);
    Steps(60);
    EXPECT_NEAR(a, 0.15, 1e-6) << "the game stands still";
    loop.SetTimeScale(1);
    // With the 9 from before, these and the next one make the 18 frames of 300 ms; the 60 at scale
    // 0 don't count.
    Steps(8);
    EXPECT_TRUE(tween.IsRunning());
    Steps(1);
    EXPECT_EQ(a, 0.3);
    EXPECT_FALSE(tween.IsRunning());
}

TEST_F(TweenTest, PartsFollowEachOtherOrRunTogether)
{
    // The joined part ends with its longer half, after 50 + 100 ms or 9 frames, and then Count is
    // called. The wait lasts until frame 15 and the way back until frame 21, so a is 0.5 at frame
    // 18.
    Tween(0, 1, 100ms, SetA(), QEasingCurve::Linear)
        .And(Tween().Wait(50ms).Then(5, 6, 100ms, SetB(), QEasingCurve::Linear))
        .Then(Count())
        .Wait(100ms)
        .Then(1, 0, 100ms, SetA(), QEasingCurve::Linear)
        .Then(Count())
        .Start(life.get_token());
    Steps(2);
    EXPECT_EQ(b, -1) << "waits for its turn";
    Steps(4);
    EXPECT_EQ(a, 1);
    EXPECT_NEAR(b, 5.5, 1e-6);
    EXPECT_EQ(calls, 0);
    Steps(3);
    EXPECT_EQ(b, 6);
    EXPECT_EQ(calls, 1);
    Steps(9);
    EXPECT_NEAR(a, 0.5, 1e-6);
    Steps(3);
    EXPECT_EQ(a, 0);
    EXPECT_EQ(calls, 2);
}

TEST_F(TweenTest, WithoutDurationItEndsAtOnce)
{
    const auto tween = Tween(0, 1, 0s, SetA()).Then(Count()).Start(life.get_token());
    EXPECT_EQ(a, 1);
    EXPECT_EQ(calls, 1);
    EXPECT_TRUE(tween.Ended().IsDone());
}

TEST_F(TweenTest, CompletingCallsBackAndKillingDoesNot)
{
    std::stop_source skip;
    // The lambda must outlive its coroutines, as they reach the fixture through it.
    auto fade = [this](std::stop_token skip) -> Task<> {
        co_await Tween(0, 1, 1s, SetA(), QEasingCurve::Linear).Then(Count()).Start(life.get_token(), skip);
        b = 7;
    };
    auto skipped = fade(skip.get_token());
    Steps(30);
    skip.request_stop();
    EXPECT_EQ(a, 1);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(b, 7) << "who waited goes on before request_stop returns";

    // Set back so that a resumed wait would show: the killed one throws Cancelled and doesn't get
    // to the 7.
    b = 0;
    auto killed = fade({});
    Steps(30);
    life.request_stop();
    Steps(60);
    EXPECT_NEAR(a, 0.5, 1e-6);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(b, 0);
    EXPECT_THROW(killed.Result(), Cancelled);
}

TEST_F(TweenTest, RepeatsUntilItIsTold)
{
    auto pulse = Tween(0, 1, 100ms, SetA(), QEasingCurve::Linear).Then(Count()).Forever().Start(life.get_token());
    // Ten rounds of 6 frames and half of the eleventh. Complete finishes that one with its
    // callback and lets no other begin.
    Steps(63);
    EXPECT_EQ(calls, 10);
    EXPECT_NEAR(a, 0.5, 1e-6);
    pulse.Complete();
    EXPECT_EQ(a, 1);
    Steps(10);
    EXPECT_EQ(calls, 11);
}

TEST_F(TweenTest, APartMayEndOrReplaceItsOwnTween)
{
    Tween fade;
    // The callback kills the tween that is calling it and puts another into the same variable. The
    // new one sets 3 at once, and the old one's Count must not follow.
    fade = Tween(0, 1, 100ms, SetA())
               .Then([&] {
                   fade.Kill();
                   fade = Tween(3, 4, 100ms, SetA()).Start(life.get_token());
               })
               .Then(Count())
               .Start(life.get_token());
    Steps(6);
    EXPECT_EQ(a, 3);
    Steps(6);
    EXPECT_EQ(a, 4);
    EXPECT_EQ(calls, 0);
}

} // namespace
