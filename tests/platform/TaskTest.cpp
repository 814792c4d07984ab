/*
 * Pins down how coroutine tasks start, wait, fail and are cancelled on a FrameLoop. The tests move
 * time by hand with Steps or loop.Step, and the coroutines write into the shared list told, whose
 * order shows who went on or let go first. Result gives a finished task's value or throws its
 * error.
 */
#include "platform/FrameLoop.h"
#include "platform/Log.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

struct TaskTest : Test
{
    FrameLoop loop;
    std::vector<std::string> told;
    // A step without a time lasts a sixtieth of a second: below, a delay of one second is over
    // after 60 steps, not after 59.
    void Steps(int count)
    {
        while (count-- > 0)
            loop.Step();
    }
};

// Records the moment at which a coroutine's locals or parameters are destroyed.
struct Guard
{
    std::vector<std::string>& told;
    ~Guard() { told.push_back("let go"); }
};

TEST_F(TaskTest, StartsAtOnceAndAwaitingTheFinishedDoesNotWaitATurn)
{
    auto work = [&]() -> Task<int> {
        co_await Finished();
        told.push_back("ran");
        co_return 5;
    }();
    EXPECT_EQ(work.Result(), 5);
    EXPECT_TRUE(WaitUntil([] { return true; }, {}).IsDone());
    EXPECT_THAT(told, ElementsAre("ran"));
}

TEST_F(TaskTest, GuardsLetGoBeforeTheWaiterGoesOn)
{
    // Also those that were handed over.
    auto inner = [](std::unique_ptr<Guard>) -> Task<> { co_await NextFrame(); };
    auto outer = [&]() -> Task<> {
        co_await inner(std::unique_ptr<Guard>(new Guard{told}));
        told.push_back("went on");
    }();
    EXPECT_FALSE(outer.IsDone());
    Steps(1);
    // The guard is a parameter of inner and goes with inner's frame, so this order means that the
    // frame is gone before outer goes on.
    EXPECT_THAT(told, ElementsAre("let go", "went on"));
}

TEST_F(TaskTest, CancellingResumesTheWaiterBeforeRequestStopReturns)
{
    std::stop_source stop;
    // Both are passed as parameters, because those are kept in the coroutine's frame, while
    // captures would go with the lambda at the end of this statement.
    auto flow = [](std::vector<std::string>& told, std::stop_token stop) -> Task<> {
        Guard guard{told};
        // IsCancelled turns the cancellation into a bool, so the flow goes on; the next Delay gets
        // a token already stopped and ends it at once.
        if (co_await IsCancelled(Delay(3s, stop)))
            told.push_back("goes on");
        co_await Delay(3s, stop);
        told.push_back("never");
    }(told, stop.get_token());
    stop.request_stop();
    EXPECT_THAT(told, ElementsAre("goes on", "let go"));
    EXPECT_THROW(flow.Result(), Cancelled);
}

TEST_F(TaskTest, AGroupFailsWithTheFirstErrorWhileTheOthersRunOn)
{
    auto work = [&](int frames, bool fails) -> Task<int> {
        for (int i = 0; i < frames; ++i)
            co_await NextFrame();
        told.push_back(std::to_string(frames));
        if (fails)
            throw std::runtime_error("frame " + std::to_string(frames));
        co_return frames;
    };
    auto good = WhenAll(std::vector{work(2, false), work(1, false)});
    auto bad = WhenAll(work(3, false), work(2, true), work(1, true));
    Steps(1);
    EXPECT_THAT([&] { bad.Result(); }, ThrowsMessage<std::runtime_error>("frame 1"));
    Steps(2);
    // Results stand in the order in which the tasks were given, not in which they finished.
    EXPECT_THAT(good.Result(), ElementsAre(2, 1));
    // The first step ends both tasks of one frame; those of two and three frames still finish,
    // though their group has failed by then.
    EXPECT_THAT(told, ElementsAre("1", "1", "2", "2", "3"));
}

TEST_F(TaskTest, ErrorsWaitForWhoeverAsksLaterAndOnlyTheyAreLogged)
{
    QStringList logged;
    const auto listening = Log::Listen([&](const Log::Line& line) { logged << line.text; });
    const auto fail = [](auto error) -> Task<> {
        co_await NextFrame();
        throw error;
    };
    const auto broken = fail(std::runtime_error("broken"));
    Forget(broken);
    Forget(fail(Cancelled()));
    Steps(5);
    EXPECT_EQ(logged, QStringList("[TaskTest] broken"));
    // The error was logged before, yet whoever awaits the task later still gets it.
    const auto late = [](Task<> task) -> Task<> { co_await task; }(broken);
    EXPECT_THROW(late.Result(), std::runtime_error);
}

TEST_F(TaskTest, ACountdownCountsItsSteps)
{
    int left = 20;
    std::stop_source stop;
    Forget([](int& left, std::stop_token stop) -> Task<> {
        for (; left > 0; --left)
            co_await Delay(50ms, stop);
    }(left, stop.get_token()));
    Steps(30);
    // 30 steps are half a second, which holds ten delays of 50 ms, each three steps long.
    EXPECT_EQ(left, 10);
    loop.Step(10s);
    EXPECT_EQ(left, 9) << "a long frame is one step";
    // The coroutine refers to the local variable left, so it has to end before the test does.
    stop.request_stop();
}

TEST_F(TaskTest, GameTimeCanStandStillRealTimeCannot)
{
    loop.SetTimeScale(0);
    auto game = Delay(1s), real = DelayRealtime(1s);
    Steps(59);
    EXPECT_FALSE(real.IsDone());
    Steps(1);
    EXPECT_TRUE(real.IsDone());
    EXPECT_FALSE(game.IsDone());
    loop.SetTimeScale(2);
    // At double speed 30 steps make the whole second, since none of it passed while time stood
    // still.
    Steps(30);
    EXPECT_TRUE(game.IsDone());
}

TEST_F(TaskTest, WorkersHandBackResultsAndErrorsOnTheLoop)
{
    const auto here = std::this_thread::get_id();
    std::thread::id there;
    auto good = OnWorker([&] { return there = std::this_thread::get_id(), 7; });
    auto bad = OnWorker([] { throw std::runtime_error("broken"); });
    QThreadPool::globalInstance()->waitForDone();
    // The workers are done, but their results only arrive with the loop's next step.
    EXPECT_FALSE(good.IsDone());
    Steps(1);
    EXPECT_EQ(good.Result(), 7);
    EXPECT_NE(there, here);
    EXPECT_THROW(bad.Result(), std::runtime_error);
}

TEST_F(TaskTest, WaitersGoOnInTheOrderInWhichTheyCame)
{
    const TaskSource<> source;
    for (const auto* who : {"first", "second", "third"})
        source.GetTask().WhenDone([this, who] { told.push_back(who); });
    source.Finish();
    EXPECT_THAT(told, ElementsAre("first", "second", "third"));
}

TEST_F(TaskTest, ASourceThatGoesCancelsItsTask)
{
    auto task = TaskSource<int>().GetTask();
    EXPECT_THROW(task.Result(), Cancelled);
}

// Has a life, as everything on the screen.
struct Screen
{
    std::vector<std::string>& told;
    std::stop_source end{};

    // No coroutine here hands this token on, yet the tests count on a stop of it ending their
    // waits.
    std::stop_token Life() const { return end.get_token(); }
    Task<> Outer(Task<> (Screen::*inner)(std::string&))
    {
        std::string local = "the caller's local";
        // Inner uses this local of Outer's frame while it is being left, so Inner must be taken
        // down first.
        co_await OrLogged((this->*inner)(local));
        told.push_back("never");
    }
    Task<> Inner(std::string& callersLocal)
    {
        const auto leave = qScopeGuard([&] { told.push_back("left, knowing " + callersLocal); });
        co_await Delay(1s);
        told.push_back("never");
    }
    Task<> Forgiving(std::string& callersLocal)
    {
        // Unlike a stopped Delay in a free coroutine, the end of the object's life doesn't let
        // this one go on.
        if (co_await IsCancelled(Inner(callersLocal)))
            told.push_back("never");
    }
    Task<> AskAService(Task<> work) { co_await work; }
    Task<int> TakeWhatIsThere() { co_return co_await Finished(5); }
};

TEST_F(TaskTest, AMembersWaitsEndWithItsObjectInnermostFirst)
{
    for (const auto inner : {&Screen::Inner, &Screen::Forgiving}) {
        Screen screen{told};
        const auto work = screen.Outer(inner);
        screen.end.request_stop();
        EXPECT_TRUE(work.IsDone());
        EXPECT_THROW(work.Result(), Cancelled);
        // 70 steps are more than the delay of one second, so a wait left behind would show itself.
        Steps(70);
        EXPECT_THAT(std::exchange(told, {}), ElementsAre("left, knowing the caller's local"));
    }
}

TEST_F(TaskTest, OnlyTheWaitEndsNotTheServicesWork)
{
    Screen screen{told};
    // This coroutine belongs to no Screen, so the end of the screen's life leaves its delay
    // running.
    const auto work = [](std::vector<std::string>& told) -> Task<> {
        co_await Delay(1s);
        told.push_back("served");
    }(told);
    const auto waits = screen.AskAService(work);
    screen.end.request_stop();
    EXPECT_THROW(waits.Result(), Cancelled);
    EXPECT_THROW(screen.AskAService(work).Result(), Cancelled) << "nor does a later wait begin";
    EXPECT_EQ(screen.TakeWhatIsThere().Result(), 5) << "what is there needs no wait";
    loop.Step(1s);
    EXPECT_TRUE(work.IsDone());
    EXPECT_THAT(told, ElementsAre("served"));
}

} // namespace
