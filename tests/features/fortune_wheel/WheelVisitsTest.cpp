/*
 * Plays random visits through the whole game, with a scripted evening that taps, waits and enters
 * again. Tap counts the turns asked for, while the view's diary keeps the turns and prizes seen.
 * When the evening has calmed down, PlayVisit opens the wheel once more and compares three
 * accounts: what was wanted, what was seen and what the server says.
 */
#include "economy/ICurrencyService.h"
#include "economy/NewDay.h"
#include "features/fortune_wheel/FortuneWheelServerService.h"
#include "tests/features/fortune_wheel/WheelGame.h"
#include "tests/support/RandomEvening.h"
#include "tests/support/Setting.h"

using namespace Code;

namespace {

struct WheelVisitsTest : WheelGame
{
    static constexpr int Donuts = 300;

    // Minutes pass: a few frames a second do.
    template <class T>
    T Wait(const Task<T>& task)
    {
        // Notices are closed here too, so they reach the diary during scripted waits. The base
        // class then only has to take the result of a finished task.
        for (; !task.IsDone(); loop.Step(100ms)) {
            Settle(game->Server());
            CloseNotice();
        }
        return GameTest::Wait(task);
    }

    void Tap(const QString& what)
    {
        if (what == "open")
            return Get<IFortuneService>().ShowFortuneWidget();
        if (!wheel)
            return;
        if (what == "exit" && wheel->controls.Exit)
            return wheel->ExitClicked();
        if (what == "more" && wheel->controls.AddMore)
            return wheel->AddMoreClicked();
        const bool isFive = what == "five";
        if (wheel->controls.IsLocked || !(isFive ? wheel->controls.Spin5Times : wheel->controls.SpinOnce))
            return;
        const auto type = isFive ? FortuneWheelSpinType::Five : FortuneWheelSpinType::One;
        // Counted before the click as an upper limit: a click may come to nothing, but the server
        // must not turn more often than this.
        wanted += GetSpinCount(type);
        wheel->SpinClicked(type);
    }

    // Each turn that was seen is followed by all that it brought, or by a word that it is on the account.
    bool IsAllShownOrTold() const
    {
        // Each "turn" entry takes the next number from diary.turns, so the two lists must keep
        // step. A turn of five needs five later entries with a space in them, such as "donut 7";
        // those for marks don't count.
        int missing = 0;
        auto turn = diary.turns.begin();
        for (const auto& one : diary.seen) {
            if (one.startsWith("turn")) {
                if (missing > 0)
                    return false;
                missing = *turn++;
            } else if (one == "SpinCounted") {
                missing = 0;
            } else if (one.contains(' ') && !one.startsWith("mark")) {
                missing = std::max(0, missing - 1);
            }
        }
        return missing == 0;
    }
    int ExpectedDonuts() const
    {
        // Works the balance out from the diary alone. One single turn, one of five and a prize of
        // 7 give 300 + 7 - 10 - 45 + 10 = 262.
        int donuts = Donuts;
        for (const auto& one : diary.seen)
            if (one.startsWith("donut"))
                donuts += one.section(' ', 1).toInt();
        for (const int count : diary.turns)
            donuts -= count == 5 ? 45 : 10;
        return diary.turns.empty() ? donuts : donuts + 10; // the first was free
    }

    void PlayVisit(unsigned seed)
    {
        SCOPED_TRACE(seed);
        const auto now = loop.Now();
        loop.MoveClock(Seconds(now.secsTo(NextReset(now)) + 60)); // a new day has a gift and a free turn of its own
        BeginAnew();
        EnterAnew();
        // Lets the script say "wheel five". The handler finishes at once; time passes in the
        // script's own "wait" steps.
        game->Journey().Handle("wheel", [this](const QString& what) {
            Tap(what);
            return Finished();
        });
        wanted = 0;
        RandomEvening evening(*game, seed);
        const int before = std::array{0, 22, 57, 96}[evening.Pick(4)];
        game->Server().Control(QString("turns %1").arg(before));
        game->Server().Control(QString("balance donuts %1").arg(Donuts));
        // Both places of %1 get the same prize, so "choice" comes twice in the row.
        if (evening.Happens(0.5))
            game->Server().Control(QString("prize stars 3 %1 unknown coffee 1 %1")
                    .arg(std::array{"choice", "outfit", "donuts 7", "empty"}[evening.Pick(4)]));
        for (int i = 0; i < 3; ++i) {
            if (!Wait(evening.Try("enter\nwheel open\nwait 3")))
                continue;
            const QStringList wishes = {"one", "five", "one", "five", "exit", "more"};
            // One to four wishes, four of the six being spins.
            for (int n = evening.Pick(4); n >= 0; --n)
                Wait(evening.Try(
                    QString("wheel %1\nwait %2").arg(wishes[evening.Pick(wishes.size())]).arg(evening.Pick(20))));
        }
        Wait(evening.CalmDown());
        ASSERT_TRUE(Play("enter")) << evening.Diary();
        ASSERT_TRUE(Open()) << "the wheel is neither usable nor closed" << evening.Diary();

        const auto story = evening.Diary() + '\n' + diary.seen.join(", ").toStdString();
        const auto check = Wait(Get<FortuneWheelServerService>().CheckFortuneWheelAsync());
        // The counter may pass 100 and begin again: from 96 to 1 is 5 turns. At most 3 * 4 * 5 =
        // 60 turns are asked for, so the remainder is unambiguous.
        const int turned = (check->rage_value - before + 100) % 100;
        const int seen = std::accumulate(diary.turns.begin(), diary.turns.end(), 0);
        const bool isTold = diary.seen.contains("SpinCounted");
        EXPECT_TRUE(IsAllShownOrTold()) << story;
        // The server may have turned more than was seen only if the player was told so; a turn
        // seen but unknown to the server always fails.
        EXPECT_TRUE(turned == seen || (turned > seen && isTold)) << turned << " turns, seen " << seen << story;
        EXPECT_LE(turned, wanted) << story;
        EXPECT_FALSE(check->must_select) << story;
        EXPECT_EQ(wheel->donuts, Get<ICurrencyService>().hardCurrencyProperty()) << story;
        // After SpinCounted some costs and prizes may be missing from the diary, so the sum can't
        // be worked out from it.
        if (!isTold)
            EXPECT_EQ(wheel->donuts, ExpectedDonuts()) << story;
    }

    int wanted = 0;
};

} // namespace

// RandomSpinsTest tries the same rules much more often, without the game around them. VISITS=2000 for many more here,
// VISIT=17 VISITS=1 for one again.
TEST_F(WheelVisitsTest, NoSpinIsPaidTwiceAndEveryPrizeIsShownOrTold)
{
    const int first = Setting("VISIT", 1);
    // The seed alone picks the visit, so a failing number can be given as VISIT; the loop stops
    // there.
    for (int seed = first; seed < first + Setting("VISITS", 1) && !HasFailure(); ++seed)
        PlayVisit(seed);
}
