/*
 * Plays scripts in the whole game and checks whether the subscription counts as active, how often
 * its purchase is announced and what may still be bought. A script changes what the server knows
 * with "server premium", or spoils its answers with "fault". The game then learns of it through a
 * direct Read, through "away", which makes it ask when the player returns, or through a restart.
 * The counter of purchases lives in the fixture and outlasts a restart, while the service it
 * listens to doesn't.
 */
#include "economy/ICurrencyService.h"
#include "economy/purchases/practice/PracticeMobileStore.h"
#include "economy/subscriptions/SubscriptionPages.h"
#include "economy/subscriptions/SubscriptionsService.h"
#include "economy/subscriptions/SubscriptionsSettings.h"
#include "save/ISlotsService.h"
#include "tests/support/GameTest.h"

#include <filesystem>

using namespace testing;

namespace Code {

// What the server tells of a subscription, in the whole game.
struct SubscriptionsTest : GameTest
{
    SubscriptionsTest() { Listen(); }
    // Ties the counter to the service of the game that runs at the moment of the call. A test that
    // restarts the game and goes on counting has to call it again; the count itself carries on.
    void Listen()
    {
        purchases = Get<ISubscriptionsService>().SubscriptionPurchased.Subscribe([this] { ++purchased; });
    }
    bool IsActive() { return Get<ISubscriptionsService>().IsSubscriptionActive(); }
    // Waits until the read has ended, so the next check sees its outcome and doesn't depend on
    // when the game would have asked by itself.
    void Read() { Wait(Get<ISubscriptionsService>().LoadDataAndCheckStoreAsync()); }

    int purchased = 0;
    Subscription purchases;
};

TEST_F(SubscriptionsTest, EachIsToldOnceAndWithoutAnAnswerItStays)
{
    // Only the server knows of the 5000 seconds so far. The game hasn't asked since, so nothing is
    // active until Read.
    ASSERT_TRUE(Play(ComeIn + "server premium 5000\n"));
    EXPECT_FALSE(IsActive());
    Read();
    EXPECT_TRUE(IsActive());
    EXPECT_EQ(purchased, 1);
    // An unreadable answer, an error and a dropped connection all say nothing about the
    // subscription, so none of them may end it.
    for (const auto* fault : {"fault get_premium badjson", "fault get_premium 500 times 3", "fault get_premium hangup"})
    {
        SCOPED_TRACE(fault);
        game->Server().Control(fault);
        Read();
        EXPECT_TRUE(IsActive());
    }
    ASSERT_TRUE(Play("restart\n"));
    // The restarted game has a new service. Without this line the check for a second announcement
    // below would pass even if there were one.
    Listen();
    ASSERT_TRUE(Play(InMenu));
    EXPECT_TRUE(IsActive());
    EXPECT_EQ(purchased, 1);

    // The end has to be read before the next one begins: only the change from none to active is a
    // new purchase, which takes the count from 1 to 2.
    ASSERT_TRUE(Play("server premium 0\n"));
    Read();
    EXPECT_FALSE(IsActive());
    ASSERT_TRUE(Play("server premium 60\n"));
    Read();
    EXPECT_EQ(purchased, 2);
}

TEST_F(SubscriptionsTest, ItCountsDownAndEnds)
{
    ASSERT_TRUE(Play(ComeIn + "server premium 60\naway 1\nwait 5\n"));
    // A reference to the live value, so each later look at it follows the countdown, while
    // "before" below keeps a copy.
    const auto& seconds = Get<ISubscriptionsService>().RemainSeconds();
    EXPECT_TRUE(IsActive());
    const double before = seconds;
    EXPECT_GT(before, 50);
    ASSERT_TRUE(Play("wait 10\n"));
    EXPECT_NEAR(before - seconds, 10, 1);
    // Together with the 10 seconds above this is more than the 60 that were given. The rest must
    // stop at 0 and not go below it.
    ASSERT_TRUE(Play("wait 60\n"));
    EXPECT_FALSE(IsActive());
    EXPECT_EQ(seconds, 0);
}

TEST_F(SubscriptionsTest, TheServersAnswerToWhetherThereIsOneMayComeLate)
{
    // The answer takes 30 seconds, so at first the menu has no tile; after 35 more the tile must
    // have come without a restart.
    ASSERT_TRUE(Play("server fault SubscribeTesters late lasts 30\n" + ComeIn + "gone tileSubscription\n"));
    ASSERT_TRUE(Play("wait 35\nsee tileSubscription\n"));
    // From then on the menu has its place for it at once, and nothing moves under the thumb.
    ASSERT_TRUE(Play("server fault SubscribeTesters silence times 0\nrestart\nsee MainMenuScreen\n"));
    // The server is silent from here on, so the tile can only come from what the earlier answer
    // left on the device. The second is counted from the moment the menu is seen.
    const auto opened = loop.RealTime();
    ASSERT_TRUE(Play("see tileSubscription\n"));
    EXPECT_LT(loop.RealTime() - opened, 1s);
}

TEST_F(SubscriptionsTest, AnAnswerToAnOlderQuestionTakesNothingAway)
{
    ASSERT_TRUE(Play(ComeIn + "server fault get_premium late lasts 6 times 1\n"));
    // Asked while the server has no subscription, and held back for 6 seconds. The fault applies
    // once, so the question that Read asks 3 seconds later is answered first.
    const auto older = Get<ISubscriptionsService>().LoadDataAndCheckStoreAsync();
    ASSERT_TRUE(Play("wait 3\nserver premium 5000\n"));
    Read();
    EXPECT_TRUE(IsActive());
    // The older answer arrives only now, after the newer one, and must not overwrite it.
    Wait(older);
    EXPECT_TRUE(IsActive());
}

TEST_F(SubscriptionsTest, UntilTheServerAnswersWhatTheDeviceKnewCounts)
{
    // With "times 0" the fault has no limit and holds until "server faults off".
    const QString silent = "server fault get_premium 500 times 0\n";
    // The short absence lets the game learn of the subscription before the server fails. After the
    // restart only the device's memory can tell of it.
    ASSERT_TRUE(Play(ComeIn + "server premium 5000\naway 1\nwait 4\n" + silent + "restart\n" + InMenu));
    EXPECT_TRUE(IsActive());
    // The remaining time is remembered too: of 5000 seconds only those that the script took may be
    // missing.
    EXPECT_GT(Get<ISubscriptionsService>().RemainSeconds(), 4000);

    // It knows nothing: nobody pays for a second one.
    BeginAnew();
    ASSERT_TRUE(Play(silent + ComeIn +
                     "wait 5\ntap Профиль\ntap subscription\nsee С ней подарки дня вдвое больше\n"
                     "see Сейчас её оформить нельзя. Если вы её уже оплатили, она появится сама."));
    // The game asks again by itself within the 70 seconds, and only then are the plans for sale.
    ASSERT_TRUE(Play("tap Понятно\nserver faults off\nwait 70\ntap subscription\nsee plan1"));
}

TEST_F(SubscriptionsTest, APaidOneIsAwaited)
{
    ASSERT_TRUE(Play(ComeIn));
    // The refresh goes on asking until the server has the subscription: after 20 seconds without
    // one it is still under way, and it ends once "server premium 60" is set.
    const auto refresh = Get<SubscriptionsService>().RefreshAfterPurchase("premium_30");
    ASSERT_TRUE(Play("wait 20\n"));
    EXPECT_FALSE(refresh.IsDone());
    ASSERT_TRUE(Play("server premium 60\n"));
    Wait(refresh);
    EXPECT_TRUE(IsActive());
    EXPECT_EQ(purchased, 1);
    // Other products have nothing to do with it.
    const int readings = game->Server().CountRequests("get_premium");
    Wait(Get<SubscriptionsService>().RefreshAfterPurchase("donuts_30"));
    EXPECT_EQ(game->Server().CountRequests("get_premium"), readings);
}

TEST_F(SubscriptionsTest, WhoHasPaidIsOfferedNoSecondOneWhileTheServerIsSilent)
{
    const QString here = "tap buyPlan1\ntap pay\n",
                  inWebShop = "tap Звёзды\ntap webShop\nfollow Дни подписки 30: 399 ₽\ntap backToGame\n";
    // Both ways to pay have to leave the same trace. Each starts with a new game, so that the
    // first payment can't help the second.
    for (const auto& pay : {here, inWebShop}) {
        SCOPED_TRACE(pay.toStdString());
        BeginAnew();
        // The fault begins after the plans are on the screen and before the payment: the money is
        // taken, but the game can't read what it brought.
        ASSERT_TRUE(
            Play(ComeIn + "tap tileSubscription\ntap tryIt\nsee buyPlan2\nserver fault get_premium 500 times 0\n" +
                 pay + "wait 40\n"));
        EXPECT_FALSE(Get<ISubscriptionsService>().SubscriptionAvailable());
        ASSERT_TRUE(Play("restart\n" + InMenu + "wait 5\ngone tileSubscription\n"));
        ASSERT_TRUE(Play("server faults off\nwait 70\n"));
        EXPECT_TRUE(IsActive());
    }
}

TEST_F(SubscriptionsTest, WhileAPaidPlanIsOnItsWayNoOtherIsSold)
{
    const QString openPlans = "tap tileSubscription\ntap tryIt\nsee buyPlan2\nwait 3\n";
    // Looks the button up anew each time, because a restart builds another window. The plans must
    // be open, since a button that isn't found would be dereferenced as null; openPlans therefore
    // ends by seeing buyPlan2.
    const auto canBuyAnother = [this] {
        return FindItem(*game->Running().Window().contentItem(), "buyPlan2")->property("interactable").toBool();
    };
    ASSERT_TRUE(Play(ComeIn + openPlans));
    ASSERT_TRUE(canBuyAnother());
    // The payment succeeds, but the server never answers when it is told of it, so the purchase
    // stays pending.
    ASSERT_TRUE(Play("server fault purchase/add silence times 0\ntap buyPlan1\ntap pay\n"
                     "see Это займёт чуть больше времени\ntap Понятно\n"));
    EXPECT_FALSE(canBuyAnother());
    // The pending purchase has to survive the restart, or the second plan could be bought here.
    ASSERT_TRUE(Play("restart\n" + InMenu + openPlans));
    EXPECT_FALSE(canBuyAnother());
    // Nothing is tapped any more: the game delivers the pending purchase by itself as soon as the
    // server answers.
    ASSERT_TRUE(Play("server faults off\nsee Подписка действует\n"));
}

TEST_F(SubscriptionsTest, WhoeverPlaysNextOnTheDeviceHasNone)
{
    ASSERT_TRUE(Play("tap vk\nfollow Log in as Vera\n" + InMenu +
                     "tap tileSubscription\ntap tryIt\ntap buyPlan1\ntap pay\nsee DailyBonusWidget\ntap close\n"
                     "gone DailyBonusWidget\ntap Истории\ntap settings\ntap logOut\ntap google\n" +
                     InMenu));
    // Counted after the second player has come in. If the first one's payment were still awaited,
    // the 10 seconds would bring more than two further requests.
    const int readings = game->Server().CountRequests("get_premium");
    ASSERT_TRUE(Play("wait 10\n"));
    EXPECT_FALSE(IsActive());
    EXPECT_LE(game->Server().CountRequests("get_premium"), readings + 2) << "there is nothing to wait for";
}

TEST_F(SubscriptionsTest, WhatWasPaidCountsAlsoWhenNobodyKnowsWhetherItIsStillSold)
{
    for (const QString fault : {"badjson", "500", "silence"}) {
        SCOPED_TRACE(fault.toStdString());
        BeginAnew();
        // The subscription is set before the restart, so the new run reads it while the question
        // whether it is sold fails in one of three ways.
        ASSERT_TRUE(Play(ComeIn + "server premium 5000\nserver fault SubscribeTesters " + fault +
                         " times 0\nrestart\n" + InMenu + "wait 8\n"));
        EXPECT_TRUE(IsActive());
    }
}

TEST_F(SubscriptionsTest, WhoHasOneKeepsItWhenTheStudioClosesTheSale)
{
    // Holds a copy of the server's content in which one file is replaced. The folder is deleted
    // when this variable goes out of scope, so it is there for the whole test.
    const QTemporaryDir content;
    const auto copy = std::filesystem::path(content.path().toStdString()) / "api";
    std::filesystem::copy(SOURCE_FOLDER "/devserver/content/api", copy, std::filesystem::copy_options::recursive);
    QFile switches(content.filePath("api/Data/SubscribeTesters.json"));
    ASSERT_TRUE(switches.open(QFile::WriteOnly));
    // With false here the subscription isn't offered, as "gone tileSubscription" checks below.
    switches.write(R"({"is_closed_new": false})");
    switches.close();
    // Has to be set before BeginAnew, which starts everything anew with this content, and is
    // removed right after it, so that later tests get the usual one.
    qputenv("LAMPLIGHT_CONTENT", content.path().toUtf8());
    BeginAnew();
    qunsetenv("LAMPLIGHT_CONTENT");
    ASSERT_TRUE(Play(ComeIn + "wait 3\ngone tileSubscription\nserver premium 50000\nrestart\n" + InMenu +
                     "tap Профиль\ntap subscription\nsee changeRenewal"));
    EXPECT_TRUE(IsActive());
}

TEST_F(SubscriptionsTest, WhoReadsWhileItBeginsHasTheirSlotsAgain)
{
    // The subscription begins while a story is open, and the game learns of it on the return from
    // the short absence.
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\nsee StoryScreen\ngone LoadingScreen\n"
                              "server premium 5000\naway 1\nwait 5\n"));
    EXPECT_TRUE(IsActive());
    EXPECT_FALSE(Get<ISlotsService>().GetSlotViewModels(1).empty());
    EXPECT_TRUE(Play("see beginChapter\ntap beginChapter\nsee phrase"));
}

TEST_F(SubscriptionsTest, ItIsCancelledWhereItWasBought)
{
    ASSERT_TRUE(Play(ComeIn + "tap tileSubscription\ntap tryIt\ntap buyPlan1\ntap pay\nsee Подписка действует\n"));
    // A reference, so it shows the outcome of each Read without being fetched again.
    const auto& info = Get<ISubscriptionsService>().Info();
    // The order matters: there is something to resume only after the first round has cancelled it.
    for (const auto& [link, isOff] : {std::pair("Cancel the subscription", true), {"Resume the subscription", false}}) {
        const auto page = Get<SubscriptionPages>().Find(info);
        ASSERT_TRUE(page && QDesktopServices::openUrl(*page));
        ASSERT_TRUE(Play(QString("follow ") + link));
        Read();
        EXPECT_EQ(info.IsRenewalOff(), isOff);
    }
}

// The rest of the account may take as long as it likes.
TEST_F(SubscriptionsTest, ACancellationCountsAlsoWhenItsAnswerIsLate)
{
    ASSERT_TRUE(Play(ComeIn + "server premium 50000\naway 1\nwait 5\nmenu\ntap Профиль\ntap subscription\n"
                              "server fault user/cancel_youcassa late lasts 25\n"
                              "server fault account/get silence times 0\ntap changeRenewal\ntap continue\n"));
    // The answer to the cancellation takes 25 seconds and the account never answers, so a
    // confirmation within 12 seconds can have waited for neither.
    const auto agreed = loop.RealTime();
    ASSERT_TRUE(Play("see UnsubscribeCompliteWidget\n"));
    EXPECT_LT(loop.RealTime() - agreed, 12s);
}

TEST_F(SubscriptionsTest, WhoHasSubscribedOnAnotherDeviceIsntSoldASecond)
{
    // The server gets the subscription between the sight of the plans and the tap. The tap must
    // find it and open no payment sheet, and it is announced once like a bought one.
    ASSERT_TRUE(Play(ComeIn + "tap tileSubscription\ntap tryIt\nsee buyPlan1\nserver premium 50000\ntap buyPlan1\n"
                              "see Подписка действует\nwait 3\ngone PracticeSheet\n"));
    EXPECT_EQ(purchased, 1);
}

TEST_F(SubscriptionsTest, AnOldPriceThatTheStoreNeverAskedIsntShown)
{
    // Taken by reference, because a copy would leave the settings of the running game as they
    // were.
    for (auto& plan : Get<SubscriptionsSettings>().Items)
        if (plan.Days == 180)
            plan.OldPrices["Rub"] = "5000 ₽";
    ASSERT_TRUE(Play(ComeIn + "tap Магазин\ntap Подписка\nsee 4 788 ₽\ngone 5000 ₽"));
}

TEST_F(SubscriptionsTest, IsOfferedNoMoreOnceThePhoneTurnsOutToHaveNoStore)
{
    // Static, because a member of a local class can't use the automatic variables of the function
    // around it. Static values outlive the test, so it is reset on the next line for a repeated
    // run.
    static bool isKnown;
    isKnown = false;
    struct LateNews : PracticeMobileStore
    {
        Task<> Connect() override
        {
            // Keeps the connection undecided, so the tile is still offered, until the test sets
            // the flag; then it fails as on a phone without a store.
            co_await WaitUntil([] { return isKnown; }, {});
            throw std::runtime_error("This machine has no store.");
        }
    };
    // The binding takes effect when the game is built again, hence the restart that follows.
    game->Bindings = [](Container& application) { application.Bind<LateNews>().As<IMobileStore>(); };
    ASSERT_TRUE(Play("restart\n" + ComeIn + "see tileSubscription\n"));
    isKnown = true;
    EXPECT_TRUE(Play("gone tileSubscription\n"));
}

TEST_F(SubscriptionsTest, WhereTheStoreSellsNoneTheWebShopDoes)
{
    QTemporaryFile settings;
    // The flush matters: the game opens the file by its name and would otherwise find it empty.
    ASSERT_TRUE(settings.open() && settings.write(R"({"ReleaseStoreName": "RuStore"})") > 0 && settings.flush());
    qputenv("LAMPLIGHT_SETTINGS", settings.fileName().toUtf8());
    BeginAnew();
    qunsetenv("LAMPLIGHT_SETTINGS");
    // The plan leads to the web shop instead of a payment sheet. After the payment there, the
    // return to the game is enough to make the subscription active.
    EXPECT_TRUE(Play(ComeIn + "tap tileSubscription\ntap tryIt\ntap buyPlan2\nsee backToGame\n"
                              "follow Дни подписки 180: 1 990 ₽\ntap backToGame\nsee Подписка действует\n"));
}

} // namespace Code
