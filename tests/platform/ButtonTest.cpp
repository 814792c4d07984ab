#include "platform/Button.h"
#include "platform/Layout.h"
#include "tests/platform/Tap.h"

#include <gtest/gtest.h>

#include <random>

namespace Code {

TEST(ButtonTest, TheSecondHalfOfADoubleTapIsNotForWhatTheFirstUncovers)
{
    QQuickWindow window;
    window.resize(390, 844);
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
    window.resize(390, 844);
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

TEST(ButtonTest, ThumbsScatterAndPayNothing)
{
    QQuickWindow window;
    Button answer(window.contentItem());
    answer.SetMeaning(Button::Payment);
    int paid = 0;
    const auto paying = answer.Clicked.Subscribe([&] { ++paid; });
    std::mt19937 random(5);
    quint64 now = 100'000;
    for (const QSize size : {QSize(390, 844), QSize(1080, 1920)}) {
        const double millimetre = size.width() / 65.;
        window.resize(size);
        answer.setSize(size);
        for (const int thumbs : {1, 2})
            for (const int pace : {300, 500, 800})
                for (int taps = 0; taps < 1000; ++taps) {
                    answer.setVisible(taps % 10 > 2); // the first ones are for the picture
                    const double away = 3 * std::uniform_real_distribution()(random);
                    const double towards = 2 * M_PI * std::uniform_real_distribution()(random);
                    const QPointF thumb(taps % thumbs ? 50 : 15, 90);
                    Tap(window, (thumb + away * QPointF(std::cos(towards), std::sin(towards))) * millimetre,
                        now += pace);
                }
    }
    EXPECT_EQ(paid, 0);
}

TEST(ButtonTest, EveryFingerIsAThumb)
{
    QQuickWindow window;
    window.resize(390, 844);
    Button answer(window.contentItem());
    answer.setSize({390, 844});
    answer.SetMeaning(Button::Payment);
    answer.setVisible(false);
    const QPointF edge(10, 500), left(100, 700), right(280, 700);
    Touch(window, {{1, QEventPoint::Pressed, edge}}, 1'000'000);
    Touch(window, {{1, QEventPoint::Stationary, edge}, {2, QEventPoint::Pressed, left}}, 1'001'000);
    Touch(window, {{1, QEventPoint::Stationary, edge}, {2, QEventPoint::Released, left}}, 1'001'100);
    answer.setVisible(true);
    EXPECT_FALSE(answer.Takes(left, 1'001'500));
    EXPECT_TRUE(answer.Takes(right, 1'001'500));
    EXPECT_TRUE(answer.Takes(left, 1'002'500));
}

TEST(ButtonTest, ASmallOneTakesTapsAroundIt)
{
    QQuickWindow window;
    window.resize(390, 844); // where 7 mm are 42 pixels
    QQuickItem panel(window.contentItem());
    panel.setAcceptedMouseButtons(Qt::LeftButton);
    panel.setSize({390, 844});
    Button small(&panel), other(&panel);
    small.setPosition({100, 100});
    small.setSize({60, 20});
    other.setPosition({100, 125});
    other.setSize({60, 60});
    const struct
    {
        QPointF place;
        const char* meets;
    } cases[] = {
        {{130, 110}, "small"},
        {{102, 90}, "small"},
        {{130, 88}, "nothing"},
        {{98, 110}, "nothing"},
        {{130, 123}, "small"},
        {{130, 127}, "other"},
    };
    small.setObjectName("small");
    other.setObjectName("other");
    panel.setObjectName("nothing");
    for (const auto& [place, meets] : cases)
        EXPECT_EQ(TakerAt(window, place)->objectName(), meets) << place.x() << ' ' << place.y();
    panel.setProperty("turnsPages", true);
    EXPECT_EQ(TakerAt(window, {102, 90}), &panel);
}

TEST(ButtonTest, WhoDrawsAListAlongDoesNotTap)
{
    QQuickWindow window;
    window.resize(390, 844);
    Button answer(window.contentItem());
    answer.setSize({200, 200});
    answer.SetMeaning(Button::Answer);
    answer.setVisible(false);
    int given = 0;
    const auto giving = answer.Clicked.Subscribe([&] { ++given; });
    SendMouse(window, QEvent::MouseButtonPress, {100, 190}, 60'000);
    SendMouse(window, QEvent::MouseButtonRelease, {100, 90}, 60'300);
    answer.setVisible(true);
    Tap(window, {100, 190}, 60'600);
    EXPECT_EQ(given, 1);
}

} // namespace Code
