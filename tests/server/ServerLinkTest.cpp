/*
 * Runs the account, login, currency and transfer services against a local game server that can be
 * told to fail. The fixture binds them into one container and connects, and LogIn brings in a
 * guest whose account is loaded. A test then sets a fault, makes a call and lets time pass with
 * Await, which is given the server as well. The outcome is read from the balance, from the results
 * of the calls and from the number of requests that the server counted.
 */
#include "core/AppActivityController.h"
#include "core/ServerAddresses.h"
#include "devserver/GameServer.h"
#include "economy/EconomyBindings.h"
#include "economy/ICurrencyService.h"
#include "platform/Log.h"
#include "platform/Preferences.h"
#include "platform/Scenes.h"
#include "platform/services/RecordedAppMetrica.h"
#include "save/SettingsSaverService.h"
#include "server/AccountService.h"
#include "server/AuthService.h"
#include "server/AuthUserPrefs.h"
#include "server/GuestAuthService.h"
#include "server/IConnect.h"
#include "server/IRequestService.h"
#include "server/NetworkBindings.h"
#include "server/TransferringProgressService.h"
#include "tests/support/Await.h"
#include "tests/ui/ScreenFixture.h"

#include <QTemporaryDir>

namespace Code {

// The real services with the real server: a guest's purse on a bad network.
struct ServerLinkTest : ScreenFixture
{
    GameServer server;
    QTemporaryDir folder;
    Preferences preferences{""};
    // Takes its path from folder, which therefore has to stand above it.
    RecordedAppMetrica metrica{folder.path()};
    IRequestService* requests = nullptr;

    // The addresses, preferences and metrics are bound before the first Get, because that is when
    // services begin to be made. Connecting comes last and is awaited, so a test starts with a
    // link that is already up.
    ServerLinkTest()
    {
        Log::SetPrinting(false);
        app->BindValue(AppSettingsConfig());
        app->BindValue(
            ServerAddresses{server.Url(0), server.Url(1), server.Url(2), server.Url(3), {server.ContentUrl()}});
        app->BindInstance(preferences);
        app->BindInstance<RecordedAppMetrica, IAppMetrica>(metrica);
        app->Bind<AppLife>();
        app->Bind<Scenes>().As<IScenes>();
        app->Bind<AppActivityController>();
        app->Bind<SettingsSaverService>().As<ISettingsSaverService>();
        app->Bind<AccountService>().As<IAccountService>();
        app->Bind<AuthUserPrefs>();
        app->Bind<GuestAuthService>().As<IGuestAuthService>();
        app->Bind<AuthService>().As<IAuthService>();
        app->Bind<TransferringProgressService>().As<ITransferringProgress, ITransferArrival>();
        BindNetwork(*app);
        BindEconomy(*app);
        requests = &app->Get<IRequestService>();
        Await(app->Get<IConnect>().Initialize(UrlType::Direct), server);
    }
    // Printing is switched for the whole process, so it has to be given back to the tests that
    // follow.
    ~ServerLinkTest() override { Log::SetPrinting(true); }

    // LoginByGuest hands back nothing to wait for, so the login is seen by its property. The
    // account is fetched afterwards, so that the balance is known when this returns.
    void LogIn()
    {
        auto& auth = app->Get<IAuthService>();
        auth.LoginByGuest();
        Await(WaitUntil([&] { return auth.isLoggedIn().Value(); }, {}), server);
        Await(app->Get<IAccountService>().UpdateAccount(), server);
    }
};

TEST_F(ServerLinkTest, AChoiceIsPaidOnceWhateverHappensToTheAnswer)
{
    constexpr int choice = 1010522, chapter = 101;
    const Fault faults[] = {{.status = 403}, {.status = 502}, {.kind = "half"}, {.kind = "hangup"}, {.kind = "badjson"},
        {.kind = "late", .lasts = 90s}, {.kind = "page"}, {.kind = "{}"}, {.kind = "types"}};
    auto& currency = app->Get<ICurrencyService>();
    int price = 0;
    for (auto fault : faults) {
        SCOPED_TRACE(fault.kind.toStdString() + " " + std::to_string(fault.status));
        preferences.DeleteAll(); // another guest
        app->Get<IAuthService>().Logout();
        LogIn();
        // Read from a purse that no earlier fault has touched, since each round has its own guest.
        const int before = currency.hardCurrencyProperty();
        fault.path = "decrease_new";
        server.Fail(fault);
        const auto paid = Await(currency.MakeCurrencyDebit(PurchaseObjectType::Choice, choice, chapter), server);
        EXPECT_TRUE(paid);
        // Asks the server for the balance, so that the cost is what it really took and not what
        // the game reckoned.
        Await(app->Get<IAccountService>().UpdateAccount(), server);
        const int cost = before - currency.hardCurrencyProperty();
        // The price isn't written down here but learnt from the rounds. If it were 15, costs of 0,
        // 15, 0, 15 would pass, while 15, 30, 15 would fail at the last, as 30 has become the
        // price.
        price = std::max(price, cost);
        EXPECT_TRUE(cost == 0 || cost == price);
        EXPECT_EQ(cost > 0, paid && paid->Status == RequestProcessStatus::Completed);
    }
    // Without this, a server that never took anything would pass.
    EXPECT_GT(price, 0);
}

TEST_F(ServerLinkTest, AnOlderBalanceThatComesLaterDoesntCount)
{
    LogIn();
    auto& account = app->Get<IAccountService>();
    server.Fail({.path = "account/get", .kind = "late"});
    const auto older = account.UpdateAccount();
    // The second puts the older question on its way before the balance changes.
    Await(DelayRealtime(1s), server);
    server.Control("balance donuts 77");
    const auto newer = account.UpdateAccount();
    EXPECT_FALSE(older.IsDone()) << "who waits for it pays by what is known then";
    Await(newer, server);
    Await(older, server);
    // Leaves time for a late answer to do its harm before the balance is read.
    Await(DelayRealtime(10s), server);
    EXPECT_EQ(app->Get<ICurrencyService>().hardCurrencyProperty(), 77);
}

// Nobody else may ask for them for hours.
TEST_F(ServerLinkTest, BalancesThatTheServerCouldntTellComeLaterUnlessThePlayerHasLeft)
{
    auto& account = app->Get<IAccountService>();
    // The fault stays until EndFaults. The count is taken after the failed update, so what is
    // added to it later comes from the game's own repeats.
    const auto askInVain = [&] {
        server.Control("fault account/get null times 0");
        Await(account.UpdateAccount(), server);
        return server.CountRequests("account/get");
    };
    LogIn();
    server.Control("balance donuts 130");
    const int asked = askInVain();
    Await(DelayRealtime(6min), server);
    // A steady repeat every 10 seconds would make 36 requests in these six minutes and fail.
    EXPECT_LT(server.CountRequests("account/get") - asked, 30) << "ever more seldom";
    server.EndFaults();
    // As long again, because the pauses have grown by now.
    Await(DelayRealtime(6min), server);
    EXPECT_EQ(app->Get<ICurrencyService>().hardCurrencyProperty(), 130);

    // A second failure, so that repeats are due when the player logs out. One more request within
    // the minute would show that they outlive the login.
    const int last = askInVain();
    app->Get<IAuthService>().Logout();
    Await(DelayRealtime(1min), server);
    EXPECT_EQ(server.CountRequests("account/get"), last);
}

TEST_F(ServerLinkTest, AnExpiredTokenIsRenewedUnseen)
{
    LogIn();
    server.Control("expire");
    server.Fail({.path = "account/get", .kind = "late"}); // one is refused when the others have logged in
    const auto url = server.Url() + "apiv4/account/get";
    // All three are sent before any is awaited, so they meet the expired token together.
    std::vector<Task<QString>> all;
    for (int i = 0; i < 3; ++i)
        all.push_back(requests->SendRequest(RequestData::Get(url)));
    for (const auto& answer : Await(WhenAll(all), server))
        EXPECT_TRUE(answer.contains("amountDonut"));
    // The guest's own login and one renewal, which the three requests share.
    EXPECT_EQ(server.CountRequests("auth/login"), 2);
}

TEST_F(ServerLinkTest, ARefusedDeviceIdDoesntBringOneLoginAfterTheOther)
{
    LogIn();
    preferences.SetString("device_id", "another");
    server.Fail({.path = "set_deviceid", .status = 403, .times = 0});
    EXPECT_TRUE(Await(app->Get<IAuthService>().ReLogin(), server));
    Await(DelayRealtime(60s), server);
    // The refused request may be repeated, about once a second at most, but the repeats must not
    // each bring a login.
    EXPECT_LE(server.CountRequests("set_deviceid"), 60);
    EXPECT_EQ(server.CountRequests("auth/login/userID"), 3);
}

TEST_F(ServerLinkTest, ALoginThatThePlayerHasLeftChangesNothing)
{
    LogIn();
    // A changed id gives the login a reason to send set_deviceid. Otherwise the zero at the end
    // would prove nothing.
    preferences.SetString("device_id", "another");
    server.Fail({.path = "auth/login/userID", .kind = "late"});
    auto& auth = app->Get<IAuthService>();
    const auto login = auth.ReLogin();
    Await(DelayRealtime(1s), server);
    auth.Logout();
    // Read without waiting: Logout itself has to end the login that is under way, with false.
    EXPECT_FALSE(login.Result());
    Await(DelayRealtime(20s), server);
    EXPECT_FALSE(auth.isLoggedIn());
    EXPECT_EQ(server.CountRequests("set_deviceid"), 0);
}

TEST_F(ServerLinkTest, ThatThereIsNoSuchAccountOnlyTheServerSays)
{
    LogIn();
    auto& transferring = app->Get<ITransferringProgress>();
    server.Fail({.path = "check_moved", .status = 404});
    const auto refused = Await(transferring.CheckUidModifiability("7"), server);
    EXPECT_TRUE(refused && !refused->moved);
    // Fails without end, so that no repeat can turn it into an answer. The result is then empty,
    // unlike that of the 404, which holds moved as false.
    server.Fail({.path = "check_moved", .status = 500, .times = 0});
    EXPECT_FALSE(Await(transferring.CheckUidModifiability("7"), server));
}

TEST_F(ServerLinkTest, AnAccountThatTheServerHandedOverIsNotLostOnTheWay)
{
    LogIn();
    const auto earlier = app->Get<IAccountService>().GetUId();
    auto& transferring = app->Get<ITransferringProgress>();
    // The server is away for a while.
    server.Fail({.path = "set_moved", .kind = "late", .lasts = 60s});
    auto moved = transferring.ChangeUid(earlier);
    Await(DelayRealtime(1s), server);
    server.Stop();
    Await(DelayRealtime(60s), server);
    server.Return();
    EXPECT_TRUE(Await(moved, server));
    // The game was closed before it heard of that: whoever tries again comes to the end, but nobody else.
    EXPECT_EQ(Await(transferring.CheckUidModifiability(earlier), server)->moved, false);
    EXPECT_TRUE(Await(transferring.ChangeUid(earlier), server));
    // From here on the same account is asked for under another device id, so it counts as moved
    // and can't be taken again. The last check shows that the refused attempt didn't alter that.
    transferring.RewriteDeviceId("earlier");
    EXPECT_EQ(Await(transferring.CheckUidModifiability(earlier), server)->moved, true);
    EXPECT_FALSE(Await(transferring.ChangeUid(earlier), server));
    EXPECT_EQ(Await(transferring.CheckUidModifiability(earlier), server)->moved, true);
}

} // namespace Code
