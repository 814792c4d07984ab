/*
 * Plays purchases from the tap to the credited balance, between a scripted store and a scripted
 * server. A test picks how the payment sheet ends and what fate a request meets, lets time run
 * with Pass, then compares the signals the game got, the store's books and the server's balances.
 * Books and server keep their state when Start is called again, so another Start acts as a restart
 * with the earlier orders still there. The last test draws its steps from a seeded generator and
 * settles the accounts of both players at the end.
 */
#include "tests/economy/PurchaseWorld.h"
#include "tests/support/Setting.h"

#include <random>

using namespace Code;
using namespace testing;

namespace {

using BuyingTest = PurchaseWorld;

TEST_F(BuyingTest, EveryPurchaseHasOneOutcomeAndLeavesTheStoreOpen)
{
    using enum PurchaseFailureError;
    // An empty error means that the purchase succeeds.
    const struct
    {
        Sheet sheet;
        std::optional<PurchaseFailureError> error;
    } cases[] = {
        {Sheet::Pays, {}},
        {Sheet::PaysAndIsToldTwice, {}},
        {Sheet::PaysLater, StoreExistingPurchasePending},
        {Sheet::Cancels, StoreUserCancelled},
        {Sheet::IsDeclined, StorePaymentDeclined},
        {Sheet::IsMissing, Unknown},
        {Sheet::Breaks, Unknown},
    };
    for (const auto& [sheet, error] : cases) {
        SCOPED_TRACE(int(sheet));
        auto& game = Start();
        game.Buy("donuts_30", sheet);
        game.Buy("donuts_30", sheet); // a second tap, while the first purchase runs
        Pass(10s);
        const size_t purchases = error ? 2 : 1; // what has failed already isn't running
        EXPECT_EQ(game.started, purchases);
        // The count and value form of the vector: a cancelled sheet expects StoreUserCancelled
        // twice, a paid one expects an empty list, where Unknown merely supplies the element type.
        EXPECT_EQ(game.failed, std::vector(error ? purchases : 0, error.value_or(Unknown)));
        EXPECT_EQ(game.succeeded.size(), error ? 0 : 1);
        EXPECT_FALSE(game.Get<PurchaseProgress>().IsBusy("donuts_30"));
        EXPECT_FALSE(game.Get<PurchaseProgress>().IsCovered());
    }
    // The balance starts at 100 and carries over between the cases, so 160 is two orders of 30.
    // The order that the store reports twice is credited once, and the one to be paid later adds
    // nothing.
    EXPECT_EQ(server.PlayerOf("vera").balance.donuts, 160) << "two were paid";
}

TEST_F(BuyingTest, AStoreThatComesLateSellsAndBringsWhatWasPaid)
{
    auto& game = Start();
    // Paid before the game has a store to talk to. No Buy follows, so the one success expected
    // below can come from this order alone.
    books.sales.push_back({"order 0", "donuts_30", "vera", true});
    game.store.failures = 3;
    // The test asks a single time. Any further attempt after the three failures has to come from
    // the game itself within the minute.
    game.store.FetchProducts({});
    Pass(60s);
    EXPECT_EQ(game.succeeded.size(), 1);
    EXPECT_TRUE(books.sales[0].isConfirmed);
    EXPECT_EQ(Donuts("vera"), 30);
}

TEST_F(BuyingTest, WhereTheStoreGivesNoTransactionsEachOrderIsCreditedAllTheSame)
{
    books.hasTransactions = false;
    auto& game = Start();
    for (int purchase = 1; purchase <= 2; ++purchase) {
        game.Buy("donuts_30");
        Pass(5s);
        // Checked after each order, 30 and then 60, so a second order mistaken for a repeat of the
        // first shows at once.
        EXPECT_EQ(Donuts("vera"), 30 * purchase);
    }
}

TEST_F(BuyingTest, AStoreThatMissedAConfirmationIsToldAgainBeforeItSellsTheSame)
{
    auto& game = Start();
    game.store.isForgetful = true;
    game.Buy("donuts_30");
    Pass(5s);
    game.store.isForgetful = false;
    // The first tap meets the old order, which the store still holds as unconfirmed, and fails as
    // pending. By the second tap the store has been told again and sells. With the purchase before
    // the loop that makes two successes, one failure and 60 donuts.
    for (int tap = 0; tap < 2; ++tap) {
        game.Buy("donuts_30");
        Pass(5s);
    }
    EXPECT_THAT(game.failed, ElementsAre(PurchaseFailureError::StoreExistingPurchasePending));
    EXPECT_EQ(game.succeeded.size(), 2);
    EXPECT_EQ(Donuts("vera"), 60);
}

TEST_F(BuyingTest, WhatIsCreditedWhileTheServerIsAskedWhetherItIsOverIsntSoldAgain)
{
    const TaskSource<bool> answer;
    // Built by hand instead of by Start, to pass in a question whose answer the test holds back.
    run = std::make_unique<PurchaseRun>(server, books, preferences, [=](const QString&) { return answer.GetTask(); });
    LogIn("vera");
    books.sales.push_back({"order 0", "pack_1", "vera", true}); // whoever had to agree has done so by now
    run->Buy("pack_1");
    // Brings the paid order while the question that Buy raised is still open.
    run->store.FetchPurchases();
    Pass(3s);
    // The order has to be credited before the answer is let through, otherwise the rest wouldn't
    // test the overlap.
    ASSERT_EQ(run->succeeded.size(), 1);
    answer.Finish(false); // as it was when it was asked
    Pass(3s);
    // The late answer says that the pack isn't over, which taken by itself would allow a sale. A
    // second order here would mean that the player pays twice.
    EXPECT_EQ(books.sales.size(), 1);
    EXPECT_FALSE(run->Get<PurchaseProgress>().IsCovered());
}

TEST_F(BuyingTest, ASilentServerIsAskedUntilItAnswersAndThePlayerIsTold)
{
    auto& game = Start();
    auto& progress = game.Get<PurchaseProgress>();
    for (const auto fate : {Fate::Lost, Fate::AnswerLost, Fate::Late, Fate::Garbled, Fate::Empty}) {
        SCOPED_TRACE(int(fate));
        server.fate = [=](const RequestData&) { return fate; };
        game.Buy("donuts_30");
        Pass(10s);
        EXPECT_TRUE(progress.IsCovered());
        Pass(10s);
        EXPECT_FALSE(progress.IsCovered()) << "nobody waits longer";
        EXPECT_TRUE(progress.IsBusy("donuts_30")) << "nor pays again";
        EXPECT_THAT(game.popups.shown, ElementsAre("PurchaseProgress.Late"));
        // No new tap follows. The order that is still open has to be settled by the game asking
        // again.
        server.fate = [](const RequestData&) { return Fate::Answered; };
        Pass(90s);
        EXPECT_FALSE(progress.IsBusy("donuts_30"));
        // Otherwise the next fate would find two popups where ElementsAre expects one.
        game.popups.shown.clear();
    }
    EXPECT_EQ(game.succeeded.size(), 5);
    EXPECT_THAT(game.failed, IsEmpty());
    // 100 at the start plus five orders of 30: asking again has credited none of them twice.
    EXPECT_EQ(server.PlayerOf("vera").balance.donuts, 250);
}

TEST_F(BuyingTest, WhoseOrderIsInTheWayIsKnownAfterARestart)
{
    Start("vera").Buy("donuts_30", Sheet::PaysLater);
    for (const auto& [player, isAnothers] : {std::pair("lev", true), {"vera", false}}) {
        SCOPED_TRACE(player);
        // Stays empty if no signal comes, and an empty optional equals neither true nor false, so
        // silence fails the check too.
        std::optional<bool> told;
        const auto telling = Start(player).Get<SignalBus>().Subscribe<PurchaseFailedSignal>(
            [&](const auto& signal) { told = signal.IsAnothersInTheWay; });
        run->Buy("donuts_30", Sheet::IsInTheWay);
        EXPECT_EQ(told, isAnothers);
    }
}

TEST_F(BuyingTest, WhatWasPaidWaitsForItsBuyerUnlessTheyAreGoneForGood)
{
    // The store takes the money but the server refuses to credit it, which leaves an unconfirmed
    // order of vera's for the steps below.
    server.fate = [](const RequestData&) { return Fate::Refused; };
    Start("vera").Buy("donuts_30");
    Pass(5s);
    EXPECT_THAT(run->failed, ElementsAre(PurchaseFailureError::Unknown));
    EXPECT_THAT(run->popups.shown, ElementsAre("CreatePurchaseVerificationErrorWidget"));
    server.fate = [](const RequestData&) { return Fate::Answered; };

    LogIn("lev");
    Pass(5s);
    EXPECT_FALSE(run->Get<PurchaseProgress>().IsBusy("donuts_30")) << "he may buy";
    EXPECT_FALSE(books.sales[0].isConfirmed);
    // Lev is the one logged in by now, so vera's id is saved first to make the goodbye hers.
    const auto leave = [this] {
        run->Get<AuthUserPrefs>().SaveUserIdInPrefs("vera");
        run->Get<AuthUserPrefs>().SayGoodbye();
    };
    leave();
    // Saving her id after the goodbye takes it back, so the restart as lev must leave her order
    // alone.
    run->Get<AuthUserPrefs>().SaveUserIdInPrefs("vera");
    Start("lev");
    Pass(5s);
    EXPECT_FALSE(books.sales[0].isConfirmed) << "she came back";
    leave();
    Start("lev");
    Pass(5s);
    // This time nobody came back after the goodbye, so the order goes to lev: he has 100 and 30,
    // she keeps her 100.
    EXPECT_TRUE(books.sales[0].isConfirmed);
    EXPECT_EQ(server.PlayerOf("vera").balance.donuts, 100);
    EXPECT_EQ(server.PlayerOf("lev").balance.donuts, 130);
}

TEST_F(BuyingTest, ThereIsNothingToRestoreOnlyWhereTheStoreHasNothing)
{
    // A server that refuses or stays silent must give Failed. NothingFound would tell a player who
    // has paid that there is nothing to get back.
    const struct
    {
        const char* bought;
        Fate fate;
        RestoreOutcome outcome;
    } cases[] = {
        {"donuts_30", Fate::Answered, RestoreOutcome::NothingFound},
        {"premium_30", Fate::Answered, RestoreOutcome::Restored},
        {"premium_30", Fate::Refused, RestoreOutcome::Failed},
        {"premium_30", Fate::Lost, RestoreOutcome::Failed},
    };
    for (const auto& [bought, fate, outcome] : cases) {
        SCOPED_TRACE(testing::Message() << bought << " " << int(fate));
        books.sales = {{"order 0", bought, "vera", true, true}};
        server.fate = [fate = fate](const RequestData&) { return fate; };
        const auto restoring = Start().Get<IPurchasesService>().RestorePurchases();
        Pass(20s);
        // Ends the test here if restoring hangs, before a result is read from an unfinished task.
        ASSERT_TRUE(restoring.IsDone());
        EXPECT_EQ(restoring.Result(), outcome);
    }
}

TEST_F(BuyingTest, NoReceiptThatCannotBeReadIsSentAndNoneIsLogged)
{
    Start();
    auto& verification = run->Get<PurchaseVerificationService>();
    QString log;
    const auto listening = Log::Listen([&](const Log::Line& line) { log += line.text; });
    const struct
    {
        const char* receipt;
        VerificationResult result;
    } cases[] = {
        {"", VerificationResult::Error},
        {"{secret", VerificationResult::Error},
        {R"({"Store":"GooglePlay"})", VerificationResult::Error},
        {R"({"Store":"GooglePlay","Payload":""})", VerificationResult::EmptyPayloadError},
        {R"({"Store":"","Payload":"secret"})", VerificationResult::Error},
        {R"({"Store":"GooglePlay","Payload":"secret"})", VerificationResult::NotValidatedError},
        {R"({"Store":"GooglePlay","Payload":"{\"productId\":\"secret\"}"})", VerificationResult::IncorrectSKUError},
    };
    for (const auto& [receipt, result] : cases) {
        const auto check = verification.PurchaseVerification({.TransactionId = "t", .Receipt = receipt}, true);
        Pass(3s);
        EXPECT_EQ(check.Result(), result) << receipt;
    }
    const auto signedByApple =
        verification.PurchaseVerification({.TransactionId = "t",
                                              .Receipt = R"({"Store":"AppleAppStore","Payload":"secret"})",
                                              .Apple = AppleOrderInfo{"signature", "AppleAppStore"}},
            true);
    Pass(3s);
    EXPECT_EQ(signedByApple.Result(), VerificationResult::NotValidatedError) << "its receipt is what the server reads";
    // Eight checks make three calls, which fits the last two cases and the Apple one. The five
    // receipts before them are turned down without asking the server.
    EXPECT_EQ(server.calls.size(), 3);
    EXPECT_FALSE(log.contains("secret") || log.contains("c2VjcmV0")) << log.toStdString();
}

// Two players on one device buy, leave, come back and look away, while the server does what it likes and the game is
// killed at any moment. Each seed is five hundred purchases; thousands of others: BUYERS_SEED=100 BUYERS=1000
struct RandomPurchases : PurchaseWorld, WithParamInterface<int>
{
    // Both the player's steps and the server's fates draw from this one generator, so an extra
    // draw anywhere changes everything that follows for a seed.
    std::mt19937 random{unsigned(GetParam())};

    // Gives 0 to count - 1. The count must be above zero, as the remainder is undefined otherwise.
    int Roll(int count) { return int(random() % unsigned(count)); }
    // A value listed more than once is drawn more often: in {0, 0, 1, 3, 8} zero comes up two
    // times in five. The list must not be empty.
    template <class T>
    T OneOf(std::initializer_list<T> all)
    {
        return all.begin()[Roll(int(all.size()))];
    }
    void Disturb()
    {
        run->store.isForgetful = Roll(4) == 0;
        const int trouble = OneOf({0, 0, 1, 3, 8});
        // Trouble is copied and holds until the next Disturb, while the dice are thrown anew per
        // request. With 3, a Roll of 0, 1 or 2 spoils the answer, three requests in ten.
        server.fate = [=, this](const RequestData&) {
            using enum Fate;
            return Roll(10) < trouble ? OneOf({Lost, AnswerLost, Late, Refused, Garbled, Empty}) : Answered;
        };
    }
    // Four of the twelve rolls restart, change the player, pause or disturb. The other eight buy.
    void Live()
    {
        switch (Roll(12)) {
        case 0: return (void)Start(OneOf({"vera", "lev"}));
        case 1:
            run->LogOut();
            // With no wait at all the next player arrives while work for the last one may still be
            // under way.
            Pass(OneOf({0s, 1s, 3s}));
            return LogIn(OneOf({"vera", "lev"}));
        case 2:
            run->Get<AppLife>().PauseChanged(true);
            Pass(2s);
            return run->Get<AppLife>().PauseChanged(false);
        case 3: return Disturb();
        default:
            using enum Sheet;
            run->Buy(OneOf({"donuts_30", "donuts_90", "stars_20", "donuts_1000"}),
                OneOf({Pays, Pays, Pays, Pays, PaysAndIsToldTwice, PaysLater, Cancels, IsDeclined}));
        }
    }
};

TEST_P(RandomPurchases, AreCreditedOnceToWhoeverPaid)
{
    Start();
    // Counts orders in the books, not taps.
    while (books.sales.size() < 500) {
        Live();
        // Up to 2.9 seconds, often too short for a purchase to finish, so the steps overlap.
        Pass(Roll(30) * 100ms);
    }
    server.fate = [](const RequestData&) { return Fate::Answered; };
    // Orders left to be paid later are paid now, so that no order has an excuse to stay
    // unconfirmed.
    for (auto& sale : books.sales)
        sale.isPaid = true;
    // Both get a turn, because an order waits for its own buyer to log in.
    for (const auto* player : {"vera", "lev"}) {
        Start(player);
        Pass(20s);
        EXPECT_FALSE(run->Get<PurchaseProgress>().IsCovered());
    }

    // Both players are entered up front, so one who bought nothing is still checked against the
    // starting balance.
    std::map<QString, Devserver::Balance> expected{{"vera", {}}, {"lev", {}}};
    const auto products = ReadProducts();
    for (const auto& sale : books.sales) {
        EXPECT_TRUE(sale.isConfirmed) << sale.id.toStdString();
        const auto& product = *products.GetById(sale.product);
        expected[sale.buyer] += {product.Coffee, product.Donuts, product.Stars};
    }
    for (const auto& [player, bought] : expected) {
        const auto& now = server.PlayerOf(player).balance;
        // Two orders of donuts_30 and nothing else must give 160: less is a lost order, more a
        // double credit.
        EXPECT_EQ(now.donuts, 100 + bought.donuts) << player.toStdString();
        EXPECT_EQ(now.stars, 20 + bought.stars) << player.toStdString();
    }
}

const int FirstSeed = Setting("BUYERS_SEED", 1);
// Range leaves out its end: from 1 with 4 buyers the seeds are 1, 2, 3 and 4.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomPurchases, Range(FirstSeed, FirstSeed + Setting("BUYERS", 4)));

} // namespace
