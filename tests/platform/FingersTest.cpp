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

    // The others rest meanwhile.
    void Down(int id, QPointF at) { Tell(id, at, QEventPoint::Pressed); }
    void Move(int id, QPointF to)
    {
        for (const auto from = fingers[id]; QLineF(fingers[id], to).length() > 1;)
            Tell(id, fingers[id] + (to - from) / 10, QEventPoint::Updated);
    }
    void Up(int id)
    {
        Tell(id, fingers[id], QEventPoint::Released);
        fingers.erase(id);
    }
    void Tell(int id, QPointF at, QEventPoint::State state)
    {
        fingers[id] = at;
        std::vector<Finger> all;
        for (const auto& [other, place] : fingers)
            all.push_back({other, other == id ? state : QEventPoint::Stationary, place});
        Touch(window, all, now += 16);
        loop.Step(16ms);
    }

    FrameLoop loop;
    QQuickWindow window;
    QQmlEngine engine;
    std::unique_ptr<QQuickItem> page;
    std::map<int, QPointF> fingers;
    quint64 now = 100'000;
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
    Down(1, {100, 100});
    Down(2, {300, 200});
    Up(1);
    Up(2);
    EXPECT_EQ(PictureTaps(), 2);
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
