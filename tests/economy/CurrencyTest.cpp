/*
 * Runs the currency services in a real container, with fakes in place of requests, addresses and
 * account. A test queues answers under a piece of the request's path, starts a call, and moves the
 * frame loop by Run until a task is done or by Pass for a stretch of time. What was sent is then
 * read from requests.Asked, and account.Updates counts the refreshes. The fakes are shared with
 * the services, so changing them in the middle of a test changes what the services meet next.
 */
#include "core/AppActivityController.h"
#include "economy/CurrencyService.h"
#include "economy/CurrencyViewDecorator.h"
#include "economy/EconomyBindings.h"
#include "economy/InGamePurchasesService.h"
#include "economy/SoftCurrencyService.h"
#include "platform/FrameLoop.h"
#include "platform/WaitUntilIdle.h"
#include "tests/support/FakeServer.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

constexpr auto Balance = R"({"amountCoffee": 1, "amountDonut": 3, "amountStar": 0})";

struct CurrencyTest : Test
{
    CurrencyTest()
    {
        app->BindInstance<FakeRequests, IRequestService>(requests);
        app->BindInstance<FakeAddresses, IAppServerService>(addresses);
        app->BindInstance<FakeAccount, IAccountService>(account);
        app->BindInstance(activity);
        BindEconomy(*app);
        app->Start();
    }
    // Runs while the fakes and the loop still exist, since members are destroyed after the
    // destructor's body.
    ~CurrencyTest() override { app->Dispose(); }
    template <class T>
    T Run(Task<T> task)
    {
        // The limit keeps a task that doesn't finish from hanging the whole run.
        for (int i = 0; i < 100'000 && !task.IsDone(); ++i) {
            WaitUntilIdle();
            loop.Step();
        }
        // Result is called for void tasks too, because that is where a failed task throws.
        // BoughtContentSurvivesASilentServerButNotAnotherPlayer relies on it.
        if constexpr (std::is_void_v<T>)
            task.Result();
        else
            return task.Result();
    }
    void Pass(Seconds time)
    {
        // A frame that ends within a millisecond of the goal counts as having reached it, so a
        // tiny shortfall doesn't cost an extra step.
        for (auto until = loop.Time() + time; loop.Time() < until - 1ms;)
            loop.Step();
    }
    int CountRequests(const char* path)
    {
        // An entry holds the method, the path and the body, so any piece of these can be looked
        // for.
        return std::ranges::count_if(requests.Asked, [&](auto& one) { return one.contains(path); });
    }
    int Timers() { return CountRequests("timer/check"); }

    FakeRequests requests;
    FakeAddresses addresses;
    FakeAccount account;
    AppActivityController activity;
    std::shared_ptr<Container> app = Container::Create();
    FrameLoop loop;
};

TEST_F(CurrencyTest, ADebitIsPaidOnceAndAnAcceptedOneIsNeverAFailure)
{
    using Answer = FakeRequests::Answer;
    struct Case
    {
        const char* what;
        std::deque<Answer> debit, check;
        RequestProcessStatus status;
        bool refreshes;
    };
    const auto completed = RequestProcessStatus::Completed, error = RequestProcessStatus::Error;
    // A 409 means that the player owns the thing, so it ends as Completed whether the debit or the
    // later check brings it. For a lost answer the check is asked until it tells: 0, then 409, is
    // a success. Just the plain 402 skips the refresh, as there it is certain that nothing was
    // taken. The unclear errors do refresh, since the balance may have changed.
    const Case cases[] = {
        {"paid", {{200, Balance}}, {}, completed, true},
        {"paid, the answer can't be read", {{200, "<html>"}}, {{409}}, completed, true},
        {"refused", {{402, "too little"}}, {}, error, false},
        {"owned already", {{409}}, {}, completed, true},
        {"answer lost, but paid", {}, {{0}, {409}}, completed, true},
        {"only the gateway answered, but paid", {{504}}, {{409}}, completed, true},
        {"the answer says nothing, but paid", {{200, "{}"}}, {{409}}, completed, true},
        {"answer lost, not paid yet", {}, {{200, R"({"price": 5, "available": true})"}}, error, true},
        {"no server any more", {}, {}, error, true},
    };
    account.OnUpdate = []() -> Task<> {
        // The co_return below is never reached, but it makes the lambda a coroutine, so the
        // exception ends up in the task instead of leaving the call.
        throw std::runtime_error("the refresh fails");
        co_return;
    };
    for (const auto& one : cases) {
        requests.Asked.clear();
        account.Updates = 0;
        requests.Answers = {{"decrease_new", one.debit}, {"decrease_check", one.check}};
        const auto start = loop.Time();
        const auto balance = Run(app->Get<ICurrencyService>().MakeCurrencyDebit(PurchaseObjectType::Choice, 7, 101));
        ASSERT_TRUE(balance) << one.what;
        EXPECT_EQ(balance->Status, one.status) << one.what;
        // A success takes about a second at the least, and 0.99 leaves room for the length of a
        // frame. Errors have no lower bound.
        EXPECT_GE(loop.Time() - start, one.status == completed ? 0.99s : 0s) << one.what;
        Pass(2s);
        // The bool compares as 0 or 1, so a second refresh fails as well as a missing one.
        EXPECT_EQ(account.Updates, one.refreshes) << one.what;
        EXPECT_EQ(CountRequests("get_purchases"), one.refreshes) << one.what;
        EXPECT_EQ(requests.Asked[0], R"(POST account/decrease_new {"type":1,"id":7,"chapter_id":101})") << one.what;
        // After an unclear answer the check is asked, not the debit again, which could take the
        // money twice.
        EXPECT_EQ(CountRequests("decrease_new"), 1) << one.what;
    }
}

TEST_F(CurrencyTest, WhoHasPaidDoesntWaitForAServerThatWentSilent)
{
    // Nobody finishes this source, so the account's refresh hangs for the whole test. The debit
    // and the list of purchases have to get by without it.
    const TaskSource<> refresh;
    account.OnUpdate = [&] { return refresh.GetTask(); };
    requests.Answers = {{"decrease_new", {{200, Balance}}}, {"get_purchases", {{200, R"({"choices": {"1": [7]}})"}}}};
    const auto balance = Run(app->Get<ICurrencyService>().MakeCurrencyDebit(PurchaseObjectType::Choice, 7, 101));
    EXPECT_EQ(balance->Status, RequestProcessStatus::Completed);
    EXPECT_LT(loop.Time(), 10s);
    EXPECT_TRUE(app->Get<InGamePurchasesService>().IsChoicePurchased(1, 7));
}

TEST_F(CurrencyTest, BoughtContentSurvivesASilentServerButNotAnotherPlayer)
{
    auto& bought = app->Get<InGamePurchasesService>();
    requests.Answers["get_purchases"] = {{200, R"({"choices": {"12": [101, 102]}, "outfits": {"12": [5]}})"}, {502}};
    Run(bought.FetchPurchases());
    // The 502 reaches the caller as an exception, yet the list from the first fetch stays in use.
    EXPECT_ANY_THROW(Run(bought.FetchPurchases()));
    EXPECT_TRUE(bought.IsChoicePurchased(12, 101));
    EXPECT_FALSE(bought.IsChoicePurchased(13, 101));
    EXPECT_TRUE(bought.IsCostumesPurchased(12, 5));
    EXPECT_FALSE(bought.IsOldCostumesPurchased(12, 5));
    // No fetch follows. The change of user alone must hide what the last player bought.
    account.UserId = "lev";
    EXPECT_FALSE(bought.IsChoicePurchased(12, 101));
}

TEST_F(CurrencyTest, CountersShowThePinnedValueUntilItIsReleased)
{
    auto& shown = app->Get<ICurrencyDisplayService>();
    auto& currency = app->Get<ICurrencyService>();
    std::vector<int> coffee;
    auto watch = shown.softCurrencyProperty().Watch([&](int now) { coffee.push_back(now); });
    currency.UpdateCurrencyFromUserDto({.amountCoffee = 10});
    shown.SetCustomValue(CurrencyType::Coffee, 10);
    currency.UpdateCurrencyFromUserDto({.amountCoffee = 15});
    shown.ClearCustomValues();
    // 0 is the value at the start of watching. Pinning 10 over a shown 10 reports nothing new, 15
    // is held back while pinned, and clearing lets it through.
    EXPECT_THAT(coffee, ElementsAre(0, 10, 15));
}

TEST_F(CurrencyTest, CoffeeCountsDownFromTheServersTimerAndIsReadAgain)
{
    auto& coffee = app->Get<SoftCurrencyService>();
    requests.Answers["timerType=4"] = {
        {200, R"({"available": false, "nextAction": 2500})"}, {200, R"({"available": true})"}};
    app->Get<ICurrencyService>().UpdateCurrencyFromUserDto({.amountCoffee = 1});
    EXPECT_EQ(Timers(), 0) << "nothing is read before the main menu loads";
    coffee.Init();
    EXPECT_EQ(coffee.RemainMilliSeconds(), 2500);
    // 2500 less 2000 leaves 500. The next second goes past zero, where the remaining time stops,
    // and brings one account refresh and the second reading of the timer.
    Pass(2s);
    EXPECT_EQ(coffee.RemainMilliSeconds(), 500);
    EXPECT_EQ(account.Updates, 0);
    Pass(1s);
    EXPECT_EQ(coffee.RemainMilliSeconds(), 0);
    EXPECT_EQ(account.Updates, 1);
    EXPECT_EQ(Timers(), 2);
}

TEST_F(CurrencyTest, OnlyAGivenBonusIsAnAnswer)
{
    const auto ask = [&] { return Run(app->Get<ICurrencyService>().AccrualEndOfChapterBonusRequest(1, 0, 101)); };
    // The four calls use up the four answers in order. An empty object counts as no bonus, though
    // its status is 200.
    requests.Answers = {{"bonus", {{502}, {404, "no such chapter"}, {200, "{}"}, {200, R"({"donuts": 3})"}}}};
    for (int i = 0; i < 3; ++i)
        EXPECT_FALSE(ask());
    EXPECT_EQ(ask()->Donuts, 3);
}

TEST_F(CurrencyTest, AFailedTimerIsReadAgainUntilItSucceeds)
{
    auto& coffee = app->Get<SoftCurrencyService>();
    account.HasToken = false;
    requests.Answers["timerType=4"] = {{502}, {200, "<html>"}, {200, R"({"available": false, "nextAction": 60000})"}};
    coffee.Init();
    Pass(5s);
    EXPECT_EQ(Timers(), 0) << "nobody is logged in";
    account.HasToken = true;
    // Init isn't called again, so the service has to notice the login itself. It reads the timer
    // three times in these seconds: 502, unreadable, then a minute to go.
    Pass(5s);
    EXPECT_GT(coffee.RemainMilliSeconds(), 0);
    activity.PauseEvent(true);
    const auto left = coffee.RemainMilliSeconds().Value();
    Pass(10s);
    EXPECT_EQ(coffee.RemainMilliSeconds(), left) << "stands still in the background";
    activity.PauseEvent(false);
    // The fourth reading comes with the return to the foreground, as the stopped countdown no
    // longer matches the server's.
    EXPECT_EQ(Timers(), 4);
}

} // namespace
