#include "platform/Button.h"

#include <QCoreApplication>
#include <QQuickWindow>
#include <gtest/gtest.h>

namespace Code {

TEST(ButtonTest, TheSecondHalfOfADoubleTapIsNotForWhatTheFirstUncovers)
{
    QQuickWindow window;
    Button below(window.contentItem()), above(window.contentItem());
    below.setSize({100, 100});
    above.setSize({100, 100});
    int bought = 0;
    const auto closing = above.Clicked.Subscribe([&] { above.setVisible(false); });
    const auto buying = below.Clicked.Subscribe([&] { ++bought; });
    const auto tap = [&](quint64 milliseconds) {
        for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            const QPointF place(50, 50);
            QMouseEvent event(type, place, place, Qt::LeftButton,
                type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
            event.setTimestamp(milliseconds);
            QCoreApplication::sendEvent(&window, &event);
        }
    };

    tap(1000);
    tap(1150);
    EXPECT_FALSE(above.isVisible());
    EXPECT_EQ(bought, 0);
    tap(2000);
    tap(2150); // on the same one, each of them counts
    EXPECT_EQ(bought, 2);
}

} // namespace Code
