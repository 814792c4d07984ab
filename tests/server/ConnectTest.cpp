/*
 * Starts a local game server with several addresses, stops, delays or breaks some of them, and
 * checks which one Connect settles on. AppServerService is built on the same Connect, so the
 * addresses it hands out follow what Initialize has found. Await takes the server along with each
 * task it waits for, and several tests measure real time, so the delays are part of what is
 * checked.
 */
#include "server/Connect.h"
#include "server/AppServerService.h"

#include "devserver/GameServer.h"
#include "platform/Log.h"
#include "tests/support/Await.h"

#include <gmock/gmock.h>

using namespace Code;

namespace {

struct ConnectTest : testing::Test
{
    FrameLoop loop;
    GameServer server;
    const ServerAddresses addresses{
        server.Url(0), server.Url(1), server.Url(2), server.Url(3), {server.ContentUrl(0), server.ContentUrl(1)}};
    Connect connect;
    AppServerService service;

    ConnectTest()
    {
        // Printing is a static setting of Log and outlives the test, so the destructor has to
        // switch it on again.
        Log::SetPrinting(false);
        connect.Construct(addresses);
        AppSettingsConfig settings;
        settings.UseTestStore = true;
        service.Construct(settings, addresses, connect);
    }
    ~ConnectTest() override { Log::SetPrinting(true); }
    void LeaveOnly(int address)
    {
        // Also brings the chosen address back, so that a test can call it twice, first with 3 and
        // then with 1.
        for (int i = 0; i < GameServer::Addresses; ++i)
            i == address ? server.Return(i) : server.Stop(i);
    }
};

} // namespace

TEST_F(ConnectTest, TakesTheAddressThatAnswers)
{
    LeaveOnly(3);
    Await(connect.Initialize(UrlType::Direct, true), server);
    EXPECT_EQ(service.GetBackendURL(), server.Url(3) + "apiv4/");
    EXPECT_EQ(service.GetAdminPanelUrl(), server.Url(3) + "admin");
    // The shop stays at the first address although the backend has moved to the fourth. The test
    // store set in the constructor gives it this path.
    EXPECT_EQ(service.GetShopUrl(), server.Url(0) + "shop_test/");
    EXPECT_EQ(connect.GetProxyParam(), "mirror2");
    EXPECT_TRUE(connect.IsConnected()) << "what has been seen before lies on the device";
    EXPECT_EQ(connect.CdnAllowed(), server.ContentUrl(0)) << "from there it moves to one that answers";

    // A second search must leave the address found before, which no longer answers.
    LeaveOnly(1);
    Await(connect.Initialize(UrlType::Direct, true), server);
    EXPECT_TRUE(connect.IsConnected());
    EXPECT_EQ(connect.GetProxyParam(), "website");
    EXPECT_EQ(connect.CdnAllowed(), server.ContentUrl(1));
}

TEST_F(ConnectTest, WithoutAnAnswerTheMainServerStaysTheAddress)
{
    server.Stop();
    const auto start = loop.RealTime();
    Await(connect.Initialize(UrlType::Mirror, true), server);
    EXPECT_NEAR((loop.RealTime() - start).count(), 1, 0.5); // two pauses between three attempts
    EXPECT_FALSE(connect.IsConnected());
    // With nothing found the first address is kept, and a link to content comes back unchanged.
    EXPECT_EQ(service.GetBackendDomain(), server.Url(0));
    EXPECT_EQ(connect.GetProxyParam(), "false");
    const auto content = server.ContentUrl(0) + "a.png";
    EXPECT_EQ(connect.PingCheckAndChangeCdnLink(content).Result(), content);

    server.Return();
    // Nobody calls Initialize again. The first search has to go on by itself and notice within
    // this time that the server is back.
    Await(DelayRealtime(11s), server);
    EXPECT_TRUE(connect.IsConnected()) << "the search goes on";
}

TEST_F(ConnectTest, FindsAServerThatTakesItsTime)
{
    for (const auto late : {4s, 9s}) {
        SCOPED_TRACE(late.count());
        // A new Connect for each delay, so that the address found in the first round cannot count
        // for the second.
        Connect fresh;
        fresh.Construct(addresses);
        server.Fail({.path = "", .kind = "late", .times = 0, .lasts = late});
        Forget(fresh.Initialize(UrlType::Direct, true));
        Await(DelayRealtime(45s), server);
        EXPECT_TRUE(fresh.IsConnected());
    }
}

TEST_F(ConnectTest, ANetworkThatShowsNoFolderIsThereAtOnce)
{
    // A refusal with 403 is still an answer and proves that the host can be reached. The limit of
    // half a second shows that no pause between attempts is spent on it.
    server.Fail({.path = "ftp/", .status = 403, .times = 0});
    server.Stop(0);
    const auto start = loop.RealTime();
    Await(connect.Initialize(UrlType::Direct, true), server);
    EXPECT_LT(loop.RealTime() - start, 0.5s);
    EXPECT_EQ(connect.CdnAllowed(), server.ContentUrl(1));
}

TEST_F(ConnectTest, TheLogNamesWhatEachAddressHasAnswered)
{
    QStringList errors;
    const auto listening = Log::Listen([&](const Log::Line& line) {
        if (line.level == LogLevel::Error)
            errors << line.text;
    });
    // Applies to requests at each of the addresses, so the log must name them all and none may
    // count as connected.
    server.Fail({.path = "", .status = 404, .times = 0});
    Await(connect.Initialize(UrlType::Mirror, true), server);
    EXPECT_FALSE(connect.IsConnected());
    for (int i = 0; i < GameServer::Addresses; ++i)
        EXPECT_TRUE(errors.join('\n').contains(server.Url(i) + " answers 404")) << errors.join('\n').toStdString();
}

TEST_F(ConnectTest, ASilentMirrorLosesTheRace)
{
    // One request stays without an answer. The others must be enough to connect.
    server.Fail({.path = "", .kind = "silence", .times = 1});
    Await(connect.Initialize(UrlType::Direct, true), server);
    EXPECT_TRUE(connect.IsConnected());
}

TEST_F(ConnectTest, MovesAnyKnownAddressToTheOneThatAnswers)
{
    LeaveOnly(2);
    // The known start of an address is exchanged and the path kept, so "apiv4/user" at address 0
    // becomes "apiv4/user" at address 2. A host that is not in the list is left alone.
    const auto moved = [&](const QString& url) { return Await(connect.PingAndModifyBackendUrl(url), server); };
    for (const int from : {0, 1, 2, 3})
        EXPECT_EQ(moved(server.Url(from) + "apiv4/user"), server.Url(2) + "apiv4/user");
    EXPECT_EQ(moved("http://elsewhere/apiv4/"), "http://elsewhere/apiv4/");
    // When nothing answers any more, the address found last stays in use.
    server.Stop();
    EXPECT_EQ(moved(server.Url(0)), server.Url(2));
    EXPECT_EQ(connect.BackendAllowedServer(), server.Url(2));
}
