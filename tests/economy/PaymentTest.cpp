/*
 * Checks that a payment takes no more than the price the player saw, takes it once, and reports
 * what is known when answers go missing. Pay goes through the payment service with a fake server
 * behind it: the price is checked first, or for something free whether it is still free and not
 * yet owned, and the debit follows if that holds. Run moves frames until the payment ends. Queued
 * answers decide the outcome, and requests.Asked shows which requests were really made.
 */
#include "core/AppActivityController.h"
#include "economy/EconomyBindings.h"
#include "economy/IPaymentService.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/WaitUntilIdle.h"
#include "tests/support/FakeServer.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

constexpr auto BalanceAfter = R"({"amountCoffee": 1, "amountDonut": 3, "amountStar": 0})";

// Adds two things to the fake: a delay before the answer arrives, and a request that never got
// out. The base notes the request and picks its answer at once, so a delay changes when the answer
// is seen, not which one it is.
struct SlowRequests : FakeRequests
{
    // Not a status a server could send. It differs from 0, after which the debit may still have
    // arrived.
    static constexpr int NeverLeft = -1;
    Seconds Late{}; // each answer

    Task<RequestResponse> SendWebRequest(RequestData request) override
    {
        const auto answer = FakeRequests::SendWebRequest(std::move(request));
        // Without a delay nothing is awaited, so the answer is there within the same call.
        if (Late > 0s)
            co_await DelayRealtime(Late);
        if (answer.Result().ResponseCode == NeverLeft)
            co_return RequestResponse{.Status = RequestProcessStatus::Unsent};
        co_return answer.Result();
    }
};

struct PaymentTest : Test
{
    using Answer = FakeRequests::Answer;
    using enum PaymentResult;

    PaymentTest()
    {
        // Bound as FakeRequests, but the overridden SendWebRequest is what the services reach.
        app->BindInstance<FakeRequests, IRequestService>(requests);
        app->BindInstance<FakeAddresses, IAppServerService>(addresses);
        app->BindInstance<FakeAccount, IAccountService>(account);
        app->BindInstance(activity);
        BindEconomy(*app);
        app->Start();
    }
    ~PaymentTest() override { app->Dispose(); }
    Task<Payment> Pay(const Purchase& purchase, std::stop_token stop = {})
    {
        return app->Get<IPaymentService>().Pay(purchase, std::move(stop));
    }
    // Takes a payment that is already under way, so a test can change things between the tap and
    // the answer. Throws what the payment threw.
    Payment Run(const Task<Payment>& payment)
    {
        for (int i = 0; i < 100'000 && !payment.IsDone(); ++i) {
            WaitUntilIdle();
            loop.Step();
        }
        return payment.Result();
    }
    int Count(const char* path)
    {
        return int(std::ranges::count_if(requests.Asked, [&](auto& one) { return one.contains(path); }));
    }

    SlowRequests requests;
    FakeAddresses addresses;
    FakeAccount account;
    AppActivityController activity;
    std::shared_ptr<Container> app = Container::Create();
    FrameLoop loop;
    const Purchase gown{.Type = PurchaseObjectType::CompositeCostume, .Id = 7, .ChapterId = 101, .Price = 25}; // donuts
};

TEST_F(PaymentTest, TakesWhatTheButtonSaidOrTellsWhyNot)
{
    const Answer fine{200, R"({"price": 25, "currency": 1, "available": true})"},
        tooDear{200, R"({"price": 25, "currency": 1, "available": false})"}, paid{200, BalanceAfter};
    // debits counts the requests sent, whatever became of them. isPaidNow is true where this
    // payment took the thing, not where it was owned before.
    struct Case
    {
        const char* what;
        std::deque<Answer> check, debit;
        PaymentResult result;
        int debits = 0;
        bool isPaidNow = false;
    };
    // The button said 25 in currency 1. A price of 20 in currency 0 is taken, 26 is not, and 2 in
    // currency 4 isn't either, however small the number. With 26 the answer also says unavailable,
    // yet PriceChanged wins over TooLittle. After a debit without a clear answer the check
    // decides: 409 means it was paid, while an unchanged price leaves it Unknown, since the debit
    // may still arrive. One that never left is Unreached, because it can't have taken anything.
    const Case cases[] = {
        {"paid", {fine}, {paid}, Owned, 1, true},
        {"cheaper now", {{200, R"({"price": 20, "currency": 0, "available": true})"}}, {paid}, Owned, 1, true},
        {"free for now", {{200, R"({"price": 0, "currency": 4, "available": true})"}}, {paid}, FreeForNow},
        {"owned", {{409}}, {}, Owned},
        {"dearer", {{200, R"({"price": 26, "currency": 1, "available": false})"}}, {}, PriceChanged},
        {"in stars", {{200, R"({"price": 2, "currency": 4, "available": true})"}}, {}, PriceChanged},
        {"too dear", {tooDear}, {}, TooLittle},
        {"not sold", {{400}}, {}, Refused},
        {"no answer", {{0}}, {}, Unreached},
        {"the way to a hotel's page", {{302}}, {}, Unreached},
        {"an answer that says nothing", {{200, "{}"}}, {}, Unreached},
        {"one that says nothing, then one that does", {{200, "{}"}, fine}, {paid}, Owned, 1, true},
        {"an unreadable answer", {{200, "<html>"}}, {}, Unreached},
        {"bought elsewhere meanwhile", {fine}, {{409}}, Owned, 1},
        {"spent elsewhere meanwhile", {fine, tooDear}, {{402}}, TooLittle, 1},
        {"refused all the same", {fine}, {{400}}, Refused, 1},
        {"the debit's answer was lost", {fine, {409}}, {{0}}, Owned, 1, true},
        {"the debit was lost", {fine}, {{0}}, Unknown, 1},
        {"the debit has never left", {fine}, {{SlowRequests::NeverLeft}}, Unreached, 1},
        {"the debit was led to a hotel's page", {fine}, {{302}}, Unknown, 1},
    };
    QStringList errors;
    // Keeps the payment service's own lines, so that other services may log what they like.
    const auto listening = Log::Listen([&](const Log::Line& line) {
        if (line.text.startsWith("[PaymentService]"))
            errors << line.text;
    });
    for (const auto& one : cases) {
        errors.clear();
        requests.Asked.clear();
        account.Updates = 0;
        requests.Answers = {{"decrease_check", one.check}, {"decrease_new", one.debit}};
        const auto payment = Run(Pay(gown));
        EXPECT_EQ(payment.Result, one.result) << one.what;
        EXPECT_EQ(payment.IsPaidNow, one.isPaidNow) << one.what;
        EXPECT_EQ(Count("decrease_new"), one.debits) << one.what;
        // A balance that proved too small is refreshed as well, since the one on show was out of
        // date.
        EXPECT_EQ(account.Updates, one.result == Owned || one.result == TooLittle) << one.what << ": the balance";
        EXPECT_EQ(Count("get_purchases"), one.result == Owned) << one.what;
        const bool isDecidedAnew = one.result == PriceChanged || one.result == FreeForNow;
        // Nothing is logged when the player paid or is to decide anew. Other endings leave a line,
        // even Owned when this payment didn't do it.
        EXPECT_EQ(errors.isEmpty(), one.isPaidNow || isDecidedAnew) << one.what << ": the log";
    }
}

TEST_F(PaymentTest, APriceThatChangesWhileTheServerAnswersIsntPaid)
{
    const Answer free{200, R"({"price": 0, "currency": 1, "available": true})"},
        over{200, R"({"price": 25, "currency": 1, "available": true})"};
    auto given = gown;
    given.Price = 0;
    // After three seconds the first answer is too old to pay on, so the price is asked again and
    // the second answer, 25 instead of 0, stops the payment.
    requests.Late = 3s;
    requests.Answers = {{"decrease_check", {free, over}}, {"decrease_new", {{200, BalanceAfter}}}};
    EXPECT_EQ(Run(Pay(given)).Result, PriceChanged);
    EXPECT_EQ(Count("decrease_new"), 0);

    requests.Answers["decrease_check"] = {free};
    // Asking again can't bring a fresher answer here. The payment has to go through with a price
    // that hasn't changed, or a slow server would never sell.
    requests.Late = 7s;
    EXPECT_TRUE(Run(Pay(given)).IsPaidNow) << "the server is always that slow";
}

TEST_F(PaymentTest, WhatASubscriberGetsFreeIsntCheckedButNeverTakenTwice)
{
    requests.Answers = {
        {"decrease_new", {{200, BalanceAfter}}}, {"get_purchases", {{200, R"({"images": {"3": [31]}})"}}}};
    std::optional<bool> isFree = true;
    // Refers to isFree, so the assignments below change what the same purchases are told: true is
    // free, false no longer free, empty not known.
    const auto ask = [&isFree](std::stop_token) { return Finished(isFree); };
    const Purchase outfit{.Type = PurchaseObjectType::Outfit, .Id = 30, .IsStillFree = ask, .Outfits = {30}};
    const Purchase owned{.Type = PurchaseObjectType::Outfit, .Id = 31, .IsStillFree = ask, .Outfits = {31}};
    // Outfit 31 is in the server's list and 32 isn't, so the pack still has something to give.
    const Purchase rest{.Type = PurchaseObjectType::OutfitPack, .Id = 1, .IsStillFree = ask, .Outfits = {32, 31}};
    EXPECT_TRUE(Run(Pay(outfit)).IsPaidNow);
    EXPECT_EQ(Run(Pay(owned)).Result, Owned);
    EXPECT_EQ(Count("decrease_new"), 1);
    EXPECT_TRUE(Run(Pay(rest)).IsPaidNow) << "one of the pack is missing";
    EXPECT_EQ(Count("decrease_new"), 2);
    isFree = false;
    EXPECT_EQ(Run(Pay(outfit)).Result, PriceChanged) << "used on another device";
    isFree = std::nullopt;
    EXPECT_EQ(Run(Pay(outfit)).Result, Unreached);
    isFree = true;
    // Without the list nobody can tell whether the outfit is owned, so no debit is sent even
    // though it is free.
    requests.Answers["get_purchases"] = {{0}};
    EXPECT_EQ(Run(Pay(outfit)).Result, Unreached);
    EXPECT_EQ(Count("decrease_new"), 2);
    EXPECT_EQ(Count("decrease_check"), 0);
}

// They come while the server is asked what it costs.
TEST_F(PaymentTest, TheNextPlayerDoesntPayForTheLastOnesTap)
{
    requests.Answers = {{"decrease_check", {{200, R"({"price": 25, "currency": 1, "available": true})"}}},
        {"decrease_new", {{200, BalanceAfter}}}};
    // Keeps the check's answer on its way until the player has changed. Without the delay the
    // debit could go out within Pay.
    requests.Late = 0.1s;
    const auto payment = Pay(gown);
    account.UserId = "next";
    EXPECT_THROW(Run(payment), Cancelled);
    // The check left before the change of player, so it is the debit that the new user id must
    // hold back.
    EXPECT_EQ(Count("decrease_check"), 1);
    EXPECT_EQ(Count("decrease_new"), 0);
}

} // namespace
