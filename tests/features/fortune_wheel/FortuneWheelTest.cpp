/*
 * Plays the fortune wheel against the test server, mostly through a view without looks. A test
 * tells the server its prizes, prices, faults or clock, opens the wheel, spins, and compares what
 * the diary noted with what the player should have seen. The number of spins at the server shows
 * whether a turn was really asked for, and the balance whether it was paid. Two fixtures without
 * the bare view play the real screen by script instead.
 */
#include "characters/IOutfitContainerService.h"
#include "economy/ICurrencyService.h"
#include "economy/purchases/PurchaseFollowUps.h"
#include "features/fortune_wheel/FortuneWheelServerService.h"
#include "tests/features/fortune_wheel/WheelGame.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/parts/BlinkView.h"

using namespace Code;
using namespace testing;

namespace {

constexpr auto One = FortuneWheelSpinType::One, Five = FortuneWheelSpinType::Five;

struct FortuneWheelTest : WheelGame
{
    // The balance of the currency service; what the wheel shows can differ from it, as with a gift
    // not yet taken.
    int Donuts() { return Get<ICurrencyService>().hardCurrencyProperty(); }
    bool DoesWheelCall() { return Get<IFortuneViewNotification>().IsNotificationEnabled(); }
    // Empties the diary as it reads it, so each call tells only what came since the last one.
    // Calls with an unused result are there to drop earlier entries.
    std::string Seen() { return std::exchange(diary.seen, {}).join(", ").toStdString(); }
    void Tell(const QString& command) { game->Server().Control(command); }
};

struct WheelWithLooksTest : GameTest
{
};

} // namespace

TEST_F(FortuneWheelTest, TheFirstSpinOfADayIsFreeAndTheWheelCallsForIt)
{
    ASSERT_TRUE(Until([this] { return DoesWheelCall(); }));
    ASSERT_TRUE(Open());
    EXPECT_FALSE(DoesWheelCall());
    // The whole struct is compared, so what isn't named must have its default: no five spins and
    // no way to add more while the free spin is there.
    const FortuneWheelControls free{.SpinOnce = true, .IsFree = true, .PriceFive = 45, .Exit = true, .Info = true};
    EXPECT_EQ(wheel->controls, free);
    EXPECT_EQ(wheel->box.size(), 4u);
    EXPECT_EQ(wheel->rage, 0);
    EXPECT_TRUE(Until([this] { return wheel->hasCharacters; }));

    Tell("prize donuts 20");
    ASSERT_TRUE(Spin());
    EXPECT_EQ(Seen(), "turn 4, donut 20");
    // The player had 100; the free spin takes nothing and the prize adds 20.
    EXPECT_EQ(wheel->donuts, 120);
    const FortuneWheelControls paid{.SpinOnce = true,
        .Spin5Times = true,
        .PriceOne = 10,
        .PriceFive = 45,
        .Exit = true,
        .AddMore = true,
        .Info = true};
    EXPECT_EQ(wheel->controls, paid);

    wheel->ExitClicked();
    Pass(1s);
    EXPECT_FALSE(wheel);
    EXPECT_EQ(Get<IFortuneService>().FortuneWheelWidget(), nullptr);
    ASSERT_TRUE(Play("restart\nenter\nwait 3"));
    EXPECT_FALSE(DoesWheelCall());
    // 86400 seconds are one day, after which the next free spin is due.
    Tell("clock 86400");
    ASSERT_TRUE(Play("restart\nenter\nwait 3"));
    EXPECT_TRUE(DoesWheelCall());

    ASSERT_TRUE(Open());
    // Two days back. A spin that now seems to lie in the future must not keep the wheel from
    // calling.
    Tell("clock -172800"); // it was ahead
    ASSERT_TRUE(Play("restart\nenter\nwait 3"));
    EXPECT_TRUE(DoesWheelCall());
}

TEST_F(FortuneWheelTest, WhatIsCalledFreeCostsNothingAlsoAfterASpinOnAnotherDevice)
{
    ASSERT_TRUE(Open());
    // Goes past the wheel, which therefore still offers a free spin that is already used up.
    Wait(Get<FortuneWheelServerService>().SpinFortuneWheelAsync(One)); // as that device would
    ASSERT_TRUE(Spin());
    // The only spin is the one from the other device. The tap has turned nothing and only
    // corrected the price to 10.
    EXPECT_EQ(Spins(), 1);
    EXPECT_EQ(Seen(), "");
    EXPECT_FALSE(wheel->controls.IsFree);
    EXPECT_EQ(wheel->controls.PriceOne, 10);
}

TEST_F(FortuneWheelTest, WhatHasBecomeDearerIsntPaidBeforeItWasRead)
{
    Tell("balance donuts 1000");
    // Uses up the free spin, as only paid ones have a price that can rise.
    ASSERT_TRUE(Open() && Spin());
    for (const auto& [type, turns, price] : {std::tuple(One, 1, 12), std::tuple(Five, 5, 60)}) {
        SCOPED_TRACE(turns);
        const int spins = Spins(), donuts = wheel->donuts;
        Seen();
        // Changed while the wheel is open, so it still shows the old price when it is tapped.
        Tell(QString("spinprice %1 %2").arg(turns).arg(price));
        // The first tap only brings the new price to the player; it takes a second one, below, to
        // pay it.
        ASSERT_TRUE(Spin(type));
        EXPECT_EQ(Seen(), "PriceChanged");
        EXPECT_EQ(Spins(), spins);
        EXPECT_EQ(type == One ? wheel->controls.PriceOne : wheel->controls.PriceFive, price);
        // Unknown prizes add no donuts, so the balance falls by exactly the price.
        Tell("prize unknown unknown unknown unknown unknown");
        ASSERT_TRUE(Spin(type));
        EXPECT_EQ(Spins(), spins + 1);
        EXPECT_EQ(wheel->donuts, donuts - price);
    }
}

using SeenWheelTest = GameTest;

TEST_F(SeenWheelTest, WhoComesBackToItReadsWhatATurnCostsByNow)
{
    EXPECT_TRUE(
        Play(ComeIn + "server prize coffee 1 coffee 1\ntap Колесо\ntap spinFree\nsee takeReward\ntap takeReward\n"
                      "see spinFive\nwait 1\nserver spinprice 1 25\naway 3\nsee 1 раз за 25"));
}

// Whatever the server gives is shown, in one turn for all, and the balance is the server's.
TEST_F(FortuneWheelTest, EveryPrizeIsHandedOver)
{
    // The order matters, as won outfits stay won. The fifth case wins 6 and takes 9, the first on
    // offer; the sixth can then offer only 10 and 11, and after 10 is taken, 11 alone. Unknown
    // prizes are told last, as SpinCounted, and an empty answer doesn't turn the wheel at all.
    const struct
    {
        const char* prizes;
        FortuneWheelSpinType spin;
        const char* seen;
    } cases[] = {
        {"coffee 2", One, "turn 6, coffee 2"},
        {"donuts 7", One, "turn 1, donut 7"}, // no sector says so
        {"unknown", One, "turn -1, SpinCounted"},
        {"empty", One, "SpinCounted"},
        {"donuts 5 choice stars 3 outfit coffee 1", Five,
            "turn 0, choose 9 10 11, donut 5, star 3, outfit 6, coffee 1"}, // not what has just been won
        {"choice choice unknown stars 3 stars 3", Five, "turn 0, choose 10 11, choose 11, star 3, star 3, SpinCounted"},
    };
    Tell("balance donuts 1000");
    ASSERT_TRUE(Open());
    for (const auto& one : cases) {
        SCOPED_TRACE(one.prizes);
        Tell(QString("prize ") + one.prizes);
        ASSERT_TRUE(Spin(one.spin)) << Seen();
        EXPECT_EQ(Seen(), one.seen);
        EXPECT_EQ(wheel->donuts, Donuts());
    }
}

TEST_F(FortuneWheelTest, WhateverBecomesOfASpinItIsSentOnceAndTheWheelIsReadyAgain)
{
    // After the first three the spin has not counted, and the player may try later. In the other
    // four the server has carried it out and only the answer was lost, cut, unreadable or too
    // late, so the player hears that it counted.
    const struct
    {
        const char* fault;
        const char* seen;
    } cases[] = {
        {"502", "TryLater"},
        {"silence", "TryLater"},
        {"400", "TryLater"},
        {"hangup", "SpinCounted"},
        {"half", "SpinCounted"},
        {"badjson", "SpinCounted"},
        {"late lasts 30", "SpinCounted"},
    };
    Tell("balance donuts 1000");
    ASSERT_TRUE(Open());
    for (const auto& one : cases) {
        SCOPED_TRACE(one.fault);
        Tell(QString("fault fortune/spin ") + one.fault);
        const int before = Spins();
        wheel->SpinClicked(One);
        EXPECT_TRUE(Until([this] { return wheel->controls.Exit; }, 100ms));
        ASSERT_TRUE(IsReady());
        // Leaves time for a second request or a second message, neither of which may come.
        Pass(2s);
        EXPECT_EQ(Seen(), one.seen);
        // A lost answer must not make the client send the spin again by itself, since that could
        // be paid twice.
        EXPECT_EQ(Spins(), before + 1);
        EXPECT_EQ(wheel->donuts, Donuts());
        Tell("faults off");
    }
}

// The server has let it wait, and carries it out when the player has heard that it failed.
TEST_F(FortuneWheelTest, ASpinThatCountsAtLastIsToldBeforeAnotherIsPaid)
{
    ASSERT_TRUE(Open() && Spin());
    Seen();
    // The wheel can be ready before the message is there, so the diary is waited for as well.
    const auto spinAgain = [this] {
        ASSERT_TRUE(Spin());
        EXPECT_TRUE(Until([this] { return !diary.seen.empty(); }));
    };
    Tell("fault fortune/spin silence");
    spinAgain();
    EXPECT_EQ(Seen(), "TryLater");
    // Carries out at the server the spin that had seemed to fail.
    Wait(Get<FortuneWheelServerService>().SpinFortuneWheelAsync(One)); // the same, at last
    const int spins = Spins();
    // This tap finds the earlier spin counted and only tells so; the number of spins stays as it
    // was. The tap after it spins again.
    spinAgain();
    EXPECT_EQ(Seen(), "SpinCounted");
    EXPECT_EQ(Spins(), spins);
    spinAgain();
    EXPECT_EQ(Spins(), spins + 1);
}

TEST_F(FortuneWheelTest, WithoutAServerThePlayerCanLeaveAndLaterGoOn)
{
    Tell("stop");
    Get<IFortuneService>().ShowFortuneWidget();
    Pass(15s);
    EXPECT_FALSE(wheel);
    EXPECT_EQ(Seen(), "TryLater");
    Tell("return");
    // Tried repeatedly, as the first attempts after the server's return may still fail.
    ASSERT_TRUE(Until([this] { return Open(); }));

    Tell("stop");
    // True here says that the wheel is ready again, not that it has turned.
    ASSERT_TRUE(Spin()) << "it can be tapped again";
    EXPECT_TRUE(wheel->controls.Exit);
    Tell("return");
    EXPECT_TRUE(Until([this] { return Spin() && Spins() > 0; }));
}

TEST_F(FortuneWheelTest, WhoComesBackFindsItAsItWasWhileTheServerIsAsked)
{
    Tell("balance donuts 1000");
    ASSERT_TRUE(Open() && Spin());
    Seen();
    // Starts the refresh that follows a return and looks at the controls every 50 ms until the
    // time is up: no lock, busy sign or changed price may show, not even for a moment.
    const auto comeBack = [this](const QString& fault, Seconds time) {
        Tell("fault / " + fault + " times 0");
        Forget(Get<PurchaseFollowUps>().Refresh({}));
        const auto ready = wheel->controls;
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end;) {
            Pass(50ms);
            EXPECT_EQ(wheel->controls, ready);
        }
        Tell("faults off");
    };
    comeBack("silence", 20s);
    EXPECT_EQ(Seen(), "") << "nobody has asked";
    // The answers take 1 second but only half of it is waited for, so the spin below starts while
    // they may still be out.
    comeBack("late lasts 1", 0.5s);
    const int spins = Spins();
    ASSERT_TRUE(Spin());
    EXPECT_EQ(Spins(), spins + 1);
}

TEST_F(FortuneWheelTest, WithoutItsListOfOutfitsItGoesOnWithTheLastOne)
{
    ASSERT_TRUE(Open());
    // The list was read when the wheel opened; only reading it again fails.
    Tell("fault ActualWheelBox 500 times 0");
    EXPECT_TRUE(Spin());
}

TEST_F(FortuneWheelTest, ItSaysThatAllOutfitsAreWonOnlyWhenItKnowsThem)
{
    // Set before the restart, so that this run of the game has never had the list. An empty box
    // must then not be taken for one that has been won.
    Tell("fault ActualWheelBox 500 times 0");
    ASSERT_TRUE(Play("restart\nenter") && Open());
    EXPECT_TRUE(wheel->box.empty());
    EXPECT_FALSE(wheel->isBoxWon);
    Tell("prize donuts 20");
    EXPECT_TRUE(Spin()) << "it turns all the same";
    EXPECT_FALSE(wheel->isBoxWon);

    Tell("faults off");
    // A spin reads the list again, which now brings the four outfits.
    ASSERT_TRUE(Spin());
    EXPECT_EQ(wheel->box.size(), 4u);
    // With each outfit owned, the box is empty for a known reason, and only now may the wheel say
    // so.
    for (const auto& outfit : wheel->box)
        Tell(QString("outfit %1").arg(outfit->Id));
    ASSERT_TRUE(Spin());
    EXPECT_TRUE(wheel->box.empty());
    EXPECT_TRUE(wheel->isBoxWon);
}

TEST_F(FortuneWheelTest, MarksAreAnnouncedOnceAndPaidOnce)
{
    // The server's count is set just before or on a mark: 24 + 1 reaches 25, 55 + 5 reaches 60,
    // and 99 + 1 reaches 100. After 100 the marks begin again, so 120 + 5 is announced as 25.
    // Starting on 25 announces nothing a second time. The last case gives outfit 9 because 6 was
    // won at 100.
    const struct
    {
        int turns;
        FortuneWheelSpinType spin;
        const char* seen;
    } cases[] = {
        {24, One, "turn 5, star 10, mark 25, donut 40, star 10"},
        {25, One, "turn 5, star 10"},
        {55, Five, "turn 5, star 10, star 10, star 10, star 10, star 10, mark 60, donut 100, star 30"},
        {99, One, "mark 100, turn 0, outfit 6"},
        {120, Five, "turn 5, star 10, star 10, star 10, star 10, star 10, mark 25, donut 40, star 10"},
        {199, One, "mark 100, turn 0, outfit 9"},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.turns);
        Tell(QString("turns %1").arg(one.turns));
        Tell("balance donuts 1000");
        ASSERT_TRUE(Open());
        // On the spin that reaches 100 the mark itself decides the prize, so none is set.
        if (one.turns % 100 != 99)
            Tell("prize stars 10 stars 10 stars 10 stars 10 stars 10");
        const int before = wheel->donuts;
        ASSERT_TRUE(Spin(one.spin));
        const auto seen = Seen();
        EXPECT_EQ(seen, one.seen);
        // Reads the mark's donuts out of the expected text: "mark 25, donut 40, star 10" gives 40.
        // A mark with an outfit has no such part and gives 0.
        const int gift = QString::fromStdString(seen).contains("mark")
                             ? QString(one.seen).section("donut ", 1).section(",", 0, 0).toInt()
                             : 0;
        // Only the first case has the free spin of the day.
        const int price = one.turns == 24 ? 0 : one.spin == Five ? 45 : 10;
        // With 55 turns that makes 1000 - 45 + 100 = 1055.
        EXPECT_EQ(wheel->donuts, before - price + gift);
        wheel->ExitClicked();
        Pass(1s);
    }
}

TEST_F(FortuneWheelTest, WhoHasTooFewDonutsIsLedToTheStoreOnce)
{
    ASSERT_TRUE(Open() && Spin());
    // One donut short of the price of 10; the wheel is opened again so that it reads this balance.
    Tell("balance donuts 9");
    wheel->ExitClicked();
    Pass(1s);
    ASSERT_TRUE(Open());
    // Impatient taps: only the first may start anything, hence a Busy of 1 and not 5.
    for (int i = 0; i < 5; ++i)
        wheel->SpinClicked(One);
    EXPECT_EQ(wheel->controls.Busy, 1);
    EXPECT_FALSE(wheel->controls.Info); // it would still be open when the wheel turns
    Pass(5s);
    // The free spin and one refused request. The refusal closes the wheel and opens the store.
    EXPECT_EQ(Spins(), 2);
    EXPECT_FALSE(wheel);
    EXPECT_TRUE(Play("see StoreScreen"));
}

// The game ends before an outfit was chosen; the server fails when it is.
TEST_F(FortuneWheelTest, AChoiceStaysOpenUntilItIsMade)
{
    Tell("balance donuts 1000");
    // Lets the player think for an hour, so that the game is killed while the choice is on show
    // and unanswered. The fresh diary then also brings back the usual second of thinking.
    const auto leaveBeforeChoosing = [this](const char* choice, FortuneWheelSpinType spin = One) {
        Tell("prize choice");
        diary.thinks = 1h;
        wheel->SpinClicked(spin);
        ASSERT_TRUE(Until([&] { return diary.seen.contains(choice); }));
        ASSERT_TRUE(Play("kill\nenter"));
        diary = {};
    };
    ASSERT_TRUE(Open());
    leaveBeforeChoosing("choose 6 9 10 11");

    Tell("fault select_image 502");
    // The first offer can't be closed and is answered, which fails; the second can, and is closed.
    // The choice therefore stays open while the wheel is spun below.
    diary.closesRewards = true; // which it can't be, before choosing has failed
    ASSERT_TRUE(Open());
    EXPECT_EQ(Seen(), "choose 6 9 10 11, TryLater, choose 6 9 10 11");
    Tell("prize donuts 20");
    ASSERT_TRUE(Spin());
    EXPECT_EQ(Seen(), "turn 4, donut 20") << "it can be turned all the same";
    wheel->ExitClicked();
    Pass(1s);

    diary = {};
    Tell("fault select_image hangup"); // it is chosen, but nobody says so
    ASSERT_TRUE(Open());
    // No second offer and no message: the client has found out for itself that 6 was chosen, as
    // the wardrobe and the box confirm.
    EXPECT_EQ(Seen(), "choose 6 9 10 11");
    EXPECT_TRUE(Get<IOutfitContainerService>().IsPurchased(6));
    EXPECT_EQ(wheel->box.size(), 3u);

    leaveBeforeChoosing("choose 9 10 11");
    ASSERT_TRUE(Open());
    EXPECT_EQ(Seen(), "choose 9 10 11") << "they know that it has counted";
    // Of five prizes only the choice is offered again after the kill; the others were never shown,
    // so the player is told that the spin counted.
    leaveBeforeChoosing("choose 10 11", Five);
    ASSERT_TRUE(Open());
    EXPECT_EQ(Seen(), "choose 10 11, SpinCounted") << "there were other prizes";
}

TEST_F(FortuneWheelTest, ARefusedChoiceIsNoLostConnection)
{
    ASSERT_TRUE(Open());
    Tell("prize choice");
    // Long enough for another device to choose first, as it does below.
    diary.thinks = 10s;
    wheel->SpinClicked(One);
    ASSERT_TRUE(Until([&] { return diary.seen.contains("choose 6 9 10 11"); }));
    Wait(Get<FortuneWheelServerService>().SelectAsync(9)); // as another device would
    ASSERT_TRUE(IsReady());
    // The server has answered, so the player reads of a refusal and not of a bad connection. The
    // box has lost 9, which was chosen elsewhere, and not 6.
    EXPECT_EQ(Seen(), "turn 0, choose 6 9 10 11, ChoiceRefused");
    EXPECT_EQ(wheel->box.size(), 3u);
}

// The player has just come back: what is read for them then doesn't know of the turn.
TEST_F(FortuneWheelTest, ATurnRightAfterAReturnIsKnownToHaveCounted)
{
    Tell("balance donuts 1000");
    ASSERT_TRUE(Open() && Spin());
    Seen();
    // Holds back the answer to the refresh below, so that the spin starts while it is on its way.
    Tell("fault account/get late lasts 1");
    Tell("fault fortune/spin hangup");
    Forget(Get<PurchaseFollowUps>().Refresh({}));
    // Makes sure the refresh has been sent before the spin; its answer must not serve as proof
    // that the spin didn't count.
    Pass(200ms);
    ASSERT_TRUE(Spin());
    EXPECT_EQ(Seen(), "SpinCounted");
    EXPECT_EQ(wheel->donuts, Donuts());
}

TEST_F(FortuneWheelTest, ATurnOnAnotherDeviceIsntTakenForTheOneThatFailedHere)
{
    Tell("balance donuts 1000");
    ASSERT_TRUE(Open() && Spin());
    Seen();
    // Raises the server's count by one without this wheel knowing. When its own spin then fails,
    // that rise must not be read as its success.
    Wait(Get<FortuneWheelServerService>().SpinFortuneWheelAsync(One)); // as that device would
    Tell("fault fortune/spin 502");
    ASSERT_TRUE(Spin());
    Pass(2s);
    EXPECT_EQ(Seen(), "TryLater");
}

TEST_F(FortuneWheelTest, NobodyChoosesWhatCantBeWorn)
{
    ASSERT_TRUE(Open());
    Tell("prize choice");
    // Without the outfit data there is nothing to try on, so the choice is put off with a message
    // and comes back on the next visit.
    Tell("fault Data/outfits 404 times 0");
    ASSERT_TRUE(Spin());
    EXPECT_EQ(Seen(), "turn 0, TryLater");
    wheel->ExitClicked();
    Pass(1s);
    Tell("faults off");
    ASSERT_TRUE(Open());
    EXPECT_EQ(Seen(), "choose 6 9 10 11");
}

TEST_F(FortuneWheelTest, WhoeverChoosesWaitsForASilentServerBeneathACoverAndNotForLong)
{
    const auto isCovered = [this] {
        return FindItem<SimpleLoadingScreenContainer>(*game->Running().Window().contentItem());
    };
    ASSERT_TRUE(Open());
    Tell("prize choice");
    Tell("fault Data/outfits silence times 0");
    wheel->SpinClicked(One);
    // The wait for the outfit data must show as a cover, or the wheel would seem stuck.
    ASSERT_TRUE(Until(isCovered));
    // The cover has to go within 5.5 seconds although the server stays silent; the choice is then
    // offered all the same.
    EXPECT_TRUE(Until([&] { return !isCovered(); }, 5.5s));
    EXPECT_EQ(Seen(), "turn 0, choose 6 9 10 11");
}

TEST_F(FortuneWheelTest, APurchaseDuringASpinCountsWhenTheWheelIsReady)
{
    Tell("balance donuts 20");
    ASSERT_TRUE(Open() && Spin());
    Seen();
    // The first spin was free, so this one is paid; 2 seconds later the wheel is still turning.
    wheel->SpinClicked(One);
    Pass(2s);
    Tell("balance donuts 500");
    Forget(Get<PurchaseFollowUps>().Refresh({}));
    Pass(1s);
    // The new balance must not unlock the wheel in the middle of a turn.
    EXPECT_FALSE(wheel->controls.SpinOnce);
    ASSERT_TRUE(IsReady());
    EXPECT_EQ(wheel->donuts, 500);
}

// They see it come when they take it.
TEST_F(FortuneWheelTest, TheDaysGiftIsLeftOutUntilThePlayerHasTakenIt)
{
    ASSERT_TRUE(Open() && Spin());
    const int donuts = wheel->donuts;
    Tell("clock 86400");
    ASSERT_TRUE(Play("away 3\nsee DailyBonusWidget\nwait 3"));
    // The service already counts the gift of 1 donut, while the wheel leaves it out until it is
    // taken.
    EXPECT_EQ(Donuts(), donuts + 1);
    EXPECT_EQ(wheel->donuts, donuts);
    Tell("prize donuts 20");
    ASSERT_TRUE(Spin());
    // The clock has moved on a day, so this spin is free and the balance grows by the full prize.
    EXPECT_EQ(wheel->donuts, donuts + 20);
    ASSERT_TRUE(Play("tap takeGift\ngone DailyBonusWidget\nwait 1"));
    // The 20 won and the 1 from the gift.
    EXPECT_EQ(wheel->donuts, donuts + 21);
}

TEST_F(FortuneWheelTest, WhoPaysWithAPartOfThatGiftSeesNoLessThanNothing)
{
    ASSERT_TRUE(Open());
    Tell("clock 86400");
    ASSERT_TRUE(Play("away 3\nsee DailyBonusWidget\nwait 3"));
    // Uses the new day's free spin, so that the next one has to be paid.
    ASSERT_TRUE(Spin());
    Tell("balance donuts 10");
    Forget(Get<PurchaseFollowUps>().Refresh({}));
    Pass(1s);
    // 10 at the server less the gift of 1 that the player hasn't taken yet.
    EXPECT_EQ(wheel->donuts, 9);
    Seen();
    // Until the new balance is there, the wheel has to work out by itself what is left.
    Tell("fault account/get late lasts 1"); // the new balance comes while the wheel turns
    wheel->SpinClicked(One);
    ASSERT_TRUE(Until([this] { return !diary.seen.empty(); }));
    // The server has the 10 for the price, but the wheel shows 9; 9 - 10 would be -1, so it stops
    // at 0.
    EXPECT_EQ(wheel->donuts, 0);
}

TEST_F(FortuneWheelTest, TheDiscShowsWhatTheServerGives)
{
    Tell("balance donuts 1000");
    ASSERT_TRUE(Open());
    // Sector 0 is put in beforehand, as the spins below aren't expected to land on it. With n
    // sectors there are n - 1 spins, so each must bring a sector that hasn't come before.
    std::set<int> sectors{0};
    for (size_t i = 1; i < FortuneWheelSectors.size(); ++i) {
        ASSERT_TRUE(Spin());
        // "turn 4" gives 4, the place in the table whose count must also end the reward's entry.
        const auto turn = diary.seen[0].section(' ', 1).toInt();
        const auto& [type, count] = FortuneWheelSectors.at(turn);
        EXPECT_TRUE(diary.seen[1].endsWith(QString(" %1").arg(count))) << Seen();
        sectors.insert(turn);
        diary.seen.clear();
    }
    EXPECT_EQ(sectors.size(), FortuneWheelSectors.size()) << "a sector that never comes";
}

TEST_F(WheelWithLooksTest, ManyVisitsToTheWheelLeaveNothingBehind)
{
    ASSERT_TRUE(Play("enter"));
    const auto visit = [this] {
        EXPECT_TRUE(Play("tap Колесо\nsee spinFree\ntap leaveWheel\ngone FortuneWheelWidget\nwait 3"));
        return Memory();
    };
    // Not measured, because the first visit also loads what is rightly kept.
    visit();
    const auto first = visit();
    for (int i = 0; i < 8; ++i)
        visit();
    // Compared with the second visit: nine more together must stay below the limit, which even a
    // single wheel left behind would exceed.
    EXPECT_LT(visit(), first + 500'000) << "one wheel is more";
}
