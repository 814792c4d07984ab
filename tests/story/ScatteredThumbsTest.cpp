#include "economy/ICurrencyService.h"
#include "platform/Layout.h"
#include "story/widgets/choices/ChooseWidget.h"
#include "tests/platform/Tap.h"
#include "tests/support/GameTest.h"
#include "tests/support/Setting.h"

#include <random>

namespace Code {

// Whoever only taps on and on, up to 3 mm beside the place where a thumb lies: with one thumb, with two in turns, or
// beside a finger that rests somewhere, in the window of a phone or of a tablet.
struct ScatteredThumbsTest : GameTest
{
    void Begin(int seed)
    {
        random.seed(unsigned(seed));
        pace = std::array{0.3s, 0.5s, 0.8s}[seed % 3];
        hands = std::array{OneThumb, InTurns, BesideARestingFinger}[(seed + seed / 3) % 3];
        const auto size = seed % 2 ? QSize(1080, 1920) : QSize(390, 844);
        ASSERT_TRUE(Play(QString("size %1 %2\nwait 1").arg(size.width()).arg(size.height())));
        resting = Somewhere(0, 0.15, 1, 0.85);
        if (hands == BesideARestingFinger)
            Touch(window(), {{1, QEventPoint::Pressed, resting}}, Now());
    }
    void End()
    {
        if (hands == BesideARestingFinger)
            Touch(window(), {{1, QEventPoint::Released, resting}}, Now());
    }
    void TapOnAndOn(QPointF thumb, QPointF other, Seconds time)
    {
        tapped.clear();
        for (int taps = 0; taps * pace < time; ++taps) {
            const double away = Between(0, 3) * Millimetre(window()), towards = Between(0, 2 * M_PI);
            TapOnce(
                (hands == InTurns && taps % 2 ? other : thumb) + away * QPointF(std::cos(towards), std::sin(towards)));
        }
    }
    void TapOnce(QPointF place)
    {
        const auto tell = [&](QEventPoint::State state) {
            std::vector<Finger> fingers{{2, state, place}};
            if (hands == BesideARestingFinger)
                fingers.push_back({1, QEventPoint::Stationary, resting});
            Touch(window(), fingers, Now());
        };
        tapped.push_back(place);
        tell(QEventPoint::Pressed);
        Pass(60ms);
        tell(QEventPoint::Released);
        Pass(pace - 60ms);
    }
    QPointF Somewhere(double left, double top, double width, double height)
    {
        return {Between(left, left + width) * window().width(), Between(top, top + height) * window().height()};
    }
    double Between(double from, double to) { return std::uniform_real_distribution(from, to)(random); }
    template <class T = QQuickItem>
    QRectF PlaceOf(const char* name = "")
    {
        const auto* item = FindItem<T>(*window().contentItem(), name);
        return item ? item->mapRectToScene(item->boundingRect()) : QRectF();
    }
    void Pass(Seconds time) { Wait(DelayRealtime(time)); }
    QQuickWindow& window() { return game->Running().Window(); }
    quint64 Now() const { return quint64(loop.RealTime() / 1ms); }
    int Donuts() { return Get<ICurrencyService>().hardCurrencyProperty(); }

    std::mt19937 random;
    Seconds pace{};
    enum
    {
        OneThumb,
        InTurns,
        BesideARestingFinger
    } hands{};
    QPointF resting;
    std::vector<QPointF> tapped;
};

// Whoever moves to an answer then, or pauses, needs one tap. QUESTIONS=1800 for a hundred of each kind, QUESTION=17
// QUESTIONS=1 for one again.
TEST_F(ScatteredThumbsTest, ReadOnUntilTheFirstQuestion)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n"));
    const int first = Setting("QUESTION", 0);
    for (int seed = first; seed < first + Setting("QUESTIONS", 6) && !HasFailure(); ++seed) {
        SCOPED_TRACE("QUESTION=" + std::to_string(seed));
        Begin(seed);
        ASSERT_TRUE(Play("slide 101051\nwait 2"));
        TapOnAndOn(Somewhere(0.1, 0.6, 0.8, 0.3), Somewhere(0.1, 0.6, 0.8, 0.3), 8s);
        ASSERT_TRUE(Play("see 15"));
        const auto answer = PlaceOf<ChooseWidget>();
        const double near = 8 * Millimetre(window());
        if (std::ranges::any_of(tapped,
                [&](QPointF tap) { return answer.contains(tap) || QLineF(tap, answer.center()).length() < near; }))
            Pass(1s);
        TapOnce(answer.center());
        EXPECT_TRUE(Play("gone 15"));
        EXPECT_EQ(Donuts(), 100);
        End();
    }
}

// The first tap is meant, and the prize is taken. WHEEL_TURNS=1800 for a hundred of each kind, WHEEL_TURN=17
// WHEEL_TURNS=1 for one again.
TEST_F(ScatteredThumbsTest, TurnTheWheelOnce)
{
    constexpr int turns = 9; // for which 100 donuts last
    const int first = Setting("WHEEL_TURN", 0);
    for (int seed = first; seed < first + Setting("WHEEL_TURNS", 6) && !HasFailure(); ++seed) {
        if ((seed - first) % turns == 0) {
            BeginAnew();
            ASSERT_TRUE(Play("server prize" + QString(" coffee 1").repeated(turns + 1) + '\n' + ComeIn +
                             "tap Колесо\ntap spinFree\ntap takeReward\nsee spinOnce"));
        }
        SCOPED_TRACE("WHEEL_TURN=" + std::to_string(seed));
        Begin(seed);
        Pass(3s);
        const int before = Donuts();
        TapOnAndOn(PlaceOf("spinOnce").center(), PlaceOf("spinFive").center(), 12s);
        EXPECT_EQ(Donuts(), before - 10);
        EXPECT_TRUE(Play("see spinOnce"));
        End();
    }
}

} // namespace Code
