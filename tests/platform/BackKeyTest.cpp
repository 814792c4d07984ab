#include "platform/BackKey.h"

#include <QCoreApplication>
#include <QQuickWindow>

#include <gtest/gtest.h>

namespace Code {

TEST(BackKeyTest, OnlyTheScreenOnTopHearsIt)
{
    struct Screen : QQuickItem
    {
        explicit Screen(QQuickWindow& window) : QQuickItem(window.contentItem())
        {
            setSize({200, 100});
            setAcceptedMouseButtons(Qt::LeftButton);
            connect(&key, &BackKey::pressed, this, [this] { ++pressed; });
        }
        BackKey key{this};
        int pressed = 0;
    };
    QQuickWindow window;
    window.resize(200, 100);
    const auto press = [&](int key) {
        QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier);
        QCoreApplication::sendEvent(&window, &event);
    };
    Screen screen(window);
    press(Qt::Key_Escape);
    press(Qt::Key_Return);
    EXPECT_EQ(screen.pressed, 1);
    {
        Screen popup(window);
        press(Qt::Key_Back);
        EXPECT_EQ(popup.pressed, 1);
        popup.key.setEnabled(false);
        press(Qt::Key_Back);
        EXPECT_EQ(popup.pressed, 1);
        EXPECT_EQ(screen.pressed, 1);
    }
    press(Qt::Key_Back);
    EXPECT_EQ(screen.pressed, 2);
}

} // namespace Code
