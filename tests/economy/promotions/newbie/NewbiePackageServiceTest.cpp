/*
 * Runs the newbie pack service against canned timer answers and checks whether the pack is
 * offered, has run out or counts as bought. Answer only lays a reply ready; Read makes the service
 * fetch it and steps the loop so that it arrives. The purchase rule shares the signal bus and the
 * preferences with the service, which is how a purchase reaches the status. Each player has a
 * store of their own in a temporary folder.
 */
#include "economy/promotions/newbie/NewbiePackageService.h"
#include "core/AppActivityController.h"
#include "economy/TimersService.h"
#include "economy/purchases/AwardPurchaseRule.h"
#include "economy/purchases/PurchaseSignals.h"
#include "platform/Log.h"
#include "platform/Scenes.h"
#include "save/PlayerPreferences.h"
#include "save/SaveLoad.h"
#include "tests/support/FakeServer.h"
#include "ui/screens/WidgetQueueService.h"

#include <QTemporaryDir>

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

// The timer speaks of waiting, not of the pack: while it isn't available yet, the pack is offered
// for another nextAction milliseconds, here ten minutes. Once it is available, the offer is over.
constexpr auto NotOver = R"({"available": false, "nextAction": 600000})", Over = R"({"available": true})";

struct NewbiePackageServiceTest : Test
{
    NewbiePackageServiceTest()
    {
        Log::SetPrinting(false);
        // Set before the store is constructed, so that the data goes to the temporary folder and
        // not to the home of whoever runs the tests.
        qputenv("XDG_DATA_HOME", folder.path().toUtf8());
        device.Construct(life);
        preferences.Construct(device);
        timers.Construct(addresses, requests);
        service.Construct(
            signalBus, addresses, requests, timers, account, activity, preferences, widgets, queue, scenes);
        rule.Construct(signalBus, preferences);
        rule.Initialize();
        service.Initialize();
        Answer(NotOver);
        Begin("vera");
    }
    ~NewbiePackageServiceTest() override
    {
        service.Dispose();
        device.Dispose();
        loop.EndWaits();
        Log::SetPrinting(true);
    }
    void Begin(const QString& player)
    {
        // The account and the player's store are switched first, so that the service begins with
        // what belongs to this player.
        account.UserId = player;
        device.Open(player);
        service.BeginPlayer();
    }
    void Answer(const char* timer, int code = 200) { requests.Answers["timerType=5"] = {{code, timer}}; }
    void Read()
    {
        service.LoadData();
        loop.Step();
    }
    void Pass(Seconds time)
    {
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end - 1ms;)
            loop.Step(100ms);
    }
    long TimesTold()
    {
        // The record has to end with the blank; one with anything behind it isn't counted.
        return std::ranges::count_if(requests.Asked, [](auto& one) { return one.endsWith("user/timer/set_not_new "); });
    }

    const QTemporaryDir folder;
    FrameLoop loop;
    AppLife life;
    LocalSaveLoad device;
    PlayerPreferences preferences;
    SignalBus signalBus;
    FakeAddresses addresses;
    FakeRequests requests;
    FakeAccount account;
    TimersService timers;
    AppActivityController activity;
    NewbieWidget::Factory widgets;
    WidgetQueueService queue;
    Scenes scenes;
    AwardPurchaseRule rule;
    NewbiePackageService service;
};

TEST_F(NewbiePackageServiceTest, WhoTapsOnWhatAnotherDeviceHasBoughtIsntSoldItAgain)
{
    const auto isOver = [this] {
        const auto answer = service.IsOver(AwardPurchaseRule::NEWBIE_PACK);
        Pass(6s);
        return answer.Result();
    };
    EXPECT_FALSE(isOver());
    // No Read follows, so IsOver can't go by the status known so far and has to ask the server.
    Answer(Over);
    EXPECT_TRUE(isOver());
}

TEST_F(NewbiePackageServiceTest, WithoutAClearAnswerWhatWasKnownStays)
{
    using enum NewbiePackageStatus;
    // Each case starts from the status the one before has left. That is why the same missing
    // answer stands here twice, once staying Offered and once NotOffered. A timer without
    // nextAction is a clear answer: there is no offer.
    const struct
    {
        const char* answer;
        int code;
        NewbiePackageStatus status;
    } cases[] = {{"", 0, Offered}, {"", 502, Offered}, {"{\"avail", 200, Offered},
        {R"({"available": false})", 200, NotOffered}, {"", 0, NotOffered}, {NotOver, 200, Offered},
        {Over, 200, NotOffered}};
    for (const auto& [answer, code, status] : cases) {
        SCOPED_TRACE(answer);
        Answer(answer, code);
        Read();
        Pass(9s); // without an answer it is asked again
        EXPECT_EQ(service.Status(), status);
    }
}

TEST_F(NewbiePackageServiceTest, ItRunsOut)
{
    // The answer says 1.5 seconds, but the pack must still be offered at 1.9 and be gone at 2.1.
    Answer(R"({"available": false, "nextAction": 1500})");
    Read();
    Pass(1.9s);
    EXPECT_EQ(service.Status(), NewbiePackageStatus::Offered);
    Pass(0.2s);
    EXPECT_EQ(service.Status(), NewbiePackageStatus::Expired);
}

TEST_F(NewbiePackageServiceTest, WhatIsOverBeforeItsTimeWasBoughtElsewhere)
{
    // With two seconds left, an Over can simply be the end of the offer and proves no purchase.
    // Below, ten minutes are left, so it must have been bought, and that is written down for the
    // player.
    Answer(R"({"available": false, "nextAction": 2000})");
    Read();
    Answer(Over);
    Read();
    EXPECT_FALSE(service.CheckPackagePurchased()) << "the clocks differ";

    Answer(NotOver);
    Read();
    Answer(Over);
    service.RefreshAfterPurchase({}).Result(); // back from the web shop
    loop.Step();
    EXPECT_TRUE(service.CheckPackagePurchased());
    EXPECT_EQ(preferences.GetInt("nb_status"), 1);
}

TEST_F(NewbiePackageServiceTest, WhoHasBoughtItIsntOfferedAnotherAndTheServerHearsOfItUntilItKnows)
{
    service.RefreshAfterPurchase("donuts_30").Result();
    EXPECT_EQ(service.Status(), NewbiePackageStatus::Offered);
    // The server refuses to take note, so it is told again about a second later. Its timer still
    // says NotOver all the while, and the player's own purchase has to outweigh that.
    requests.Answers["set_not_new"] = {{502}};
    signalBus.Fire(PurchaseSuccessSignal{"pack_1"});
    service.RefreshAfterPurchase("pack_1").Result();
    EXPECT_EQ(service.Status(), NewbiePackageStatus::NotOffered);
    EXPECT_EQ(TimesTold(), 1);
    Pass(1.1s);
    EXPECT_EQ(service.Status(), NewbiePackageStatus::NotOffered);
    EXPECT_EQ(TimesTold(), 2);

    Begin("lev");
    EXPECT_EQ(service.Status(), NewbiePackageStatus::Offered) << "everybody has their own";
    Begin("vera");
    EXPECT_EQ(service.Status(), NewbiePackageStatus::NotOffered);
    // Now the server knows, and a further reading must not tell it again.
    Answer(Over);
    const auto told = TimesTold();
    Read();
    EXPECT_EQ(TimesTold(), told);
}

} // namespace
