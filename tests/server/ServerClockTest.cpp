/*
 * Checks that a clock set by the dates of HTTP answers keeps to the server's time. The field now
 * plays the server's clock: Pass moves it together with the loop, while MoveClock shifts the
 * device's clock alone. Hear gives the clock one answer, dated in whole seconds, and Behind tells
 * by how many seconds it lags, negative if it is ahead.
 */
#include "server/ServerClock.h"

#include "platform/MachineSleep.h"

#include <gtest/gtest.h>

using namespace Code;

namespace {

struct ServerClockTest : testing::Test
{
    FrameLoop loop;
    ServerClock clock;
    int corrections = 0;
    // Declared after corrections and clock, so it begins when both exist and ends before either.
    const Subscription counting = clock.Corrected.Subscribe([this] { ++corrections; });
    QDateTime now = QDateTime::fromString("2026-12-31T20:17:12.900Z", Qt::ISODateWithMs); // at the server

    void Pass(Seconds time)
    {
        loop.Step(time);
        now = now.addMSecs(time / 1ms);
    }
    // It says so much of the time after its question, and is heard as much later.
    void Hear(Seconds way = 20ms)
    {
        HttpAnswer answer{.AskedAt = loop.RealTime()};
        Pass(way);
        answer.Date = QDateTime::fromSecsSinceEpoch(now.toSecsSinceEpoch(), Qt::UTC);
        Pass(way);
        clock.Hear(answer);
    }
    double Behind() const { return double(clock.Now().msecsTo(now)) / 1000; }
};

} // namespace

TEST_F(ServerClockTest, TellsTheServersTimeWhateverBecomesOfTheDevices)
{
    EXPECT_EQ(clock.Now(), loop.Now()) << "until the server has said anything";
    loop.MoveClock(30h);
    Hear();
    EXPECT_EQ(corrections, 1);
    for (const auto& [what, happen] : std::initializer_list<std::pair<const char*, std::function<void()>>>{
             {"answered", [] {}},
             {"an hour later", [&] { Pass(1h); }},
             {"the device's clock is put right", [&] { loop.MoveClock(-30h); }},
             {"a slow network", [&] { Hear(9s); }},
             {"a night",
                 [&] {
                     PretendSleep(10h);
                     now = now.addSecs(36000);
                 }},
         })
    {
        happen();
        EXPECT_GE(Behind(), 0) << what;
        EXPECT_LT(Behind(), 1.1) << what;
    }
    // Each round takes 140 ms, so the dates fall on different parts of a second. The first is
    // given at about .010 and loses only 10 ms to rounding down.
    for (int i = 0; i < 10; ++i)
        Hear(70ms);
    EXPECT_LT(Behind(), 0.2) << "the more answers, the better it knows";
    EXPECT_EQ(corrections, 1);
}

TEST_F(ServerClockTest, FollowsAServerWhoseClockIsPutRight)
{
    Hear();
    for (const int seconds : {7200, -7200}) {
        now = now.addSecs(seconds);
        Hear();
        EXPECT_NEAR(Behind(), 0.5, 0.6);
    }
    // One for the first answer and one for each jump of two hours.
    EXPECT_EQ(corrections, 3);
}
