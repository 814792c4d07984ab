#include "platform/DragArea.h"

#include "platform/Button.h"
#include "tests/platform/Tap.h"

#include <gmock/gmock.h>

namespace Code {

// A strip with a button on it, in a page that is scrolled up and down.
struct DragAreaTest : testing::Test
{
    DragAreaTest()
    {
        window.resize(400, 400);
        page.setSize({400, 400});
        strip.setSize({400, 400});
        button.setSize({400, 200}); // the lower half is the strip's own
    }
    void Move(std::vector<QPointF> way)
    {
        SendMouse(window, QEvent::MouseButtonPress, way.front());
        for (const auto& at : way) {
            SendMouse(window, QEvent::MouseMove, at);
            loop.Step(10ms);
        }
    }
    void Release(QPointF at) { SendMouse(window, QEvent::MouseButtonRelease, at); }

    FrameLoop loop;
    QQuickWindow window;
    DragArea page{window.contentItem()};
    DragArea strip{&page};
    Button button{&strip};
    std::vector<Drag> moves, ends;
    int begins = 0, scrolls = 0, taps = 0;
    Subscriptions all;
    void SetUp() override
    {
        page.setProperty("direction", DragArea::Vertical);
        all += strip.Began.Subscribe([this](auto&) { ++begins; });
        all += strip.Moved.Subscribe([this](auto& drag) { moves.push_back(drag); });
        all += strip.Ended.Subscribe([this](auto& drag) { ends.push_back(drag); });
        all += page.Began.Subscribe([this](auto&) { ++scrolls; });
        all += button.Clicked.Subscribe([this] { ++taps; });
    }
};

TEST_F(DragAreaTest, ADragTakesTheFingerFromTheButtonATapDoesnt)
{
    for (const double y : {100, 300}) {
        begins = taps = 0;
        moves.clear();
        ends.clear();
        Move({{100, y}, {102, y}});
        Release({102, y});
        EXPECT_EQ(taps, y < 200 ? 1 : 0);
        EXPECT_EQ(begins, 0);

        Move({{100, y}, {120, y}, {140, y}, {170, y}});
        EXPECT_FALSE(button.IsPressed());
        Release({170, y});
        EXPECT_EQ(taps, y < 200 ? 1 : 0);
        EXPECT_EQ(begins, 1);
        ASSERT_EQ(moves.size(), 2u);
        EXPECT_EQ(moves.back().start, QPointF(100, y));
        EXPECT_EQ(moves.back().by, QPointF(30, 0));
        ASSERT_EQ(ends.size(), 1u);
        EXPECT_EQ(ends[0].at, QPointF(170, y));
        EXPECT_NEAR(ends[0].speed.x(), 70 / 0.04, 1);
    }
}

TEST_F(DragAreaTest, AFingerThatRestsHasNoSpeed)
{
    Move({{100, 100}, {200, 100}});
    loop.Step(1s);
    Release({200, 100});
    EXPECT_EQ(ends.at(0).speed, QPointF());
}

TEST_F(DragAreaTest, ADragAcrossIsThePages)
{
    Move({{100, 100}, {105, 130}, {150, 160}});
    Release({150, 160});
    EXPECT_EQ(scrolls, 1);
    EXPECT_EQ(begins, 0);
    EXPECT_EQ(taps, 0);
    Move({{100, 100}, {130, 130}, {130, 300}});
    Release({130, 300});
    EXPECT_EQ(begins, 1) << "as much sideways as up";
    EXPECT_EQ(scrolls, 1) << "and the page doesn't take it back";
}

TEST_F(DragAreaTest, EveryDragEndsAlsoWhenTheFingerIsTakenAway)
{
    Move({{100, 100}, {200, 100}});
    strip.setVisible(false);
    EXPECT_EQ(ends.size(), 1u);
    Release({200, 100});
    EXPECT_EQ(ends.size(), 1u);
}

} // namespace Code
