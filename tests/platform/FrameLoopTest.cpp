#include "platform/FrameLoop.h"

#include <QQuickWindow>

#include <gmock/gmock.h>

using namespace Code;

// The only test in real time: the loop beats by itself, and after a long step the window is drawn before the next.
TEST(FrameLoopTest, BeatsWithoutAWindowAndLeavesTimeToDraw)
{
    FrameLoop loop;
    loop.Run();
    const auto wait = [](const Task<>& task) {
        while (!task.IsDone())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    };
    wait(Delay(50ms));
    EXPECT_LE(loop.FrameCount(), 5) << "sixty a second; fewer on a busy machine";

    QQuickWindow window;
    window.show();
    int drawn = 0;
    QObject::connect(&window, &QQuickWindow::frameSwapped, [&] { ++drawn; });
    const auto work = [&]() -> Task<> {
        for (int i = 0; i < 3; ++i) {
            co_await NextFrame();
            std::this_thread::sleep_for(20ms);
            drawn = 0;
            window.update();
            co_await NextFrame();
            EXPECT_EQ(drawn, 1);
        }
    };
    wait(work());
}
