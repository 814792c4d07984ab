/*
 * Buys save slots through the game's real services and compares the result with what reached the
 * server, the slots that are open and the donuts left. Text commands set the balance and the
 * faults at the server, past the game's own knowledge. Unreached is expected where no purchase was
 * sent, Unknown where one was sent but its outcome could not be learned.
 */
#include "economy/ICurrencyService.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "tests/save/StoryPlayer.h"

using namespace Code;
using enum SlotPurchaseResult;

namespace {

// The second slot costs 30 donuts and each further one 10 more.
struct SlotPurchaseTest : StoryPlayer
{
    Task<SlotPurchaseResult> Buy() { return Slots().BuySlotAsync(Story, Slots().GetSlotPrice(Story).value()); }
    // Counts from the start of the server, and EndFaults() does not reset it, so a second purchase
    // in a test adds to the first.
    int Requests() const { return server.CountRequests("user/buy_save_slot"); }
    int OpenSlots() { return Slots().GetOpenSlotsCount(Story); }
    int Donuts() { return Get<ICurrencyService>().hardCurrencyProperty(); }
};

} // namespace

TEST_F(SlotPurchaseTest, IsSentOnceAndJudgedByWhatTheServerHas)
{
    struct
    {
        const char* fault;
        int donuts;
        SlotPurchaseResult result;
        // A 403 is followed by one more attempt, hence 2. The others must not be sent again, even
        // where the result stays Unknown.
        int sent;
    } const cases[] = {
        {"slow", 200, HardCurrencyPurchase, 1},
        {"late lasts 600", 200, HardCurrencyPurchase, 1}, // bought, but the answer comes too late
        {"half", 200, HardCurrencyPurchase, 1}, {"hangup", 200, HardCurrencyPurchase, 1}, {"silence", 200, Unknown, 1},
        {"409", 200, Failed, 1}, {"502", 200, Unknown, 1}, {"403 times 2", 200, Failed, 2}, {"502", 10, Unknown, 1},
        {"slow", 10, TooLittle, 1}, // which the server decides; there is no store here
    };
    for (const auto& [fault, donuts, result, sent] : cases) {
        SCOPED_TRACE(fault);
        // The cases share one player, so what is bought stays bought: the first four cost 30, 40,
        // 50 and 60, and the rest are offered the sixth slot for 70.
        const int slotsBefore = OpenSlots(), sentBefore = Requests();
        const int price = Slots().GetSlotPrice(Story).value();
        server.EndFaults();
        server.Control("balance donuts " + QString::number(donuts));
        server.Control(QString("fault user/buy_save_slot ") + fault);
        EXPECT_EQ(Await(Buy(), server), result);
        const bool isBought = result == HardCurrencyPurchase;
        EXPECT_EQ(Requests(), sentBefore + sent);
        EXPECT_EQ(OpenSlots(), slotsBefore + isBought);
        EXPECT_EQ(Donuts(), donuts - (isBought ? price : 0));
    }
}

TEST_F(SlotPurchaseTest, WithoutANetworkNothingIsTaken)
{
    server.Stop();
    EXPECT_EQ(Await(Buy(), server), Unreached);
    EXPECT_EQ(Requests(), 0);
}

// As long as the server answers, and the button waits.
TEST_F(SlotPurchaseTest, ASlowServerSellsUntilTheBuyerHasGivenUp)
{
    server.Control("balance donuts 200");
    server.Control("fault / late lasts 1.5 times 0");
    EXPECT_EQ(Await(Buy(), server), HardCurrencyPurchase);
    EXPECT_EQ(Requests(), 1);

    // Fifteen rounds of 3 s with an account update in each keep the server answering for 45 s
    // while the purchase is held up. The result is then read without a further wait, so the
    // purchase must have ended by itself.
    const auto buyWhileAnswered = [&] {
        const auto buying = Buy();
        for (int i = 0; i < 15; ++i) {
            Forget(Get<IAccountService>().UpdateAccount());
            Await(Delay(3s), server);
        }
        return buying.Result();
    };
    server.EndFaults();
    server.Control("fault stories_progress late lasts 16 times 0");
    EXPECT_EQ(buyWhileAnswered(), Unreached);
    EXPECT_EQ(Requests(), 1);

    // The purchase is refused for its token alone, and the new one comes too late.
    server.EndFaults();
    server.Control("fault stories_progress late lasts 9.8 times 0");
    server.Control("fault user/buy_save_slot 403");
    server.Control("fault auth/login late lasts 4.6 times 0");
    EXPECT_EQ(buyWhileAnswered(), Unknown);
    // One from the first purchase and one from here: after the refusal it was not sent a second
    // time.
    EXPECT_EQ(Requests(), 2);
    EXPECT_EQ(OpenSlots(), 2);
}

TEST_F(SlotPurchaseTest, WhatCantBeReadBesideItIsNoRefusal)
{
    server.Control("balance donuts 200");
    server.Control("fault stories_progress 404 times 0");
    EXPECT_EQ(Await(Buy(), server), Unreached);
    EXPECT_EQ(Requests(), 0);

    server.EndFaults();
    server.Control("fault user/buy_save_slot late lasts 1");
    const auto buying = Buy();
    // The reading must fail only after the purchase has reached the server. Set any earlier, the
    // 404 would stop the purchase before it is sent, as above.
    for (; Requests() == 0; loop.Step())
        Settle(server);
    server.Control("fault stories_progress 404 times 0");
    EXPECT_EQ(Await(buying, server), Unknown);
    server.EndFaults();
    EXPECT_EQ(Await(Buy(), server), None) << "it is there";
    EXPECT_EQ(Requests(), 1);
}

TEST_F(SlotPurchaseTest, AnotherPriceThanTheButtonNamedIsAskedForFirst)
{
    server.Control("balance donuts 200");
    EXPECT_EQ(Await(Slots().BuySlotAsync(Story, 25), server), PriceChanged);
    EXPECT_EQ(Requests(), 0);
}

TEST_F(SlotPurchaseTest, PressedTwiceItIsOnePurchase)
{
    server.Control("balance donuts 200");
    // Both are begun before either is awaited. The second gets the result of the first, and the
    // 200 donuts lose 30 only once.
    const auto first = Buy(), second = Buy();
    EXPECT_EQ(Await(first, server), HardCurrencyPurchase);
    EXPECT_EQ(Await(second, server), HardCurrencyPurchase);
    EXPECT_EQ(Requests(), 1);
    EXPECT_EQ(Donuts(), 170);
}

TEST_F(SlotPurchaseTest, ASlotThatIsThereMeanwhileIsNotPaidAgain)
{
    server.Control("balance donuts 200");
    // Posted past the slots service, which therefore still offers the slot. The one request
    // counted below is this one.
    const auto url = Get<IAppServerService>().GetBackendURL() + "user/buy_save_slot";
    const auto onAnotherDevice = RequestData::Post(url, QByteArray(R"({"storyId":1})"));
    ASSERT_TRUE(Await(Get<IRequestService>().SendWebRequest(onAnotherDevice), server).IsCompleted());
    EXPECT_EQ(Await(Buy(), server), None);
    EXPECT_EQ(Requests(), 1);
    EXPECT_EQ(OpenSlots(), 2);
}

TEST_F(SlotPurchaseTest, AGameKilledBeforeTheAnswerFindsTheSlotAndPaysNoMore)
{
    server.Control("balance donuts 200");
    server.Control("fault user/buy_save_slot late lasts 60");
    Forget(Buy());
    for (; Requests() == 0; loop.Step())
        Settle(server);
    End();
    Begin();
    LoadSlots();
    // Long enough for the late answer, or for a purchase sent again by the restarted game, to show
    // up in the counts.
    Await(Delay(2min), server);
    EXPECT_EQ(Requests(), 1);
    EXPECT_EQ(OpenSlots(), 2);
    EXPECT_EQ(Donuts(), 170);
}
