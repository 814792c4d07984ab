#include "economy/ICurrencyService.h"
#include "platform/Layout.h"
#include "story/widgets/choices/ChooseWidget.h"
#include "tests/platform/Tap.h"
#include "tests/support/GameTest.h"
#include "tests/support/Setting.h"

#include <random>

namespace Code {

// Whoever only taps on and on, roughly in a rhythm, up to 6 mm beside the place where a thumb lies or 8 to 15 mm from
// its last tap: with one thumb, with two in turns, or beside a finger that rests somewhere, in the window of a phone or
// of a tablet. Sixty seeds in a row are all of these.
struct ScatteredThumbsTest : GameTest
{
    void Begin(int seed)
    {
        random.seed(unsigned(seed));
        pace = std::array{0.3s, 0.5s, 0.8s, 1.1s, 1.4s}[seed % 5];
        hands = std::array{OneThumb, InTurns, BesideARestingFinger}[seed % 3];
        isWandering = seed % 2;
        const auto size = seed / 2 % 2 ? QSize(1080, 1920) : QSize(390, 844);
        ASSERT_TRUE(Play(QString("size %1 %2\nwait 1").arg(size.width()).arg(size.height())));
        resting = {Between(0, 3), Between(0.3, 0.6) * window().height()};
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
        std::array lies{thumb, other};
        const auto begin = loop.RealTime() + pace;
        for (int taps = 0; taps * pace < time; ++taps) {
            Pass(std::max(Seconds(), begin + pace * (taps + Between(-0.125, 0.125)) - loop.RealTime()));
            const int turn = hands == InTurns ? taps % 2 : 0;
            const auto place = Beside(lies[turn], turn ? other : thumb);
            TapOnce(place);
            tapped.push_back(place);
            if (isWandering)
                lies[turn] = place;
        }
    }
    // Not far from where it began.
    QPointF Beside(QPointF last, QPointF first)
    {
        const double millimetre = Millimetre(window());
        while (true) {
            const double away = isWandering ? Between(8, 15) : Between(0, 6), towards = Between(0, 2 * M_PI);
            const auto place = last + away * millimetre * QPointF(std::cos(towards), std::sin(towards));
            if (QLineF(place, first).length() < 20 * millimetre)
                return place;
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
        tell(QEventPoint::Pressed);
        Pass(60ms);
        tell(QEventPoint::Released);
    }
    QPointF Somewhere(double left, double top, double width, double height)
    {
        return {Between(left, left + width) * window().width(), Between(top, top + height) * window().height()};
    }
    double Between(double from, double to) { return std::uniform_real_distribution(from, to)(random); }
    // Of what has this name or shows this text.
    QRectF PlaceOf(const QString& what)
    {
        const auto* item = Find(*window().contentItem(), what);
        return item ? item->mapRectToScene(item->boundingRect()) : QRectF();
    }
    static const QQuickItem* Find(const QQuickItem& within, const QString& what)
    {
        for (const auto* child : within.childItems()) {
            const bool isIt = child->objectName() == what || child->property("text") == what;
            if (const auto* found = !child->isVisible() ? nullptr : isIt ? child : Find(*child, what))
                return found;
        }
        return nullptr;
    }
    void Pass(Seconds time) { Wait(DelayRealtime(time)); }
    QQuickWindow& window() { return game->Running().Window(); }
    quint64 Now() const { return quint64(loop.RealTime() / 1ms); }
    int Donuts() { return Get<ICurrencyService>().hardCurrencyProperty(); }
    int Stars() { return Get<ICurrencyService>().trophyCurrencyProperty(); }

    // Where slides ask for a gown, for make-up and for a mask that cost.
    const QString InThirdChapter =
        "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nslide 101087\nwait 15\ntap story\n"
        "tap Забрать\nsee +3\ntap continue\ntap beginChapter\ntap close\nsee phrase\nslide 102070\nwait 15\n"
        "tap story\ntap notNow\ngone RatingWidget\nsee +3\ntap continue\ntap beginChapter\nsee phrase\n";
    // Thumbs that wander may have opened anything.
    const QString ComeAgain = "size 540 960\nrestart\n" + InMenu;
    std::mt19937 random;
    Seconds pace{};
    enum
    {
        OneThumb,
        InTurns,
        BesideARestingFinger
    } hands{};
    bool isWandering = false;
    QPointF resting;
    std::vector<QPointF> tapped;
};

// Whoever moves to an answer then, or pauses, needs one tap. QUESTIONS=1800 for thirty of each kind, QUESTION=17
// QUESTIONS=1 for one again.
TEST_F(ScatteredThumbsTest, ReadOnAndPayForNoAnswer)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n"));
    const int first = Setting("QUESTION", 0);
    for (int seed = first; seed < first + Setting("QUESTIONS", 10) && !HasFailure(); ++seed) {
        SCOPED_TRACE("QUESTION=" + std::to_string(seed));
        Begin(seed);
        ASSERT_TRUE(Play("slide 101051\nwait 2"));
        TapOnAndOn(Somewhere(0.1, 0.6, 0.8, 0.3), Somewhere(0.1, 0.6, 0.8, 0.3), 10s);
        EXPECT_GE(Donuts(), 100); // those who wander may have bought some
        const int had = Donuts();
        const auto* first = FindItem<ChooseWidget>(*window().contentItem());
        if (!isWandering && first) { // else they have answered, which costs nothing
            const auto answer = first->mapRectToScene(first->boundingRect());
            const double near = 8 * Millimetre(window());
            const bool isNear = std::ranges::any_of(tapped,
                [&](QPointF tap) { return answer.contains(tap) || QLineF(tap, answer.center()).length() < near; });
            Pass(isNear ? 1s : 100ms); // nobody gets there sooner
            TapOnce(answer.center());
            EXPECT_TRUE(Play("gone 15"));
            EXPECT_EQ(Donuts(), had);
        }
        End();
    }
}

// The wardrobe opens under them. PIECES=600 for ten of each kind, PIECE=17 PIECES=1 for one again.
TEST_F(ScatteredThumbsTest, ReadOnAndWearNothingThatCosts)
{
    ASSERT_TRUE(Play(ComeIn + "server balance donuts 300\nserver balance stars 300\naway 1\n" + InThirdChapter));
    const int first = Setting("PIECE", 0);
    for (int seed = first; seed < first + Setting("PIECES", 6) && !HasFailure(); ++seed) {
        SCOPED_TRACE("PIECE=" + std::to_string(seed));
        Begin(seed);
        ASSERT_TRUE(Play("slide 103009\nwait 2"));
        const int had = Donuts() + Stars();
        TapOnAndOn(Somewhere(0.1, 0.9, 0.8, 0.05), Somewhere(0.1, 0.9, 0.8, 0.05), 12s);
        Pass(1s);
        EXPECT_EQ(Donuts() + Stars(), had);
        End();
    }
}

// The first tap is meant, and the prize is taken. WHEEL_TURNS=1800 for thirty of each kind, WHEEL_TURN=17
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
        ASSERT_TRUE(Play(ComeAgain + "tap Колесо\nsee spinOnce"));
        Begin(seed);
        Pass(3s);
        const int before = Donuts();
        TapOnce(PlaceOf("spinOnce").center());
        TapOnAndOn(PlaceOf("spinOnce").center(), PlaceOf("spinFive").center(), 15s);
        EXPECT_EQ(Donuts(), before - 10);
        End();
    }
}

// A question with a price comes up under them. BARGAINS=600 for ten of each kind, BARGAIN=17 BARGAINS=1 for one again.
TEST_F(ScatteredThumbsTest, BuyNeitherSavesNorOutfits)
{
    const struct
    {
        const char *way, *offer, *price;
        QPointF beside; // where nothing is, in millimetres
    } cases[] = {
        {"tap Все истории\ntap Фонарщица\ntap storyContent1\nsee slot2", "slot2", "primary", {0, -12}},
        {"tap tileOutfits\nsee outfit0_3buy", "outfit0_3buy", "PurchaseError.Buy", {12, 0}},
    };
    ASSERT_TRUE(Play(ComeIn + "server balance donuts 300\nserver balance stars 300\naway 1"));
    const int first = Setting("BARGAIN", 0);
    for (const auto& [way, offer, price, beside] : cases)
        for (int seed = first; seed < first + Setting("BARGAINS", 3) && !HasFailure(); ++seed) {
            SCOPED_TRACE(offer + (" BARGAIN=" + std::to_string(seed)));
            ASSERT_TRUE(Play(ComeAgain + way));
            Begin(seed);
            ASSERT_TRUE(Play(QString("tap %1\nsee %2\nwait 1").arg(offer, price)));
            const auto place = PlaceOf(price).center();
            ASSERT_TRUE(Play(QString("tap close\ngone ") + price));
            Pass(3s);
            TapOnce(PlaceOf(offer).center() + beside * Millimetre(window()));
            Pass(pace);
            TapOnce(PlaceOf(offer).center());
            TapOnAndOn(place, place, 8s);
            Pass(1s);
            EXPECT_EQ(Donuts(), 300);
            EXPECT_EQ(Stars(), 300);
            End();
        }
}

// Those who mean it: two seconds after their last page, or one after the price came up. BUYERS=20 for many more,
// BUYER=17 BUYERS=1 for one again.
struct BuyersTest : ScatteredThumbsTest
{
    void Buy(const QString& way, const QString& price, Seconds time = 1s)
    {
        SCOPED_TRACE(way.toStdString());
        ASSERT_TRUE(Play(way + "\nsee " + price));
        const auto seen = loop.RealTime();
        if (std::exchange(isScrolling, !isScrolling))
            Scroll();
        Pass(seen + time - loop.RealTime());
        const int had = Donuts() + Stars();
        TapOnce(PlaceOf(price).center());
        for (const auto end = loop.RealTime() + 10s; Donuts() + Stars() == had && loop.RealTime() < end;)
            Pass(200ms);
        EXPECT_LT(Donuts() + Stars(), had);
    }
    void Scroll()
    {
        const QPointF from(window().width() / 2., window().height() * 0.4), by(0, window().height() * 0.02);
        SendMouse(window(), QEvent::MouseButtonPress, from, Now());
        for (int step = 1; step <= 10; ++step) {
            Wait(NextFrame());
            SendMouse(window(), QEvent::MouseMove, from + step * by, Now());
        }
        SendMouse(window(), QEvent::MouseButtonRelease, from + 10 * by, Now());
    }

    bool isScrolling = false;
};

TEST_F(BuyersTest, PayAtOnceForOneThingAfterAnother)
{
    for (int seed = Setting("BUYER", 2); seed < Setting("BUYER", 2) + Setting("BUYERS", 1) && !HasFailure(); ++seed)
    { // with a finger that rests
        SCOPED_TRACE("buyer " + std::to_string(seed));
        BeginAnew();
        ASSERT_TRUE(Play(ComeIn + "server balance donuts 2000\nserver balance stars 1000\naway 1"));
        Begin(seed);
        ASSERT_TRUE(Play("size 540 960\ntap Все истории\ntap Фонарщица\ntap storyContent1\nsee slot2\nwait 3"));
        for (const int slot : {2, 3, 4}) {
            Buy(QString("tap slot%1").arg(slot), "primary");
            ASSERT_TRUE(Play("see Начать здесь\ntap close\ngone Начать здесь"));
        }
        Buy("tap play\ntap beginChapter\nsee phrase\nslide 101051\nwait 9\ntap story", "15", 2s);
        Buy("slide 101047\nsee takeItem\ntap nextItem\nwait 1\ntap nextItem\nsee 12", "takeItem");
        ASSERT_TRUE(Play("tap topPanel\ntap exit\nmenu\ntap tileOutfits"));
        for (const int card : {0, 1, 2})
            Buy(QString("tap outfit0_%1buy").arg(card), "PurchaseError.Buy");
        ASSERT_TRUE(
            Play("tap Истории\nserver prize" + QString(" coffee 1").repeated(4) + "\ntap Колесо\ntap spinFree"));
        for (int turn = 0; turn < 3; ++turn)
            Buy("tap takeReward", "spinOnce");
        End();
    }
}

TEST_F(BuyersTest, PayAtOnceForWhatTheyWear)
{
    for (int seed = Setting("BUYER", 2); seed < Setting("BUYER", 2) + Setting("BUYERS", 1) && !HasFailure(); ++seed) {
        SCOPED_TRACE("buyer " + std::to_string(seed));
        BeginAnew();
        ASSERT_TRUE(Play(ComeIn + "server balance donuts 300\nserver balance stars 300\naway 1"));
        Begin(seed);
        ASSERT_TRUE(Play("size 540 960\n" + InThirdChapter + "slide 103009\nwait 9"));
        constexpr Seconds outOfTheDark = 1.4s;
        Buy("tap story\nsee 25", "wear", 2s);
        Buy("see Искры\ntap nextItem\nsee 5", "wear");
        Buy("see 8", "wear", outOfTheDark);
        End();
    }
}

} // namespace Code
