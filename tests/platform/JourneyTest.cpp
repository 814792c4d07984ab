/*
 * Plays short scripts of taps, typing and drags against a small QML window, and checks that they
 * pass or name the step that fails. Input changes the state of the QML items, and the texts looked
 * for become visible only once that state is right. The scripts share one window, so the greeting
 * earned by the first is still there for the last.
 */
#include "platform/Journey.h"
#include "platform/FrameLoop.h"

#include <QQmlComponent>
#include <QQmlEngine>

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

TEST(JourneyTest, TapsTypesAndNamesTheStepThatFails)
{
    FrameLoop loop;
    QQmlEngine engine;
    QQmlComponent component(&engine);
    component.setData(R"(
        import QtQuick
        Window { visible: true; width: 400; height: 400
            Text { id: answer; visible: field.displayText == "Vera" && area.taps == 1; text: "Hello, <b>Vera</b>" }
            TextInput { id: field; objectName: "Name"; y: 100; width: 200; height: 50 }
            MouseArea { id: area; objectName: "Greet"; y: 200; width: 100; height: 50; property int taps: 0; onClicked: ++taps }
            MouseArea { id: moved; objectName: "Move me"; x: 300; y: 100; width: 50; height: 50
                drag { target: moved; smoothed: false } }
            Text { visible: moved.x == 200 && moved.y == 130; text: "Moved" }
            Text { text: "Menu"; x: 350; y: 350; z: 1 }
            MouseArea { x: 350; y: 350; width: 50; height: 50; z: 2; Text { text: "Tabs" } }
            MouseArea { y: 350; width: 50; height: 50; onClicked: opened.visible = true; Text { text: "Menu" } }
            Text { id: opened; visible: false; text: "Open" }
        })",
        {});
    std::unique_ptr<QQuickWindow> window(qobject_cast<QQuickWindow*>(component.create()));
    ASSERT_TRUE(window) << component.errorString().toStdString();

    Journey journey(*window);
    const auto play = [&](const char* steps) {
        auto task = journey.Play(steps);
        // Events and frames are pumped by turns until the task is done; 3000 rounds bound the
        // wait.
        for (int i = 0; i < 3000 && !task.IsDone(); ++i) {
            QCoreApplication::processEvents();
            loop.Step();
        }
        return task;
    };
    // The greeting needs the field to show exactly Vera, so the remark after # must not be typed,
    // and the bold tags must not hinder the match.
    EXPECT_NO_THROW(play("tap Name\ntype Vera # her name\n\ntap Greet\nsee Hello, Vera").Result());
    // From 300, 100 the drag has to end at 200, 130.
    EXPECT_NO_THROW(play("drag Move me -100 30 1\nsee Moved").Result());
    // Two texts say Menu; the one at 350, 350 lies under an area with a higher z, so the tap must
    // choose the other.
    EXPECT_NO_THROW(play("tap Menu\nsee Open").Result()) << "the tabs cover another one";
    EXPECT_THAT([&] { play("see Hello, Vera\ngone Greet").Result(); },
        ThrowsMessage<std::runtime_error>(StartsWith("line 2 (gone Greet)")));
}
