/*
 * Checks how the start, hiding, sleep and end of the program turn into pauses, and what is built
 * on them. The first tests drive AppLife with a real window; the later ones raise its signals by
 * hand and watch the session count, the crash check and the SignalBus. Runs that follow each other
 * share one Preferences object, which is how a new run learns of the one before. The last test
 * gathers logged errors into a report on the clipboard.
 */
#include "core/AppActivityController.h"
#include "core/AppSignals.h"
#include "core/ApplicationPauseRule.h"
#include "core/LogCollector.h"
#include "platform/MachineSleep.h"
#include "platform/Preferences.h"
#include "platform/SignalBus.h"
#include "server/CrashService.h"

#include <gmock/gmock.h>

#include <QClipboard>
#include <QGuiApplication>

using namespace Code;
using namespace testing;

TEST(AppLifeTest, AHiddenWindowPausesTheGame)
{
    FrameLoop loop;
    AppLife life;
    std::vector<bool> pauses;
    Seconds toldAt{};
    const auto subscription = life.PauseChanged.Subscribe([&](bool isPaused) {
        pauses.push_back(isPaused);
        toldAt = loop.RealTime();
    });
    QWindow window;
    window.show();
    life.Follow(window);
    EXPECT_THAT(pauses, ElementsAre(false)); // the call at the start
    window.showMinimized();
    EXPECT_THAT(pauses, ElementsAre(false, true));
    window.showNormal();
    // The return has to be told from within this step and not from showNormal() itself: told
    // earlier, toldAt would hold the time before the hour had passed.
    loop.Step(1h); // the system has stopped the program meanwhile
    EXPECT_EQ(toldAt, 1h) << "whoever hears of the return goes by the time";
    // Hiding counts as a pause just as minimizing does.
    window.hide();
    EXPECT_THAT(pauses, ElementsAre(false, true, false, true));
}

TEST(AppLifeTest, AMachineThatHasSleptBringsTheGameBackFromTheBackground)
{
    FrameLoop loop;
    AppLife life;
    std::string told;
    const auto subscription =
        life.PauseChanged.Subscribe([&](bool isPaused) { told += isPaused ? "paused " : "back "; });
    QWindow window;
    window.show();
    life.Follow(window);
    // Clears what was told before, so that each call returns the words of its own sleep and
    // nothing older.
    const auto sleep = [&] {
        told.clear();
        PretendSleep(5min);
        for (int i = 0; i < 3; ++i)
            loop.Step();
        return told;
    };
    EXPECT_EQ(sleep(), "paused back ");
    // Minimizing tells a pause of its own, but the next sleep() wipes it first. The empty text
    // therefore speaks of the sleep alone: no second pause, and no return while the window is
    // still away.
    window.showMinimized();
    EXPECT_EQ(sleep(), "") << "who is away stays away";
}

TEST(AppLifeTest, TheEndIsAPauseToo)
{
    FrameLoop loop;
    AppLife life;
    std::string told;
    const auto pauses = life.PauseChanged.Subscribe([&](bool isPaused) { told += isPaused ? "paused " : "back "; });
    const auto end = life.Quitting.Subscribe([&] { told += "end"; });
    QWindow window;
    window.show();
    life.Follow(window);
    // An exit() before exec() would have no effect, as no event loop is running yet. Queued, it is
    // carried out as soon as the loop starts.
    QMetaObject::invokeMethod(qApp, [] { QCoreApplication::exit(); }, Qt::QueuedConnection);
    QCoreApplication::exec();
    // The "back" comes from Follow() at the start. The pause has to come before the end, so that
    // whoever saves on a pause also does so when the program quits.
    EXPECT_EQ(told, "back paused end");
}

TEST(AppLifeTest, EachReturnFromTheBackgroundIsASession)
{
    Preferences preferences("");
    // Each call is one run of the program: new objects, but the same preferences, so the count
    // goes on from the run before.
    const auto run = [&](const std::vector<bool>& pauses) {
        AppLife life;
        AppActivityController activity;
        std::vector<bool> told;
        const auto subscription = activity.PauseEvent.Subscribe([&](bool isPaused) { told.push_back(isPaused); });
        activity.Construct(life, preferences);
        activity.Initialize();
        life.PauseChanged(false); // the system's call at the start
        for (const bool isPaused : pauses)
            life.PauseChanged(isPaused);
        // The call at the start counts as a session but isn't passed on through PauseEvent;
        // listeners hear just the changes after it.
        EXPECT_EQ(told, pauses);
        return preferences.GetString("AppSessionCount");
    };
    EXPECT_EQ(run({}), "1");
    // One session from the run before, one for this start and one for the return make 3.
    EXPECT_EQ(run({true, false}), "3");
    // The largest signed 64-bit number can't be raised by one, so the count begins again at 1.
    preferences.SetString("AppSessionCount", "9223372036854775807");
    EXPECT_EQ(run({}), "1");
    preferences.SetString("AppSessionCount", "many");
    // A count that is no number outlives a plain start. The return from the background in the next
    // run is what replaces it, with 1.
    EXPECT_EQ(run({}), "many");
    EXPECT_EQ(run({true, false}), "1");
}

TEST(AppLifeTest, ARunThatEndsInTheForegroundWasACrash)
{
    Preferences preferences("");
    const auto run = [&](const std::vector<bool>& pauses) {
        AppLife life;
        CrashService crash;
        crash.Construct(life, preferences);
        crash.Initialize();
        for (const bool isPaused : pauses)
            life.PauseChanged(isPaused);
        // The answer is about the run before and not about the pauses just played, so each
        // expectation below depends on how the previous call ended.
        return crash.IsApplicationCrash();
    };
    EXPECT_FALSE(run({false, true}));
    // The run before ended paused, so it was no crash. This one ends with false, in the
    // foreground, and that is what the next call reports.
    EXPECT_FALSE(run({false, true, false}));
    EXPECT_TRUE(run({}));
}

TEST(AppLifeTest, TheWholeGameHearsOfIt)
{
    SignalBus bus;
    AppLife life;
    ApplicationPauseRule rule;
    rule.Construct(bus, life);
    rule.Initialize();
    std::string told;
    Subscriptions subscriptions;
    subscriptions +=
        bus.Subscribe<PauseSignal>([&](const auto& signal) { told += signal.Pause ? "paused " : "back "; });
    subscriptions += bus.Subscribe<FocusSignal>([&](const auto& signal) { told += signal.Focus ? "here " : "away "; });
    subscriptions += bus.Subscribe<QuiteSignal>([&](const auto&) { told += "end"; });
    life.FocusChanged(false);
    life.PauseChanged(true);
    life.FocusChanged(true);
    life.PauseChanged(false);
    life.Quitting();
    // The second call must add nothing: the bus hears of the end once.
    life.Quitting();
    EXPECT_EQ(told, "away paused here back end");
}

TEST(AppLifeTest, AReportHoldsAllErrorsOfTheRun)
{
    FrameLoop loop;
    LogCollector collector;
    int added = 0;
    const auto subscription = collector.LogAddedEvent.Subscribe([&](const auto&) { ++added; });
    const auto report = [&] {
        loop.Step();
        collector.CopyLogsToClipboard("7f3a");
        return QGuiApplication::clipboard()->text();
    };
    Log::SetPrinting(false);
    Log::Warning("harmless");
    // The error comes from another thread. join() makes sure it has been logged before the report
    // is put together.
    std::jthread([] { Log::Error("first"); }).join();
    EXPECT_TRUE(report().startsWith("UID: 7f3a\nPlatform: "));
    Log::Error("second");
    Log::SetPrinting(true);
    const auto text = report();
    // The warning isn't counted, and both errors are, though printing was off when they were
    // logged.
    EXPECT_EQ(added, 2);
    EXPECT_FALSE(text.contains("harmless"));
    EXPECT_TRUE(text.contains("] first\n[") && text.endsWith("] second\n")) << text.toStdString();
    // Making a report doesn't empty the collector, so asking again gives the same text.
    EXPECT_EQ(report(), text);
    collector.Dispose();
}
