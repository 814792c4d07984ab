/*
 * Lets a player go away and come back in various ways and counts how often the page is told to ask
 * anew. An absence may be a pause of the app, a server out of reach, a long time without a tap, or
 * another item over the page. Time passes only through steps of the frame loop, so tests call Pass
 * after an event to let its effect arrive.
 */
#include "ui/screens/PlayerReturns.h"

#include "core/AppActivityController.h"
#include "platform/Layout.h"
#include "platform/Preferences.h"
#include "server/IServerWatch.h"
#include "tests/platform/Tap.h"
#include "tests/support/FakeServer.h"

#include <gtest/gtest.h>

namespace Code {

namespace {

struct DistantServer : IServerWatch
{
    bool IsServerAway() const override { return isAway; }
    bool isAway = false;
};

// A page, and another one that can cover it.
struct PlayerReturnsTest : testing::Test
{
    PlayerReturnsTest()
    {
        window.resize(200, 100);
        for (auto* group : {&page, &cover}) {
            group->setSize({200, 100});
            group->setProperty("covers", true);
        }
        cover.SetShown(false);
        activity.Construct(life, preferences);
        activity.Initialize();
        life.PauseChanged(false); // the system's call at the start
        returns.Construct(&activity, &server, &account);
        // This comes after the first PauseChanged, so that the call at the start is already over
        // when returns begins its work.
        returns.Initialize();
        asking = returns.WhenSeenAgain(page, [this] { ++asked; });
    }
    void Pass(Seconds time)
    {
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end;)
            loop.Step(0.1s);
    }
    void LeaveFor(Seconds time)
    {
        life.PauseChanged(true);
        Pass(time);
        life.PauseChanged(false);
    }

    FrameLoop loop;
    QQuickWindow window;
    CanvasGroup page{window.contentItem()}, cover{window.contentItem()};
    AppLife life;
    Preferences preferences{""};
    AppActivityController activity;
    DistantServer server;
    FakeAccount account;
    PlayerReturns returns;
    int asked = 0;
    // Declared last and so destroyed first: the subscription ends before returns and the counter
    // that its handler uses.
    Subscription asking;
};

} // namespace

TEST_F(PlayerReturnsTest, APageAsksAnewOnceForEachReturn)
{
    // The cases share one fixture and run in this order. "The first tap after that" is a return
    // only because two minutes without a tap came before it, and "the second" is none because of
    // the first.
    const struct
    {
        const char* what;
        std::function<void()> happens;
        int asks;
    } cases[] = {
        {"the player reads", [this] { Pass(10s), Tap(window, {50, 50}); }, 0},
        {"the game was in the background", [this] { LeaveFor(3s); }, 1},
        {"for long", [this] { LeaveFor(1h), Tap(window, {50, 50}); }, 1},
        {"an answer was lost", [this] { server.isAway = true, Pass(3s), server.isAway = false; }, 0},
        {"there was no network", [this] { server.isAway = true, Pass(20s), server.isAway = false; }, 1},
        {"nobody was there", [this] { Pass(2min); }, 0},
        {"the first tap after that", [this] { Tap(window, {50, 50}); }, 1},
        {"the second", [this] { Tap(window, {50, 50}); }, 0},
    };
    for (const auto& [what, happens, asks] : cases) {
        SCOPED_TRACE(what);
        // Both counters start anew for each case, so asks is the number for that case alone.
        asked = account.Updates = 0;
        happens();
        Pass(1s);
        EXPECT_EQ(asked, asks);
        EXPECT_EQ(account.Updates, asks);
    }
}

// Whatever it asks might lock what is being tapped.
TEST_F(PlayerReturnsTest, TheFirstTapIsOverBeforeThePageAsks)
{
    Pass(2min);
    // The press alone must not trigger the question, even if it is held for 3 seconds. Only the
    // release lets it come.
    SendMouse(window, QEvent::MouseButtonPress, {50, 50});
    Pass(3s);
    EXPECT_EQ(asked, 0);
    SendMouse(window, QEvent::MouseButtonRelease, {50, 50});
    Pass(1s);
    EXPECT_EQ(asked, 1);
}

TEST_F(PlayerReturnsTest, APageMayLeaveItsMiddleToWhatLiesBelow)
{
    // This item has no "covers" property, unlike the groups of the fixture. As the youngest
    // sibling it lies over page.
    QQuickItem above(window.contentItem());
    above.setSize({200, 100});
    int askedAbove = 0;
    const auto asking = returns.WhenSeenAgain(above, [&] { ++askedAbove; });
    LeaveFor(3s), Pass(1s);
    EXPECT_EQ(askedAbove, 1);
    // The cover was created before the item above, so it has to be raised to lie over it.
    PutOnTop(cover);
    cover.SetShown(true);
    LeaveFor(3s), Pass(1s);
    EXPECT_EQ(askedAbove, 1);
}

TEST_F(PlayerReturnsTest, WhatIsCoveredAsksOnlyWhenItIsSeenAgain)
{
    cover.SetShown(true);
    // Two absences under the cover add up to a single question once the page is seen.
    LeaveFor(3s), LeaveFor(3s);
    Pass(10s);
    EXPECT_EQ(asked, 0);
    cover.SetShown(false);
    Pass(1s);
    EXPECT_EQ(asked, 1);

    // Ten seconds under the cover leave the count at 1, while two minutes raise it to 2.
    cover.SetShown(true), Pass(10s), cover.SetShown(false), Pass(1s);
    EXPECT_EQ(asked, 1) << "that was no absence";
    cover.SetShown(true), Pass(2min), cover.SetShown(false), Pass(1s);
    EXPECT_EQ(asked, 2);
}

} // namespace Code
