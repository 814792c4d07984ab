/*
 * Plays the running game with several fingers at once and checks that nothing is paid, answered or
 * turned by it. MakeGesture sends random touches through Tell, which keeps the fingers that are
 * down in hand and lets real time pass after each event. One test compares the slide and the
 * donuts before and after such gestures, then does what the reader really means. The other reads
 * with two overlapping thumbs and must get as far as one thumb does.
 */
#include "economy/ICurrencyService.h"
#include "platform/Layout.h"
#include "story/screen/SlideDisplay.h"
#include "tests/platform/Tap.h"
#include "tests/support/GameTest.h"
#include "tests/support/Setting.h"

#include <numbers>
#include <random>

namespace Code {

// Phones take screenshots with three fingers, readers enlarge pictures with two, and hands lie down on the screen.
// GESTURES=8 makes other ones.
struct GesturesTest : GameTest, testing::WithParamInterface<const char*>
{
    // Touches are stamped with the loop's real time in milliseconds, so the pauses between them
    // are those the game sees.
    quint64 Now() const { return quint64(loop.RealTime() / 1ms); }
    double Between(double least, double most) { return std::uniform_real_distribution(least, most)(chance); }
    // Sends one finger's event and waits. Touch is given the whole hand, since a touch event
    // carries the other fingers as well.
    void Tell(const Finger& finger, Seconds pause)
    {
        Touch(game->Running().Window(), hand, finger, Now());
        Wait(DelayRealtime(pause));
    }

    // Two to five fingers that land within a moment, and lie still, swipe or spread.
    void MakeGesture()
    {
        const auto& window = game->Running().Window();
        const double millimetre = Millimetre(window);
        const QPointF middle(Between(0.3, 0.7) * window.width(), Between(0.3, 0.85) * window.height());
        const double direction = Between(0, 2 * std::numbers::pi);
        const auto towards = [](double angle) { return QPointF(std::cos(angle), std::sin(angle)); };
        // Two to five fingers. Kind 0 lies still, 1 swipes and 2 spreads.
        const int fingers = 2 + int(chance() % 4), kind = int(chance() % 3);
        // The fingers land evenly on a circle of 14 millimetres around the middle: four of them
        // stand 90 degrees apart, turned by direction.
        for (int id = 0; id < fingers; ++id)
            Tell({id, QEventPoint::Pressed,
                     middle + 14 * millimetre * towards(direction + id * 2. * std::numbers::pi / fingers)},
                Seconds(Between(0, 0.07)));
        // Eight steps of 2 millimetres make a way of 16. The inner loop goes over a copy of hand,
        // as Tell changes it.
        for (int step = 0; kind > 0 && step < 8; ++step)
            for (const auto& [id, at] : std::map(hand)) {
                // A swipe moves all fingers the same way, a spread moves each straight away from
                // the middle. The division is by the distance to the middle, which starts at 14
                // millimetres and only grows.
                const auto way = kind == 1 ? towards(direction) : (at - middle) / QLineF(at, middle).length();
                Tell({id, QEventPoint::Updated, at + 2 * millimetre * way}, 5ms);
            }
        // About one gesture in four is called off instead of lifted. Whatever is still in hand
        // after that is released below.
        if (chance() % 4 == 0)
            CallOff(game->Running().Window(), hand);
        // Begins anew with the first finger each time, since a released one leaves hand.
        while (!hand.empty())
            Tell({hand.begin()->first, QEventPoint::Released, hand.begin()->second}, Seconds(Between(0, 0.05)));
    }

    // 0 where no slide is shown, as in the store or at the wheel, so the comparison there is of 0
    // with 0.
    int Slide()
    {
        const auto* display = Get<Scenes>().Current()->Find<SlideDisplay>();
        return display && display->Current() ? display->Current()->id : 0;
    }

    // A fixed seed makes the same gestures in each run, so a failure can be repeated.
    std::mt19937 chance{unsigned(Setting("GESTURES", 7))};
    std::map<int, QPointF> hand;
};

TEST_P(GesturesTest, PayAnswerAndTurnNothing)
{
    ASSERT_TRUE(Play(QString("size %1\n").arg(GetParam()) + ComeIn));
    const struct
    {
        // The script way leads to the place, stays must still be seen after the gestures, and
        // means is what a reader would do there. The cases build on each other, so their order and
        // the donuts matter: the last answer costs 15 and takes 110 down to 95.
        const char *way, *stays, *means;
        int donuts; // after that was tapped once
    } cases[] = {
        {"tap donuts\nsee donuts_200", "StoreScreen", "tap Истории\ngone StoreScreen", 100},
        {"server prize donuts 20 stars 3\ntap Колесо\nsee spinFree", "spinFree",
            "tap spinFree\ntap takeReward\nsee spinFive", 120},
        {"", "spinFive", "tap spinOnce\ntap takeReward\nsee spinFive\ntap leaveWheel\ngone spinFive", 110},
        {"tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 5", "phrase", "tap story", 110},
        {"slide 101007", "Коснуться стекла", "tap Коснуться стекла\ngone Коснуться стекла", 110},
        {"slide 101052", "15", "tap 15\ngone 15", 95},
    };
    for (const auto& [way, stays, means, donuts] : cases) {
        SCOPED_TRACE(stays);
        ASSERT_TRUE(Play(QString(way) + "\nwait 3"));
        const int slide = Slide(), before = Get<ICurrencyService>().hardCurrencyProperty();
        for (int gestures = 0; gestures < 9; ++gestures) {
            MakeGesture();
            Wait(DelayRealtime(Seconds(Between(0.2, 2))));
        }
        // Leaves time for anything a gesture set off late to show itself.
        Wait(DelayRealtime(3s));
        EXPECT_TRUE(Play(QString("see ") + stays));
        EXPECT_EQ(Slide(), slide);
        EXPECT_EQ(Get<ICurrencyService>().hardCurrencyProperty(), before);
        // A plain tap must still work, so the gestures may not have left the place deaf either.
        ASSERT_TRUE(Play(means));
        EXPECT_EQ(Get<ICurrencyService>().hardCurrencyProperty(), donuts);
    }
}

// Each second one lands before the first has left.
TEST_P(GesturesTest, OfTwoThumbsEachTurnsItsPages)
{
    ASSERT_TRUE(Play(QString("size %1\n").arg(GetParam()) + ComeIn +
                     "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase"));
    auto& window = game->Running().Window();
    const QPointF left(window.width() * 0.2, window.height() * 0.4), right(window.width() * 0.8, left.y());
    // Reads the same stretch twice, first with single taps as the measure and then with two
    // thumbs.
    const auto read = [&](bool areTwo) {
        EXPECT_TRUE(Play("slide 101017\nwait 6"));
        for (int pairs = 0; pairs < 6; ++pairs) {
            const auto tell = [&](int thumb, QEventPoint::State state) {
                // One thumb waits just as long at every call, pressed or released, but taps only
                // where a thumb would leave the screen. So both ways make two taps a pair, twelve
                // in all, at nearly the same rhythm.
                if (areTwo)
                    Tell({thumb, state, thumb ? right : left}, 0.1s);
                else if (Wait(DelayRealtime(0.1s)); state == QEventPoint::Released)
                    Tap(window, left, Now());
            };
            tell(0, QEventPoint::Pressed);
            Wait(DelayRealtime(0.05s));
            // The right thumb lands while the left is still down, and the left leaves first.
            tell(1, QEventPoint::Pressed);
            tell(0, QEventPoint::Released);
            tell(1, QEventPoint::Released);
            Wait(DelayRealtime(0.9s));
        }
        return Slide();
    };
    const int reached = read(false);
    // Without this, two readings that both stood still at 101017 would pass as equal.
    EXPECT_GT(reached, 101020);
    EXPECT_EQ(read(true), reached);
}

// The sizes go into the script's size command, so both tests run in a small and a large window.
INSTANTIATE_TEST_SUITE_P(Windows, GesturesTest, testing::Values("360 640", "1080 1920"));

} // namespace Code
