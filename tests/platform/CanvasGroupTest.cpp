/*
 * Checks which item gets a tap when a screen made of a CanvasGroup lies over a tappable story.
 * Taps go through the window, and two counters show whether the button on the screen, the story
 * below or neither was reached. The tests change the group's alpha, its two switches, its cover
 * and its place among the items, also in the middle of a press. The last one lets a screen destroy
 * itself from within its own tap.
 */
#include "platform/CanvasGroup.h"
#include "platform/Behaviour.h"
#include "platform/Button.h"
#include "platform/FrameLoop.h"
#include "platform/Layout.h"
#include "tests/platform/Tap.h"

#include <QQmlComponent>
#include <QQmlEngine>
#include <QTest>

#include <gtest/gtest.h>

namespace Code {

// A story that goes on when it is tapped, and a screen over it with one button on its left half.
struct CanvasGroupTest : testing::Test
{
    CanvasGroupTest()
    {
        window.resize(200, 100);
        story.setSize({200, 100});
        group.setSize({200, 100});
        button.setSize({100, 100});
    }

    QQuickWindow window;
    Button story{window.contentItem()};
    CanvasGroup group{window.contentItem()};
    // The button's parent is what Inside returns, not the group itself, so the group's settings
    // apply to it.
    Button button{&group.Inside()};
    int storyTaps = 0;
    int buttonTaps = 0;
    // The subscriptions come after the buttons they listen to and the counters they change, and so
    // end before them.
    Subscription onStory = story.Clicked.Subscribe([this] { ++storyTaps; });
    Subscription onButton = button.Clicked.Subscribe([this] { ++buttonTaps; });
};

TEST_F(CanvasGroupTest, TapsReachTheButtonAndNeverWhatLiesBelowIt)
{
    struct
    {
        const char* what;
        double alpha;
        bool interactable, blocksTaps, buttonOpen, buttonVisible;
        int onButton, onStory;
    } const cases[] = {
        {"an open button", 1, true, true, true, true, 1, 0},
        {"a closed button", 1, true, true, false, true, 0, 0},
        {"a hidden button", 1, true, true, true, false, 0, 1},
        {"a screen that can't be seen", 0, true, true, true, true, 0, 0},
        {"a screen that doesn't react", 1, false, true, true, true, 0, 0},
        {"a screen that lets taps through", 1, true, false, true, true, 0, 1},
        {"neither", 1, false, false, true, true, 0, 1},
    };
    for (const auto& [what, alpha, interactable, blocksTaps, buttonOpen, buttonVisible, wantedOnButton, wantedOnStory] :
        cases)
    {
        SCOPED_TRACE(what);
        storyTaps = buttonTaps = 0;
        // Each case sets all five values, so nothing is left over from the one before.
        group.SetAlpha(alpha);
        button.setVisible(buttonVisible);
        group.SetInteractable(interactable);
        group.SetBlocksTaps(blocksTaps);
        button.SetInteractable(buttonOpen);
        Tap(window, {50, 50});
        EXPECT_EQ(buttonTaps, wantedOnButton);
        EXPECT_EQ(storyTaps, wantedOnStory);
        Tap(window, {150, 50}); // where the screen is empty
        // One more than before in all cases: the half without a button never holds a tap back, as
        // long as the screen doesn't cover the page.
        EXPECT_EQ(storyTaps, wantedOnStory + 1);
    }
}

TEST_F(CanvasGroupTest, WhatCoversAPageTakesAllTapsUnlessItLetsThemThrough)
{
    group.setProperty("covers", true);
    group.setSize({200, 50}); // what the device leaves free is smaller than the window
    // On the button, beside it, and below the group's own 50 pixels. Only the first is answered;
    // the other two are swallowed, the last although it lies outside the group.
    for (const QPointF at : {QPointF(50, 25), QPointF(150, 25), QPointF(150, 75)})
        Tap(window, at);
    EXPECT_EQ(buttonTaps, 1);
    EXPECT_EQ(storyTaps, 0);
    EXPECT_TRUE(IsCovered(story));
    group.SetBlocksTaps(false);
    Tap(window, {150, 25});
    EXPECT_EQ(storyTaps, 1);
    EXPECT_FALSE(IsCovered(story));
}

TEST_F(CanvasGroupTest, TheWheelTurnsThePageAroundItAndNeverWhatLiesBelow)
{
    QQmlEngine engine;
    QQmlComponent component(&engine);
    // The content is 300 high in a frame of 100, so there is something for the wheel to turn.
    component.setData("import QtQuick; Flickable { width: 200; height: 100; contentHeight: 300 }", QUrl());
    const std::unique_ptr<QObject> page(component.create());
    auto& list = *qobject_cast<QQuickItem*>(page.get());
    const auto turns = [&] { return IsTurnedByWheel(window, {50, 50}, list); };
    // As the newest child it lies above the group, and the wheel meets it first. Placed before the
    // group it lies below and must not turn. With the group inside its content, the wheel over the
    // group turns it again.
    list.setParentItem(window.contentItem());
    EXPECT_TRUE(turns());
    list.stackBefore(&group);
    EXPECT_FALSE(turns());
    group.setParentItem(list.property("contentItem").value<QQuickItem*>());
    EXPECT_TRUE(turns());
    // The group leaves the page before the page is deleted at the end of the test.
    group.setParentItem(window.contentItem());
}

TEST_F(CanvasGroupTest, AFingerCountsAsTheMouse)
{
    const std::unique_ptr<QPointingDevice> screen(QTest::createTouchDevice());
    QTest::touchEvent(&window, screen.get()).press(0, {50, 50});
    QTest::touchEvent(&window, screen.get()).release(0, {50, 50});
    EXPECT_EQ(buttonTaps, 1);
}

TEST_F(CanvasGroupTest, ClosingTheScreenOrTheButtonDuringAPressCancelsIt)
{
    const auto pressWhile = [this](auto& closing) {
        SendMouse(window, QEvent::MouseButtonPress, {50, 50});
        EXPECT_TRUE(button.IsPressed());
        closing.SetInteractable(false);
        EXPECT_FALSE(button.IsPressed());
        // Open again before the finger is lifted: the press has to stay cancelled and not merely
        // be paused, or the release would tap.
        closing.SetInteractable(true);
        SendMouse(window, QEvent::MouseButtonRelease, {50, 50});
        EXPECT_EQ(buttonTaps, 0);
    };
    pressWhile(group);
    pressWhile(button);
}

TEST_F(CanvasGroupTest, APressThatLeavesTheButtonIsNoTap)
{
    SendMouse(window, QEvent::MouseButtonPress, {50, 50});
    SendMouse(window, QEvent::MouseMove, {150, 50});
    SendMouse(window, QEvent::MouseButtonRelease, {150, 50});
    // The finger ends over the story, which hadn't been pressed, so it gets no tap either.
    EXPECT_EQ(buttonTaps + storyTaps, 0);
}

TEST_F(CanvasGroupTest, AScreenMayCloseInItsOwnTap)
{
    FrameLoop loop;
    auto* screen = new Behaviour(window.contentItem());
    auto* close = new Button(screen);
    close->setSize({100, 100});
    // Destroy is called while the button is still telling of its click. The screen goes with the
    // next step of the loop, and only then does a tap at the same place reach the button below.
    const auto subscription = close->Clicked.Subscribe([&] { screen->Destroy(); });
    Tap(window, {50, 50});
    EXPECT_EQ(buttonTaps + storyTaps, 0);
    loop.Step();
    Tap(window, {50, 50});
    EXPECT_EQ(buttonTaps, 1);
}

} // namespace Code
