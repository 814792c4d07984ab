#include "platform/Fingers.h"

#include "platform/Button.h"
#include "platform/DragArea.h"
#include "tests/platform/Tap.h"

#include <QQmlComponent>
#include <QQmlEngine>

#include <gtest/gtest.h>

namespace Code {

// A picture that is tapped; over its lower half a list of high rows that are buttons, with a strip for dragging on top.
struct FingersTest : testing::Test
{
    FingersTest()
    {
        window.resize(400, 800);
        QQmlComponent component(&engine);
        component.setData(R"(
            import QtQuick
            import Platform
            Item {
                property int taps: 0
                width: 400; height: 800
                MouseArea { objectName: "picture"; anchors.fill: parent; onClicked: ++parent.taps }
                Flickable {
                    objectName: "list"
                    y: 400; width: 400; height: 400; contentHeight: 2000
                    boundsBehavior: Flickable.StopAtBounds
                    DragArea { objectName: "strip"; width: 400; height: 100 }
                    TextInput { objectName: "name"; x: 300; width: 100; height: 40; text: "Vera" }
                    Button { objectName: "left"; y: 100; width: 200; height: 300 }
                    Button { objectName: "right"; x: 200; y: 100; width: 200; height: 300 }
                }
            })",
            QUrl());
        page.reset(qobject_cast<QQuickItem*>(component.create()));
        EXPECT_TRUE(page) << component.errorString().toStdString();
        page->setParentItem(window.contentItem());
        clicks += Part<Button>("left").Clicked.Subscribe([this] { told += "left "; });
        clicks += Part<Button>("right").Clicked.Subscribe([this] { told += "right "; });
        clicks += Part<DragArea>("strip").Moved.Subscribe([this](const Drag& drag) { drawn += drag.by.x(); });
    }
    template <class T = QQuickItem>
    T& Part(const char* name)
    {
        return *page->findChild<T*>(name);
    }
    int PictureTaps() const { return page->property("taps").toInt(); }
    double Scrolled() { return Part("list").property("contentY").toDouble(); }

    // The others rest meanwhile. The fingers of one gesture land less than 100 ms apart.
    void Down(int id, QPointF at, int pause = 150)
    {
        now += pause;
        Tell(id, at, QEventPoint::Pressed);
    }
    void Move(int id, QPointF to)
    {
        for (const auto from = fingers[id]; QLineF(fingers[id], to).length() > 1;)
            Tell(id, fingers[id] + (to - from) / 10, QEventPoint::Updated);
    }
    void Up(int id) { Tell(id, fingers[id], QEventPoint::Released); }
    void Tell(int id, QPointF at, QEventPoint::State state)
    {
        Touch(window, fingers, {id, state, at}, now += 16);
        loop.Step(16ms);
    }

    FrameLoop loop;
    QQuickWindow window;
    QQmlEngine engine;
    std::unique_ptr<QQuickItem> page;
    std::map<int, QPointF> fingers;
    static inline quint64 now = 100'000; // goes on from test to test
    QString told;
    double drawn = 0;
    Subscriptions clicks;
};

TEST_F(FingersTest, NoFingerKeepsAnotherFromATap)
{
    for (const QPointF resting : {QPointF(5, 200), QPointF(100, 600), QPointF(300, 600), QPointF(200, 450)}) {
        told.clear();
        const int before = PictureTaps();
        Down(1, resting);
        now += 1000;
        Down(2, {300, 600});
        Up(2);
        now += 1000;
        Down(2, {100, 600});
        Up(2);
        EXPECT_EQ(told, "right left ");
        now += 1000;
        Down(2, {200, 100});
        Up(2);
        EXPECT_EQ(PictureTaps(), before + 1);
        Move(1, resting + QPointF(1, 1));
        Up(1);
        now += 1000;
    }
}

TEST_F(FingersTest, TapsThatOverlapAllCount)
{
    Down(1, {100, 600});
    Down(2, {300, 600});
    Up(1);
    Up(2);
    EXPECT_EQ(told, "left right ");
    for (const auto& [first, last] : {std::pair(1, 2), std::pair(2, 1)}) {
        const int before = PictureTaps();
        Down(1, {100, 100});
        Down(2, {300, 200});
        EXPECT_EQ(PictureTaps(), before) << "a finger taps when it is lifted";
        Up(first);
        Up(last);
        EXPECT_EQ(PictureTaps(), before + 2);
    }
}

TEST_F(FingersTest, AGestureOfSeveralFingersTapsNothing)
{
    const struct
    {
        const char* what;
        std::vector<QPointF> fingers;
        int pause; // between their landings
        double spread;
        bool isCalledOff;
    } cases[] = {
        {"a palm on the picture", {{100, 100}, {300, 100}, {200, 200}}, 60, 0, false},
        {"a palm on one button", {{100, 600}, {150, 650}}, 60, 0, false},
        {"a palm on two buttons", {{100, 600}, {300, 600}}, 60, 0, false},
        {"a screenshot", {{100, 100}, {200, 110}, {300, 100}}, 30, 60, true},
        {"a slow spreading", {{150, 200}, {250, 250}}, 150, 80, false},
        {"a slow spreading over buttons", {{150, 600}, {250, 650}}, 150, 80, false},
    };
    for (const auto& [what, places, pause, spread, isCalledOff] : cases) {
        SCOPED_TRACE(what);
        now += 5000;
        for (size_t i = 0; i < places.size(); ++i)
            Down(int(i), places[i], pause);
        for (size_t i = 0; spread > 0 && i < places.size(); ++i)
            Move(int(i), places[i] + QPointF(i % 2 ? spread : -spread, 0));
        if (isCalledOff)
            CallOff(window, fingers);
        while (!fingers.empty())
            Up(fingers.begin()->first);
        EXPECT_EQ(told, "");
        EXPECT_EQ(PictureTaps(), 0);
    }
    Down(1, {100, 100});
    Move(1, {300, 100}); // one finger that swipes still turns the page
    Up(1);
    EXPECT_EQ(PictureTaps(), 1);
}

TEST_F(FingersTest, FingersThatLandTogetherTapNothingThoughOneLeavesAsTheOtherComes)
{
    now += 5000;
    Touch(window, {{1, QEventPoint::Pressed, {100, 600}}}, now);
    Touch(window, {{1, QEventPoint::Released, {100, 600}}, {2, QEventPoint::Pressed, {300, 600}}}, now += 60);
    Touch(window, {{2, QEventPoint::Released, {300, 600}}}, now += 60);
    EXPECT_EQ(told, "");
}

TEST_F(FingersTest, WhoSpreadsTwoFingersTapsWithNeitherThoughOneHoldsStill)
{
    Down(1, {100, 600});
    Down(2, {300, 300});
    Move(2, {300, 60});
    Up(2);
    Up(1);
    EXPECT_EQ(told, "");
}

TEST_F(FingersTest, AListFollowsTheFingerThatMoves)
{
    for (const QPointF resting : {QPointF(5, 200), QPointF(100, 600), QPointF(300, 600), QPointF(200, 450)}) {
        Part("list").setProperty("contentY", 0);
        told.clear();
        Down(1, resting);
        now += 1000;
        Down(2, {300, 700});
        Move(2, {300, 500});
        EXPECT_NEAR(Scrolled(), 160, 20);
        now += 1000;
        Down(3, {310, 700}); // the second one rests by now
        Move(3, {310, 600});
        EXPECT_NEAR(Scrolled(), 230, 20);
        Move(1, resting + QPointF(1, 1));
        EXPECT_NEAR(Scrolled(), 230, 20);
        now += 1000;
        Move(2, {300, 600}); // and goes on
        EXPECT_NEAR(Scrolled(), 150, 20);
        Up(3);
        Up(2);
        QMetaObject::invokeMethod(&Part("list"), "cancelFlick");
        Up(1);
        now += 1000;
    }
}

TEST_F(FingersTest, AFingerThatStopsARunningListTapsNothing)
{
    const auto runs = [this] { return Part("list").property("flicking").toBool(); };
    const auto stop = [&](const std::function<void()>& tap) {
        Part("list").setProperty("contentY", 0);
        QMetaObject::invokeMethod(&Part("list"), "flick", Q_ARG(qreal, 0), Q_ARG(qreal, -300));
        ASSERT_TRUE(runs());
        now += 1000;
        tap();
        EXPECT_FALSE(runs());
        EXPECT_EQ(told, "");
        EXPECT_FALSE(Part("name").hasActiveFocus());
    };
    const QPointF onButton(100, 600), onField(350, 420);
    const std::pair<const char*, std::function<void(QPointF)>> hands[] = {
        {"finger", [this](QPointF at) { Down(1, at), Up(1); }},
        {"mouse", [this](QPointF at) { Tap(window, at, now += 150); }},
    };
    for (const auto& [what, tap] : hands) {
        SCOPED_TRACE(what);
        told.clear();
        stop([&] { tap(onField); });
        stop([&] { tap(onButton); });
        tap(onButton);
        EXPECT_EQ(told, "left ") << "the list stands by now";
    }
    told.clear();
    stop([&] { Down(1, onButton), Move(1, onButton - QPointF(0, 100)); });
    EXPECT_NEAR(Scrolled(), 80, 20) << "it can be drawn on";
}

TEST_F(FingersTest, AStripFollowsBesideARestingFinger)
{
    Down(1, {100, 600});
    now += 1000;
    Down(2, {300, 450});
    Move(2, {200, 450});
    EXPECT_NEAR(drawn, -90, 15);
    Up(2);
    Up(1);
    EXPECT_EQ(Scrolled(), 0);
}

TEST_F(FingersTest, AStripFollowsWhileAnotherFingerScrolls)
{
    Down(1, {100, 700});
    Move(1, {100, 660});
    Down(2, {250, 420});
    for (int steps = 1; steps <= 5; ++steps) {
        Move(2, {250 - steps * 20., 420});
        Move(1, {100, 660 - steps * 10.});
    }
    EXPECT_NEAR(drawn, -90, 15);
    EXPECT_NEAR(Scrolled(), 80, 15);
    Up(1);
    Move(2, {250, 420});
    EXPECT_NEAR(drawn, 0, 30);
    Up(2);
    EXPECT_EQ(told, "");
}

TEST_F(FingersTest, TwoTapsSelectAWord)
{
    for (int taps = 0; taps < 2; ++taps) {
        Down(1, {305, 410});
        Up(1);
    }
    EXPECT_EQ(Part("name").property("selectedText"), "Vera");
}

TEST_F(FingersTest, WhatAnotherFingerHasClosedIsNotTapped)
{
    clicks += Part<Button>("right").Clicked.Subscribe([this] { Part("left").setVisible(false); });
    Down(1, {100, 600});
    Down(2, {300, 600});
    Up(2);
    Up(1);
    EXPECT_EQ(told, "right ");
}

} // namespace Code
