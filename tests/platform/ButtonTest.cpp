#include "platform/Button.h"
#include "tests/platform/Tap.h"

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

    Tap(window, {50, 50}, 1000);
    Tap(window, {50, 50}, 1150);
    EXPECT_FALSE(above.isVisible());
    EXPECT_EQ(bought, 0);
    Tap(window, {50, 50}, 2000);
    Tap(window, {50, 50}, 2150); // on the same one, each of them counts
    EXPECT_EQ(bought, 2);
}

TEST(ButtonTest, AThumbThatTapsOnAndOnInOnePlaceNeitherAnswersNorPays)
{
    QQuickWindow window;
    Button answer(window.contentItem());
    answer.setSize({200, 200});
    int given = 0, readOn = 0;
    const auto giving = answer.Clicked.Subscribe([&] { ++given; });
    const auto reading = answer.ReadOn.Subscribe([&] { ++readOn; });
    const QPointF thumb(100, 100), beside(115, 90), elsewhere(40, 100);
    const struct
    {
        const char* what;
        Button::Meaning meaning;
        QPointF place;
        int rest;
        bool isMeant;
    } cases[] = {
        {"taps on", Button::Answer, thumb, 900, false},
        {"taps on beside it", Button::Answer, beside, 900, false},
        {"has rested", Button::Answer, thumb, 1000, true},
        {"has moved there", Button::Answer, elsewhere, 100, true},
        {"taps on slowly", Button::Payment, thumb, 1400, false},
        {"has thought", Button::Payment, thumb, 1500, true},
        {"only turns pages", Button::Step, thumb, 450, true},
    };
    quint64 now = 10'000;
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        given = readOn = 0;
        answer.SetMeaning(one.meaning);
        answer.setVisible(false); // the first tap is for the picture
        Tap(window, thumb, now += 5000);
        answer.setVisible(true);
        Tap(window, one.place, now += one.rest);
        EXPECT_EQ(given, one.isMeant);
        EXPECT_EQ(readOn, !one.isMeant);
    }
}

TEST(ButtonTest, TwoThumbsThatTakeTurnsReadOnAndWhoDrawsAListAlongDoesNot)
{
    QQuickWindow window;
    Button answer(window.contentItem());
    answer.setSize({200, 200});
    answer.SetMeaning(Button::Answer);
    answer.setVisible(false);
    int given = 0;
    const auto giving = answer.Clicked.Subscribe([&] { ++given; });
    const QPointF left(40, 100), right(160, 100);
    Tap(window, left, 50'000);
    Tap(window, right, 50'300);
    answer.setVisible(true);
    Tap(window, left, 50'600);
    Tap(window, right, 50'900);
    EXPECT_EQ(given, 0);

    answer.setVisible(false);
    SendMouse(window, QEvent::MouseButtonPress, {100, 190}, 60'000);
    SendMouse(window, QEvent::MouseButtonRelease, {100, 90}, 60'300);
    answer.setVisible(true);
    Tap(window, {100, 190}, 60'600);
    EXPECT_EQ(given, 1);
}

} // namespace Code
