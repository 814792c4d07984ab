/*
 * Plays random evenings in which two players buy the newcomer's pack or turn it down while the
 * server fails, and then checks each player's account. RandomEvening picks the wishes by seed and
 * CalmDown ends the troubles. After that Vera and Lev log in one after the other, and
 * ExpectAllWell looks for leftover popups, unfinished purchases and a balance outside its bounds.
 */
#include "economy/ICurrencyService.h"
#include "economy/purchases/PurchaseProgress.h"
#include "server/IAccountService.h"
#include "server/IAuthService.h"
#include "tests/support/GameTest.h"
#include "tests/support/RandomEvening.h"
#include "tests/support/Setting.h"
#include "ui/screens/WidgetQueueService.h"

using namespace Code;

namespace {

// Two players take turns on a device, look at what is offered, and buy, while the server fails anywhere.
struct OfferEveningsTest : GameTest
{
    // Any wish may be tried from any screen, so many stop halfway; the evening goes on from
    // wherever that leaves the game.
    const QStringList wishes = {
        "see NewbieWidget\ntap buy\ntap pay\ngone PracticeSheet",
        "tap close",
        "tap donuts\nsee NewbieWidget\ntap close\ntap pack_1\ntap pay",
        "tap donuts\ntap notNow",
        "tap Истории",
        "tap settings\ntap logOut\ntap vk\nfollow Log in as Vera\nsee MainMenuScreen",
        "tap settings\ntap logOut\ntap vk\nfollow Log in as Lev\nsee MainMenuScreen",
    };

    // Hours pass: a few frames a second do.
    template <class T>
    T Wait(const Task<T>& task)
    {
        // Lets the server settle between the coarse steps, so answers keep coming while time runs
        // fast.
        for (; !task.IsDone(); loop.Step(100ms))
            Settle(game->Server());
        return GameTest::Wait(task);
    }
    // The newcomer's pack is all that is bought, and nobody gets it twice.
    void ExpectAllWell(const RandomEvening& evening)
    {
        auto& greetings = Get<WidgetQueueService>();
        // Up to three greetings may be waiting in a row. Each must close by a tap, and the queue
        // must be free after them.
        for (int i = 0; i < 3 && !greetings.IsFree(); ++i)
            EXPECT_TRUE(Play("tap close\nwait 2")) << evening.Diary();
        EXPECT_TRUE(greetings.IsFree()) << evening.Diary();
        EXPECT_FALSE(Get<PurchaseProgress>().IsCovered()) << evening.Diary();
        EXPECT_FALSE(Get<PurchaseProgress>().IsBusy("pack_1")) << evening.Diary();
        // Copied as a number before the update below, which must not change it: what was shown
        // already had to be right.
        const int shown = Get<ICurrencyService>().hardCurrencyProperty();
        EXPECT_GE(shown, 100) << evening.Diary();
        // From 100 a single pack of 120 gives 220, which passes; a second would give 340, which is
        // the first value refused.
        EXPECT_LT(shown, 100 + 2 * 120) << evening.Diary();
        Wait(Get<IAccountService>().UpdateAccount());
        EXPECT_EQ(Get<ICurrencyService>().hardCurrencyProperty(), shown) << evening.Diary();
    }
    void PlayEvening(unsigned seed)
    {
        SCOPED_TRACE(seed);
        BeginAnew();
        ASSERT_TRUE(Play("server offers on\n" + ComeIn));
        RandomEvening evening(*game, seed);
        for (int i = 0; i < 6; ++i)
            Wait(evening.Try(wishes[evening.Pick(wishes.size())]));
        Wait(evening.CalmDown());
        for (const QString player : {"Vera", "Lev"}) {
            // Logged out before the restart, so that the script finds the login buttons. The
            // evening may have ended with nobody logged in.
            if (Get<IAuthService>().GetAuthStatus() != AuthStatus::None)
                Get<IAuthService>().Logout();
            ASSERT_TRUE(Play("restart\ntap vk\nfollow Log in as " + player + "\n" + InMenu + "wait 90"))
                << evening.Diary();
            ExpectAllWell(evening);
        }
    }
};

} // namespace

// EVENINGS=200 for many more, EVENING=17 EVENINGS=1 for one again.
TEST_F(OfferEveningsTest, NothingIsBoughtTwiceAndNothingStaysInTheWay)
{
    const int first = Setting("EVENING", 1);
    // Each seed is an evening of its own: EVENING=17 with EVENINGS=2 plays 17 and 18, unless 17
    // fails.
    for (int seed = first; seed < first + Setting("EVENINGS", 1) && !HasFailure(); ++seed)
        PlayEvening(seed);
}
