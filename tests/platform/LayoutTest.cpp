/*
 * Checks that layouts can be brought up to date on demand and that siblings can be restacked. The
 * first test changes a nested column and measures the outer one right after LayoutNow, with no
 * frame or event between.
 */
#include "platform/Layout.h"
#include "platform/Behaviour.h"
#include "platform/CanvasGroup.h"
#include "platform/FrameLoop.h"

#include <QQmlComponent>
#include <QQmlEngine>

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

TEST(LayoutTest, SizesAreThereAtOnceAfterAnyChange)
{
    FrameLoop loop;
    QQmlEngine engine;
    engine.addImportPath("qrc:/");
    QQmlComponent component(&engine);
    component.setData(R"(
        import QtQuick
        import Platform
        Column { width: 100
            Column {
                Label { objectName: "words"; width: 100; wrapMode: Label.WordWrap; text: "short" }
                Behaviour { objectName: "box"; width: 10; height: 1000 }
            }
        })",
        {});
    const std::unique_ptr<QQuickItem> column(qobject_cast<QQuickItem*>(component.create()));
    ASSERT_TRUE(column) << component.errorString().toStdString();
    const auto height = [&] {
        LayoutNow(*column);
        return column->height();
    };
    const auto before = height();
    column->findChild<QQuickItem*>("words")->setProperty("text", "so many words that they need several lines");
    EXPECT_GT(height(), before);
    // The box is 1000 high, far more than the wrapped words added, so the total drops below the
    // first height if it is left out.
    column->findChild<Behaviour*>("box")->Destroy();
    EXPECT_LT(height(), before) << "what is about to be destroyed has left its layout";
}

TEST(LayoutTest, TheLastOfSiblingsLiesOnTop)
{
    // Children stack in order of creation, c topmost. The moves make it c, b, a from the bottom,
    // and ItemsAt lists from the top. Repeating a move must change nothing.
    QQuickItem parent, a(&parent), b(&parent), c(&parent);
    for (auto* item : {&a, &b, &c})
        item->setSize({10, 10});
    PutOnTop(a);
    PutOnTop(a);
    PutAtBottom(c);
    PutAtBottom(c);
    EXPECT_THAT(ItemsAt(parent, {5, 5}), ElementsAre(&a, &b, &c));
}
