#include "tests/support/GameTest.h"
#include "tests/support/Setting.h"

#include <random>
#include <sstream>

using namespace Code;

namespace {

// Pictures, sounds, animations, films and answers come late, and nobody waits for them.
struct LeavingTest : GameTest
{
    std::mt19937 chance;
    const QStringList wishes = {"enter", "tap Все истории", "tap Фонарщица", "tap play", "tap beginChapter",
        "tap phrase", "slide 101059", "slide 101061", "slide 101087", "tap topPanel\ntap exit",
        "tap topPanel\ntap menu\ntap Гардероб", "tap nextItem", "tap wear", "tap leaveWardrobe", "tap wardrobe",
        "tap head1", "tap tileOutfits", "tap outfit0_0", "tap close", "tap settings", "tap logOut", "tap guest",
        "language en", "language ru", "restart", "kill"};

    double UpTo(double most) { return std::uniform_real_distribution(0., most)(chance); }

    void Walk(unsigned seed)
    {
        SCOPED_TRACE(seed);
        chance.seed(seed);
        std::ostringstream diary;

        BeginAnew();
        const auto slowest = UpTo(2);
        loop.WorkersTake = [this, slowest] { return Seconds(UpTo(slowest)); };
        game->Server().Fail({.kind = "late", .times = 0, .every = 1 + int(UpTo(3)), .lasts = Seconds(UpTo(1))});
        ASSERT_TRUE(Play("enter\ntap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase"));
        for (int i = 0; i < 20; ++i) {
            const auto& wish = wishes[int(UpTo(double(wishes.size())))];
            game->Journey().SetPatience(Seconds(UpTo(4)));
            const auto done = game->Journey().Play(wish + QString("\nwait %1").arg(UpTo(1)));
            while (!done.IsDone()) {
                Settle(game->Server());
                loop.Step(50ms);
            }
            diary << '\n' << wish.toStdString() << (done.IsFailed() ? " (in vain)" : "");
        }
        loop.WorkersTake = nullptr;
        game->Server().EndFaults();
        game->Journey().SetPatience(3min);
        EXPECT_TRUE(Play("restart\nenter")) << diary.str();
    }
};

} // namespace

// LEAVINGS=200 for many more, LEAVING=17 LEAVINGS=1 for one again.
TEST_F(LeavingTest, WhatStillComesFindsNobody)
{
    const int first = Setting("LEAVING", 1);
    for (int seed = first; seed < first + Setting("LEAVINGS", 2) && !HasFailure(); ++seed)
        Walk(seed);
}
