/*
 * Takes payments through the provider's page against a local server and records what the manager
 * reports, in order. The manager hands out the page's address, the fixture opens it in the
 * player's browser, and the link followed there decides between approved and cancelled. Await
 * keeps the server and the frame loop going meanwhile.
 */
#include "devserver/GameServer.h"
#include "economy/purchases/yookassa/YookassaPurchaseManager.h"
#include "economy/purchases/yookassa/YookassaService.h"
#include "platform/Json.h"
#include "tests/support/Await.h"
#include "tests/support/PlayersBrowser.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

struct WebPaymentTest : Test
{
    WebPaymentTest()
    {
        // The service is set up before the manager, which works through it.
        service.Construct({server.Url(), "17", "key"});
        manager.Construct(service);
        subscriptions += manager.PaymentApproved.Subscribe([this] { outcomes.push_back("approved"); });
        subscriptions += manager.PaymentCanceled.Subscribe([this] { outcomes.push_back("cancelled"); });
        subscriptions += manager.PaymentGenerated.Subscribe([this](const QString& page) {
            outcomes.push_back("page");
            QDesktopServices::openUrl(page);
        });
    }
    FrameLoop loop;
    GameServer server;
    PlayersBrowser browser;
    YookassaService service;
    YookassaPurchaseManager manager;
    std::vector<std::string> outcomes;
    Subscriptions subscriptions;
};

TEST_F(WebPaymentTest, IsPaidOrCancelledOnTheProvidersPage)
{
    server.Fail({.path = "payments/", .kind = "hangup", .times = 1}); // made, but its answer is lost
    for (const auto& [link, outcome] : {std::pair("Pay 199", "approved"), {"Cancel", "cancelled"}}) {
        outcomes.clear();
        std::stop_source end;
        const auto payment = manager.MakePayment("vera@lamp.test", 199, "Donuts", end.get_token());
        // Five seconds without a click must bring the page and nothing else: no outcome is
        // reported before the player decides.
        Await(Delay(5s), server);
        ASSERT_THAT(outcomes, ElementsAre("page"));
        Await(browser.Follow(link), server);
        Await(payment, server);
        EXPECT_THAT(outcomes, ElementsAre("page", outcome));
    }
    std::vector<QByteArray> made;
    for (const auto& request : server.Requests())
        if (!request.body.isEmpty())
            made.push_back(request.body);
    // Two payments make three requests with a body: the first, whose answer was lost, its
    // repetition, and the one that is cancelled in the second round.
    ASSERT_EQ(made.size(), 3);
    const auto body = *Json::Read<Json::Value>(made[0]);
    EXPECT_EQ(body["amount"]["value"].Int(), 199);
    // The receipt repeats the price for its item, and both have to be the same 199.
    EXPECT_EQ(body["receipt"]["items"][0]["amount"]["value"].Int(), 199);
    EXPECT_EQ(body["receipt"]["customer"]["email"].Text(), "vera@lamp.test");
}

TEST_F(WebPaymentTest, NothingIsPaidWithoutAKey)
{
    service.Construct({server.Url(), "17", ""});
    Await(manager.MakePayment("vera@lamp.test", 199, "Donuts"), server);
    EXPECT_THAT(outcomes, IsEmpty());
    EXPECT_THAT(server.Requests(), IsEmpty());
    // Basic authentication joins both parts with a colon, here "17:key", and encodes them in
    // Base64.
    EXPECT_EQ(YookassaService::Authenticate("17", "key"), "Basic MTc6a2V5");
}

} // namespace
