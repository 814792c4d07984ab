/*
 * Checks when a tap on a Button counts as meant, and when it only reads on or goes nowhere. Taps
 * are sent into a window with a place and often a time in milliseconds, and counters subscribed to
 * Clicked or ReadOn tell what came of them. The PriceTest fixture adds a frame loop, because a
 * button with a cost has to be lit before it can be paid, and light depends on time passed,
 * visibility and earlier taps. Where a test mixes both, it derives the times of its taps from the
 * loop's clock so that the two agree.
 */
#include "platform/Button.h"
#include "platform/AppLife.h"
#include "platform/Layout.h"
#include "tests/platform/Tap.h"

#include <gtest/gtest.h>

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

    // The first tap hides the upper button, and the second comes 150 ms later at the same point,
    // now over the lower one. It must not buy. From 2000 on both taps start on the lower button,
    // so the same gap of 150 ms gives two purchases.
    Tap(window, {50, 50}, 1000);
    Tap(window, {50, 50}, 1150);
    EXPECT_FALSE(above.isVisible());
    EXPECT_EQ(bought, 0);
    Tap(window, {50, 50}, 2000);
    Tap(window, {50, 50}, 2150); // on the same one, each of them counts
    EXPECT_EQ(bought, 2);
}

TEST(ButtonTest, AThumbThatTapsOnAndOnInOnePlaceAnswersNothing)
{
    QQuickWindow window;
    window.resize(390, 844);
    Button answer(window.contentItem());
    answer.setSize({200, 200});
    int given = 0, readOn = 0;
    const auto giving = answer.Clicked.Subscribe([&] { ++given; });
    const auto reading = answer.ReadOn.Subscribe([&] { ++readOn; });
    // The second point is about 18 pixels from the thumb and still counts as the same place; the
    // third is 60 away and doesn't.
    const QPointF thumb(100, 100), beside(115, 90), elsewhere(40, 100);
    const struct
    {
        const char* what;
        Button::Meaning meaning;
        QPointF place;
        // Milliseconds since the tap before. At the same place an Answer is refused after 900 and
        // taken after 1000, an Offer is refused after 1400 and taken after 1500, and a Step is
        // taken after 450.
        int rest;
        bool isMeant;
    } cases[] = {
        {"taps on", Button::Answer, thumb, 900, false},
        {"taps on beside it", Button::Answer, beside, 900, false},
        {"has rested", Button::Answer, thumb, 1000, true},
        {"has moved there", Button::Answer, elsewhere, 100, true},
        {"taps on slowly", Button::Offer, thumb, 1400, false},
        {"has thought", Button::Offer, thumb, 1500, true},
        {"only turns pages", Button::Step, thumb, 450, true},
    };
    quint64 now = 10'000;
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        given = readOn = 0;
        answer.setProperty("meaning", one.meaning);
        answer.setVisible(false); // the first tap is for the picture
        // Five seconds between the cases keep the taps of one from counting as haste in the next.
        Tap(window, thumb, now += 5000);
        answer.setVisible(true);
        Tap(window, one.place, now += one.rest);
        // A tap gives exactly one of the two signals: Clicked when it is meant, ReadOn when it
        // isn't.
        EXPECT_EQ(given, one.isMeant);
        EXPECT_EQ(readOn, !one.isMeant);
    }
}

struct PriceTest : testing::Test
{
    PriceTest()
    {
        window.resize(390, 844);
        window.show();
        life.Follow(window);
        page.setSize({390, 844});
        page.setAcceptedMouseButtons(Qt::LeftButton);
        price.setSize({200, 100});
        price.SetCost("15");
        above.setSize({390, 844});
        above.setVisible(false);
        // It doubles with each fixture made in the same process: the first taps at 2,000,000, the
        // next at 4,000,000.
        static quint64 farAhead = 1'000'000; // what other tests have tapped is forgotten by then
        Tap(window, Beside, farAhead *= 2);
    }
    void Pass(Seconds time)
    {
        // Whole frames are stepped until the loop's own clock has reached the end, so the wait may
        // be longer than asked by part of a frame.
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end;)
            loop.Step();
    }
    // Waits, taps the price once and returns how many payments that one tap made, so tests can
    // compare it with 0 or 1, or with a bool.
    int BuyAfter(Seconds time)
    {
        Pass(time);
        const int before = paid;
        Tap(window, InTheMiddle);
        return paid - before;
    }

    static constexpr QPointF InTheMiddle{100, 50}, Beside{300, 800};
    // The order of the members matters: the items need the window's content item when they are
    // made, and the subscription needs the price. Destruction runs backwards, so the subscription
    // ends first and the window goes after its items.
    FrameLoop loop;
    AppLife life;
    QQuickWindow window;
    QQuickItem page{window.contentItem()};
    Button price{window.contentItem()}, above{window.contentItem()};
    int paid = 0;
    Subscription paying = price.Clicked.Subscribe([this] { ++paid; });
};

TEST_F(PriceTest, IsPaidOnlyByWhoeverCouldReadIt)
{
    const auto coversIt = [&] { above.setVisible(true), Pass(0.5s), above.setVisible(false); };
    const auto takesATap = [&] { above.setVisible(true), Tap(window, Beside), above.setVisible(false); };
    const auto isMinimised = [&] { window.showMinimized(), Pass(10s), window.showNormal(); };
    // The price rests at 300 long enough to be read there, then jumps back to 0. Having been lit
    // elsewhere must not count for the new place.
    const auto comesFromBelow = [&] { price.setY(300), Pass(3s), price.setY(0), Pass(50ms); };
    const auto comesUp = [&] { price.setVisible(false), price.setVisible(true), Pass(50ms); };
    const struct
    {
        const char* what;
        std::function<void()> happens;
        // Zero means that the price stays lit. With 0.6 s it must still be dark after 0.5 s, and a
        // tap at 0.7 s pays; with 2 s the same is tried at 1.9 and 2.1 s.
        Seconds time; // until a tap pays
    } cases[] = {
        {"nothing", [] {}, 0s},
        {"a tap anywhere", [&] { Tap(window, Beside); }, 0s},
        {"it comes up", [&] { price.setVisible(false), price.setVisible(true); }, 0.6s},
        {"it opens", [&] { page.setEnabled(false), price.setEnabled(false), Pass(1s), price.setEnabled(true); }, 0.6s},
        {"it isn't busy any more", [&] { price.SetInteractable(false), Pass(1s), price.SetInteractable(true); }, 0.6s},
        {"it costs more", [&] { price.SetCost(price.Cost() + "0"); }, 0.6s},
        {"it sells something else", [&] { price.SetThing("a gown"); }, 0.6s},
        {"the same once more", [&] { price.SetThing("a gown"), price.SetCost(price.Cost()); }, 0s},
        {"something lay over it", coversIt, 0.6s},
        {"something over it took a tap", takesATap, 0.6s},
        {"the game was minimised", isMinimised, 0.6s},
        {"it comes to another place by itself", comesFromBelow, 0.6s},
        {"a long frame", [&] { loop.Step(0.5s); }, 0s},
        {"the phone was put away", [&] { loop.Step(60s); }, 0.6s},
        {"the phone was put away when it came up", [&] { comesUp(), loop.Step(60s); }, 0.6s},
        {"a page was turned to it", [&] { price.setVisible(false), Tap(window, Beside), price.setVisible(true); }, 2s},
    };
    // The order of the cases matters: "the same once more" sets the thing that an earlier case has
    // set, and so must not put out the light.
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        // The case in which it opens leaves the page disabled, so each round enables it again
        // before the price gets its three seconds to light up.
        page.setEnabled(true);
        Pass(3s);
        ASSERT_TRUE(price.IsLit());
        one.happens();
        if (one.time > 0s) {
            EXPECT_FALSE(price.IsLit());
            Pass(one.time - 100ms);
            EXPECT_FALSE(price.IsLit());
        }
        EXPECT_EQ(BuyAfter(one.time > 0s ? 200ms : 0s), 1);
        EXPECT_EQ(BuyAfter(0s), 1) << "it stays lit";
    }
}

TEST_F(PriceTest, HasToBeReadAnewWhereItHasMovedToInEveryWindow)
{
    price.setParentItem(&page);
    for (const double scale : {0.3, 1.0}) {
        SCOPED_TRACE(scale);
        // The price is 100 high, so it moves by 40 and then by 60 of its own units. At a scale of
        // 0.3 these are only 12 and 18 pixels of the window, yet the result is the same: the limit
        // goes with the button's size. After 40 its former middle at 50 still lies on it, after 60
        // no longer.
        page.setScale(scale);
        Pass(3s);
        price.setY(price.height() * 0.4);
        Pass(100ms);
        EXPECT_TRUE(price.IsLit()) << "the finger still meets it";
        price.setY(price.height() * 0.6);
        Pass(100ms);
        EXPECT_FALSE(price.IsLit());
        price.setY(0);
    }
    price.setParentItem(window.contentItem());
}

TEST_F(PriceTest, IsNeverLitWhereItCanNotBeSeen)
{
    QQuickItem panel(&page);
    panel.setSize({390, 60});
    panel.setClip(true);
    // The price is 100 high. At 800 in a window of 844 only 44 of it show, at 780 there are 64.
    // The panel is 60 high and clips, so it shows 40 of a price at 20 and 60 of one at 0. Seeing
    // less than half isn't enough.
    const struct
    {
        const char* what;
        QQuickItem* parent;
        double y;
        bool isLit;
    } cases[] = {
        {"below the window", &page, 800, false},
        {"scrolled out of its panel", &panel, 20, false},
        {"mostly there", &page, 780, true},
        {"mostly in its panel", &panel, 0, true},
    };
    for (const auto& [what, parent, y, isLit] : cases) {
        price.setParentItem(parent);
        price.setY(y);
        // A new cost makes the price wait for its light again, so the result belongs to this place
        // and isn't left over from the case before.
        price.SetCost(price.Cost() + "0");
        Pass(3s);
        EXPECT_EQ(price.IsLit(), isLit) << what;
    }
    // The panel is local to this test, so the price goes back to the window before the panel ends.
    price.setParentItem(window.contentItem());
}

TEST_F(PriceTest, WhatDestroysWantsARestedThumbBesidesTheLight)
{
    price.setProperty("meaning", Button::Danger);
    // The loop's clock in milliseconds, moved by a fixed 100,000, so that the pauses between taps
    // are as long as the time passed in the loop.
    const auto time = [this] { return 100'000 + quint64(loop.RealTime() / 1ms); };
    price.setVisible(false);
    Pass(3s);
    Tap(window, InTheMiddle, time()); // what opens it
    price.setVisible(true);
    // Longer than the 0.6 s an ordinary price needs. The tap that opened it lies only 0.7 s back
    // at the same place, though, so this one doesn't pay. It counts as a tap itself, and the next
    // has to come 2.1 s after it.
    Pass(0.7s);
    Tap(window, InTheMiddle, time());
    EXPECT_EQ(paid, 0);
    Pass(2.1s);
    ASSERT_TRUE(price.IsLit());
    Tap(window, InTheMiddle, time());
    EXPECT_EQ(paid, 1);
}

// Who takes a prize twice, slowly, hasn't read the price that comes up there.
TEST_F(PriceTest, ATapForNothingIsNeverFollowedByAPaymentInTheSamePlace)
{
    const auto time = [this] { return 100'000 + quint64(loop.RealTime() / 1ms); };
    price.setVisible(false);
    Button prize(window.contentItem());
    prize.setPosition(price.position());
    prize.setSize(price.size());
    Pass(3s);
    Tap(window, InTheMiddle, time());
    prize.setVisible(false);
    price.setVisible(true);
    // The light alone would allow a payment now, but the tap on the prize was one second ago in
    // the same place. After another 1.6 s a tap pays, and the one 100 ms later pays too: a tap
    // that paid doesn't hold up the next.
    Pass(1s);
    ASSERT_TRUE(price.IsLit());
    Tap(window, InTheMiddle, time());
    EXPECT_EQ(paid, 0);
    Pass(1.6s);
    Tap(window, InTheMiddle, time());
    Pass(100ms);
    Tap(window, InTheMiddle, time());
    EXPECT_EQ(paid, 2) << "one thing after another";
}

TEST_F(PriceTest, WhatDestroysLightsUpWithoutAPrice)
{
    price.SetCost({});
    // Without a cost there is nothing to read, and the button is lit without any frame having
    // passed. Only as Danger does it have to wait, longer than 0.4 s.
    ASSERT_TRUE(price.IsLit());
    price.setProperty("meaning", Button::Danger);
    EXPECT_EQ(BuyAfter(0.4s), 0);
    EXPECT_EQ(BuyAfter(2.1s), 1);
}

TEST_F(PriceTest, ATapThatWaitedForALongFrameReadsOn)
{
    price.setVisible(false);
    Pass(3s);
    Tap(window, Beside);
    price.setVisible(true);
    Pass(0.7s);
    // Together with the 0.7 s before, 2.2 s have gone by, more than the 2 s asked for after a page
    // was turned. They don't count as a pause, as the tap may have been made at any moment of the
    // long frame.
    loop.Step(1.5s); // during which the next one falls
    EXPECT_EQ(BuyAfter(0s), 0);
}

TEST_F(PriceTest, ATapThatCameTooEarlyReadsOnUntilTheThumbPauses)
{
    // The taps come after 0.5 and 1.9 s in turns. From the second on, the price has been there far
    // longer than 0.6 s, but each early tap starts the wait again, so even twenty of them pay
    // nothing. One pause of 2.1 s ends it.
    for (int taps = 0; taps < 20; ++taps)
        EXPECT_EQ(BuyAfter(taps % 2 ? 1.9s : 0.5s), 0);
    EXPECT_EQ(BuyAfter(2.1s), 1);
}

TEST_F(PriceTest, WhatAButtonTakesReadsOnOnlyInOnePlaceWithoutAPause)
{
    const auto time = [this] { return 100'000 + quint64(loop.RealTime() / 1ms); };
    // It covers the point Beside, so the second tap of each case goes to a button and not to the
    // page.
    Button other(&page);
    other.setPosition({0, 700});
    other.setSize({390, 144});
    const struct
    {
        QPointF last; // where the page was turned
        Seconds pause;
        // True if the button's tap is taken as more page turning. That needs the same place and a
        // pause of less than two seconds: 1.2 s at the same point does it, 2.1 s there or 400
        // pixels away doesn't.
        bool readsOn;
    } cases[] = {{Beside, 1.2s, true}, {Beside, 2.1s, false}, {{300, 400}, 1.2s, false}, {Beside, 1.2s, true}};
    for (const auto& [last, pause, readsOn] : cases) {
        SCOPED_TRACE(pause.count());
        price.setVisible(false);
        other.setVisible(false);
        Pass(5s);
        Tap(window, last, time());
        other.setVisible(true);
        Pass(pause);
        Tap(window, Beside, time());
        price.setVisible(true);
        // 1.2 s lies between the two waits: enough for a price that has just come up, too little
        // after reading on.
        EXPECT_EQ(BuyAfter(1.2s), !readsOn);
    }
}

TEST_F(PriceTest, LightsUpOnlyWhenNoFingerHidesIt)
{
    const struct
    {
        const char* what;
        QPointF place;
        // The first flag is about the finger: if it is true, the finger goes down while the price
        // is still hidden, and the price comes up beneath it.
        bool isThereBefore, isHidden;
    } cases[] = {
        {"on the price", InTheMiddle, false, true},
        {"where the price comes up", InTheMiddle, true, true},
        {"elsewhere", Beside, false, false},
    };
    for (const auto& [what, place, isThereBefore, isHidden] : cases) {
        SCOPED_TRACE(what);
        price.setVisible(false);
        Pass(5s);
        price.setVisible(!isThereBefore);
        SendMouse(window, QEvent::MouseButtonPress, place);
        price.setVisible(true);
        // Three seconds would be plenty for the light, but time under a finger doesn't count as
        // reading.
        Pass(3s);
        EXPECT_EQ(price.IsLit(), !isHidden);
        SendMouse(window, QEvent::MouseButtonRelease, place);
        // Where the finger hid the price, the wait starts when it is lifted, so 1.8 s are too few.
        // That tap starts the wait anew, and 2.1 s later the next one pays.
        EXPECT_EQ(BuyAfter(1.8s), !isHidden);
        EXPECT_EQ(BuyAfter(2.1s), 1);
    }
}

// Each comes back three seconds later. One takes a prize, and a price comes up in its place.
TEST_F(PriceTest, TwoSlowThumbsInTurnsReadOn)
{
    Button prize(&page);
    prize.setSize({200, 100});
    const auto taking = prize.Clicked.Subscribe([&] { price.setVisible(true); });
    const auto time = [this] { return 100'000 + quint64(loop.RealTime() / 1ms); };
    price.setVisible(false);
    prize.setVisible(false);
    for (int taps = 0; taps < 12; ++taps) {
        // A tap falls every 1.6 s, so each thumb is back after 3.2 s, longer than the pause that
        // otherwise ends reading on. The seventh tap takes the prize and brings up the price; the
        // ninth and eleventh land on it and must not pay.
        Pass(1.6s);
        prize.setVisible(taps == 6);
        Tap(window, taps % 2 ? Beside : InTheMiddle, time());
    }
    EXPECT_TRUE(price.isVisible());
    EXPECT_EQ(paid, 0);
}

TEST_F(PriceTest, WhoSwipesReadsOn)
{
    const auto swipe = [this](QPointF by) {
        Pass(0.4s);
        SendMouse(window, QEvent::MouseButtonPress, InTheMiddle);
        SendMouse(window, QEvent::MouseButtonRelease, InTheMiddle + by);
    };
    price.setVisible(false);
    Pass(5s);
    price.setVisible(true);
    // Each swipe starts and ends on the price, from x 100 to 190, so leaving the button isn't what
    // stops it. The five last 2 s in all, and the short one follows 0.4 s later. It would pay if
    // the swipes weren't counted as reading on.
    for (int i = 0; i < 5; ++i)
        swipe({90, 0});
    swipe({9, 0}); // a short one is a tap
    EXPECT_EQ(paid, 0);
    EXPECT_EQ(BuyAfter(2.1s), 1);
}

TEST(ButtonTest, EveryFingerIsAThumb)
{
    QQuickWindow window;
    window.resize(390, 844);
    Button answer(window.contentItem());
    answer.setSize({390, 844});
    answer.setProperty("meaning", Button::Offer);
    answer.setVisible(false);
    const QPointF edge(10, 500), left(100, 700), right(280, 700);
    // Finger 1 rests at the edge all the time while finger 2 taps on the left, so the tap has to
    // be kept from a finger that isn't the first. At 1,001,500 the left place is refused and the
    // right one, 180 pixels away, is free. The left is free again 1500 ms after its press, which
    // is what an Offer asks for.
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
    // With 20 pixels it is lower than 42, so it takes 11 more above and below, from 89 to 131: a
    // tap at 90 meets it, one at 88 doesn't. Its width of 60 is enough, so nothing is added at the
    // sides.
    small.setSize({60, 20});
    // It starts 5 pixels below the small one. At 123 the tap is in the gap and goes to the small
    // one; at 127 it lies on this one, which comes before the other's margin.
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
    // On a page that is turned by tapping, the margin belongs to the page: 90 is above the small
    // button's own edge.
    panel.setProperty("turnsPages", true);
    EXPECT_EQ(TakerAt(window, {102, 90}), &panel);
}

TEST(ButtonTest, WhatCantBeSeenTakesNoTap)
{
    QQuickWindow window;
    window.resize(390, 844);
    QQuickItem page(window.contentItem());
    Button button(&page);
    button.setSize({100, 100});
    int taps = 0;
    const auto tapping = button.Clicked.Subscribe([&] { ++taps; });
    // The opacity is set on the parent, so the button has to heed what it inherits. Only the tap
    // at 0.3 counts.
    for (const double opacity : {0., 0.04, 0.3}) {
        page.setOpacity(opacity);
        Tap(window, {50, 50});
    }
    EXPECT_EQ(taps, 1);
}

TEST(ButtonTest, AFingerThatIsLiftedFarAwayHasNotTapped)
{
    QQuickWindow window;
    window.resize(390, 844); // where a thumb scatters by 48 pixels
    Button wide(window.contentItem());
    wide.setSize({390, 100});
    int taps = 0;
    const auto tapping = wide.Clicked.Subscribe([&] { ++taps; });
    // Both releases are still on the wide button. The first is 40 pixels from the press, within
    // the 48, and counts; the second is 120 away and doesn't.
    for (const double x : {60., 140.}) {
        SendMouse(window, QEvent::MouseButtonPress, {20, 50});
        SendMouse(window, QEvent::MouseButtonRelease, {x, 50}); // no movement was told
    }
    EXPECT_EQ(taps, 1);
}

TEST(ButtonTest, WhoDrawsAListAlongDoesNotTap)
{
    QQuickWindow window;
    window.resize(390, 844);
    Button answer(window.contentItem());
    answer.setSize({200, 200});
    answer.setProperty("meaning", Button::Answer);
    answer.setVisible(false);
    int given = 0;
    const auto giving = answer.Clicked.Subscribe([&] { ++given; });
    SendMouse(window, QEvent::MouseButtonPress, {100, 190}, 60'000);
    SendMouse(window, QEvent::MouseButtonRelease, {100, 90}, 60'300);
    answer.setVisible(true);
    // Only 300 ms after the finger was lifted and where it had gone down. Had the pull of 100
    // pixels counted as a tap, an Answer would be refused here.
    Tap(window, {100, 190}, 60'600);
    EXPECT_EQ(given, 1);
}

} // namespace Code
