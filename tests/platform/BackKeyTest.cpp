/*
 * Sends key presses to a window and checks which marked button gets clicked and whether the event
 * stays accepted. Pages are stacked by creation, so the one made last lies on top.
 */
#include "platform/BackKey.h"

#include "platform/Button.h"

#include <QCoreApplication>
#include <QQuickWindow>

#include <gtest/gtest.h>

// Generated by Qt's build for the QML module; declared by hand because no header is included for
// it.
void qml_register_types_Platform();

namespace Code {

namespace {

BackKeyMarks& Mark(QQuickItem& item)
{
    // The attached object is created on first request, so an item needs no marks beforehand.
    return static_cast<BackKeyMarks&>(*qmlAttachedPropertiesObject<BackKeyMarks>(&item));
}

struct BackKeyTest : testing::Test
{
    struct Page : QQuickItem
    {
        explicit Page(QQuickWindow& window) : QQuickItem(window.contentItem())
        {
            setSize({200, 100});
            setAcceptedMouseButtons(Qt::LeftButton);
            way.setSize({40, 40});
            Mark(way).Presses = true;
            connect(&way, &Button::clicked, this, [this] { ++pressed; });
        }
        Button way{this};
        int pressed = 0;
    };

    BackKeyTest()
    {
        qml_register_types_Platform();
        window.resize(200, 100);
    }
    // Whether the game keeps it.
    bool Press(int key, bool isHeldDown = false)
    {
        QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, {}, isHeldDown);
        QCoreApplication::sendEvent(&window, &event);
        return event.isAccepted();
    }

    QQuickWindow window;
    BackKey key{window};
};

} // namespace

TEST_F(BackKeyTest, PressesTheTopmostWayOutThatIsOpen)
{
    Page page(window);
    EXPECT_TRUE(Press(Qt::Key_Escape));
    // A repeat from holding the key is kept but clicks nothing, and Return isn't a way back: three
    // presses make one click.
    EXPECT_TRUE(Press(Qt::Key_Escape, true));
    Press(Qt::Key_Return);
    EXPECT_EQ(page.pressed, 1);
    {
        Page popup(window);
        Press(Qt::Key_Back);
        EXPECT_EQ(popup.pressed, 1);
        // A way out that can't be used still holds the key, and the page below must not be left in
        // its stead.
        popup.way.SetInteractable(false);
        EXPECT_TRUE(Press(Qt::Key_Back));
        EXPECT_EQ(popup.pressed, 1);
        EXPECT_EQ(page.pressed, 1);
    }
    // The popup died with its block, so the page is topmost again.
    Press(Qt::Key_Back);
    EXPECT_EQ(page.pressed, 2);
}

TEST_F(BackKeyTest, ClosesWhatLiesOpenOnAPageBeforeItLeaves)
{
    Page page(window);
    Button panel(&page), exit(&page);
    panel.setSize({40, 40});
    panel.setX(50);
    exit.setSize({40, 40});
    exit.setX(100);
    Mark(panel).Presses = Mark(exit).Leaves = true;
    page.way.setVisible(false);
    QString told;
    // The panel hides itself when clicked, which leaves the exit for the second press.
    const auto closing = panel.Clicked.Subscribe([&] { told += "panel ", panel.setVisible(false); });
    const auto leaving = exit.Clicked.Subscribe([&] { told += "exit "; });
    Press(Qt::Key_Back);
    Press(Qt::Key_Back);
    EXPECT_EQ(told, "panel exit ");
}

TEST_F(BackKeyTest, IsTheSystemsOnlyWhereNothingElseIsOpen)
{
    Page menu(window);
    menu.way.setVisible(false);
    EXPECT_TRUE(Press(Qt::Key_Back));
    Mark(menu).EndsGame = true;
    EXPECT_FALSE(Press(Qt::Key_Back));
    // With a popup above, the menu's mark no longer hands the key to the system.
    const Page popup(window);
    EXPECT_TRUE(Press(Qt::Key_Back));
}

} // namespace Code
