/*
 * Tries each way to log in with the real provider services, while LateRequests keeps every request
 * open until the test answers it. A login is started on auth, the loop is stepped so that requests
 * go out, and answers are given, withheld or garbled. The last test mixes all of this at random
 * and checks after each step that token, status and user id belong to the same player.
 */
#include "tests/support/FakeServer.h"
#include "tests/support/MemorySettings.h"
#include "tests/support/Setting.h"
#include "tests/ui/FakeLocalization.h"

#include "platform/FrameLoop.h"
#include "platform/Preferences.h"
#include "platform/services/IGoogleSignIn.h"
#include "platform/services/RecordedAppMetrica.h"
#include "server/AuthService.h"
#include "server/AuthUserPrefs.h"
#include "server/GuestAuthService.h"
#include "server/TransferringProgressService.h"
#include "server/login/GoogleAuthService.h"
#include "server/login/PageLogin.h"

#include <gmock/gmock.h>

#include <QTemporaryDir>

#include <random>

using namespace Code;
using namespace testing;

namespace {

// Answers at once with the status that the test has set. The code is handed on to the server only
// after a success.
struct FakeSignIn : IGoogleSignIn
{
    SignInStatus status = SignInStatus::Success;
    Task<SignInStatus> ManuallyAuthenticate() override { return Finished(status); }
    Task<QString> RequestServerSideAccess() override { return Finished(QString("code")); }
};

struct LoginWaysTest : Test
{
    LoginWaysTest()
    {
        userPrefs.Construct(preferences);
        transferring.Construct(addresses, requests, userPrefs, settings);
        guest.Construct(account, addresses, requests, userPrefs);
        vk.Construct(addresses, requests, userPrefs, connect, nullptr);
        tg.Construct(addresses, requests, userPrefs, connect, nullptr);
        apple.Construct(addresses, requests, userPrefs, connect, nullptr);
        google.Construct(addresses, requests, userPrefs, connect, signIn);
        account.UpdateJwtToken({});
        // All the providers are constructed before auth receives them, and the events are
        // subscribed before Initialize starts anything.
        auth.Construct(account, transferring, transferring, localization, connect, metrica, preferences, nullptr, guest,
            &vk, &apple, &google, &tg, nullptr);
        failures += auth.AuthFailedEvent.Subscribe([this] { told << "failed"; });
        failures += auth.AuthInterruptedEvent.Subscribe([this] { told << "interrupted"; });
        auth.Initialize();
    }
    // The requests that have been sent, answered one after the other.
    void Answer(const QByteArray& answer, int code = 200)
    {
        // The list is taken out before the answers are given, because an answer may lead to a new
        // request. That one lands in the emptied list and waits for the next call.
        for (auto& one : std::exchange(requests.open, {}))
            one.Answer(answer, code);
    }

    FrameLoop loop;
    QTemporaryDir folder;
    Preferences preferences{""};
    AuthUserPrefs userPrefs;
    LateRequests requests;
    FakeAddresses addresses;
    FakeAccount account;
    FakeConnect connect;
    FakeLocalization localization;
    FakeSignIn signIn;
    RecordedAppMetrica metrica{folder.path()};
    MemorySettings settings;
    TransferringProgressService transferring;
    GuestAuthService guest;
    VKAuthService vk;
    TGAuthService tg;
    AppleAuthService apple;
    GoogleAuthService google;
    QStringList told;
    Subscriptions failures;
    // Declared last and so destroyed first, while the providers and stores it was given still
    // exist.
    AuthService auth;
};

} // namespace

TEST_F(LoginWaysTest, ThePageIsAskedOnceASecondUntilSomebodyHasCompletedIt)
{
    auth.LoginByVk();
    // None of these holds a token, so each means that the page is not completed yet. Even an
    // unreadable answer or a user id alone must not end the asking.
    for (const auto* notYet : {R"({"error": "NOT_YET"})", "", "<html>", R"({"userId": "7"})"}) {
        // Nothing is sent before the second is over, neither at the start nor after an answer.
        EXPECT_TRUE(requests.open.empty());
        loop.Step(1s);
        ASSERT_EQ(requests.open.size(), 1u) << notYet;
        EXPECT_EQ(requests.open[0].Path(), "auth/login/vk");
        EXPECT_EQ(requests.open[0].Body()["DeviceID"].Text(), userPrefs.GetDeviceId());
        // The state must not give away the device id, which travels separately in the body.
        EXPECT_FALSE(requests.open[0].Body()["state"].Text().contains(userPrefs.GetDeviceId()));
        Answer(notYet);
    }
    loop.Step(1s);
    Answer(R"({"token": "abc", "userId": "7"})");
    EXPECT_TRUE(auth.isLoggedIn());
    EXPECT_EQ(auth.GetLoginStatus(), "Account.VK.Link");
    EXPECT_EQ(userPrefs.GetUserIdFromPrefs(), "7");
    // After the login the asking has to stop. Five seconds would be enough for further requests to
    // show.
    loop.Step(5s);
    EXPECT_TRUE(requests.open.empty());
    EXPECT_TRUE(told.isEmpty());
}

TEST_F(LoginWaysTest, EachFirstLoginHasOneEnd)
{
    auth.LoginByTg();
    // The page is never completed. The login has to give up by itself within these steps and tell
    // so once, not once for each poll.
    for (int polls = 0; polls < 125; ++polls) {
        loop.Step(1s);
        Answer("");
    }
    EXPECT_EQ(std::exchange(told, {}), QStringList("failed"));

    // Giving up in the sign-in window interrupts, an error there fails, and neither sends a
    // request. After a success there is one request, and its missing answer makes the login fail.
    const std::pair<SignInStatus, const char*> cases[] = {{SignInStatus::Canceled, "interrupted"},
        {SignInStatus::InternalError, "failed"}, {SignInStatus::Success, "failed"}};
    for (const auto& [status, end] : cases) {
        signIn.status = status;
        auth.LoginByGoogle();
        EXPECT_EQ(requests.open.size(), status == SignInStatus::Success ? 1u : 0u);
        Answer("", 0);
        EXPECT_EQ(std::exchange(told, {}), QStringList(end));
    }
    EXPECT_FALSE(auth.isLoggedIn());
}

TEST_F(LoginWaysTest, AStoredAppleAccountLogsInSilently)
{
    preferences.SetString("login_status", "3");
    for (const auto* known : {"", "7"}) {
        userPrefs.SaveUserIdInPrefs(known);
        // The fixture has already initialized auth without a stored status. This second call reads
        // the "3" stored above.
        auth.Initialize();
        loop.Step();
        ASSERT_EQ(requests.open.size(), 1u);
        EXPECT_EQ(requests.open[0].Path(), "auth/login/userID");
        EXPECT_EQ(requests.open[0].Body()["userID"].Text(), known);
        // The empty id is sent as well and refused by the server, which gives the single "failed"
        // expected at the end. With "7" the same path logs in without a word.
        Answer(*known ? R"({"token": "abc", "userId": "7"})" : R"({"error": "USER_NOT_FOUND"})");
        EXPECT_EQ(auth.isLoggedIn().Value(), *known != 0);
    }
    EXPECT_EQ(told, QStringList("failed"));
    EXPECT_EQ(auth.GetLoginStatus(), "Account.Apple.Link");
}

// Tapped at any time, answered late, lost or unreadable: nobody plays with another's token, and nobody's login returns
// after another has begun. LOGINS_SEED=17 plays others.
TEST_F(LoginWaysTest, TokenStatusAndUserIdBelongToOnePlayer)
{
    const std::pair<AuthStatus, void (IAuthService::*)()> ways[] = {{AuthStatus::Guest, &IAuthService::LoginByGuest},
        {AuthStatus::VK, &IAuthService::LoginByVk}, {AuthStatus::TG, &IAuthService::LoginByTg},
        {AuthStatus::Google, &IAuthService::LoginByGoogle}, {AuthStatus::Apple, &IAuthService::LoginByApple}};
    // Each address answers with a player of its own, whose name serves as token and user id. A
    // mix-up between two logins is therefore visible in the values themselves.
    const std::map<QString, QString> players{{"auth/login", "guest"}, {"auth/login/vk", "vk"}, {"auth/login/tg", "tg"},
        {"auth/login/google", "google"}, {"auth/login/apple", "apple"}};
    const std::map<AuthStatus, QString> owners{{AuthStatus::Guest, "guest"}, {AuthStatus::VK, "vk"},
        {AuthStatus::TG, "tg"}, {AuthStatus::Google, "google"}, {AuthStatus::Apple, "apple"}};
    // The seed is fixed unless the setting changes it, so a failing step can be played again.
    std::mt19937 random(unsigned(Setting("LOGINS_SEED", 5)));
    const auto chance = [&](int oneIn) { return random() % oneIn == 0; };
    const auto answerTo = [&](const LateRequests::Asked& asked) -> QByteArray {
        // One answer in five is broken, and of those about half are empty and half are cut off
        // within the JSON.
        if (chance(5))
            return chance(2) ? "" : "{\"tok";
        if (asked.Path() == "auth/check_deviceid")
            return "true";
        // A login by user id gives back the id it was asked with. An empty one is refused, as
        // nobody is stored yet.
        const auto known = asked.Body()["userID"].Text();
        const auto id = asked.Path() == "auth/login/userID" ? known : players.at(asked.Path());
        return id.isEmpty() ? R"({"error": "USER_NOT_FOUND"})"
                            : QString(R"({"token": "%1", "userId": "%1"})").arg(id).toUtf8();
    };
    int logins = 0;
    AuthStatus wanted = AuthStatus::None, before = AuthStatus::None;
    for (int step = 0; step < 20'000 && logins < 500; ++step) {
        if (chance(4)) { // also while the menu of the one who has come in is on its way
            const auto& [status, way] = ways[random() % std::size(ways)];
            // A tap while somebody is logged in must not change who that is, so the expectation
            // moves only when nobody is.
            wanted = auth.isLoggedIn() ? wanted : status;
            (auth.*way)();
        }
        if (chance(9))
            Forget(auth.ReLogin());
        if (!requests.open.empty() && chance(2)) {
            const auto place = requests.open.begin() + random() % requests.open.size();
            const auto asked = *place;
            // Picks any open request, so the answers come out of order. It is copied and erased
            // first, because answering may add requests and make the iterator invalid.
            requests.open.erase(place);
            asked.Answer(answerTo(asked));
        }
        // Long steps let the logins that poll once a second get on, and single frames let taps and
        // answers fall between two polls.
        loop.Step(chance(3) ? Seconds(1s) : FrameLoop::Frame);
        if (!auth.isLoggedIn()) {
            // No token may remain or arrive while nobody is logged in.
            ASSERT_EQ(account.Token.Value(), "");
            continue;
        }
        const auto owner = owners.at(auth.GetAuthStatus());
        ASSERT_EQ(account.Token.Value(), owner) << "step " << step;
        ASSERT_EQ(userPrefs.GetUserIdFromPrefs(), owner) << "step " << step;
        // Allowed are the way tapped last and, after BackToLogin, the one that had been left. Any
        // other status means that a login given up has come back.
        ASSERT_THAT(auth.GetAuthStatus(), AnyOf(wanted, before)) << "step " << step;
        if (chance(3)) {
            ++logins;
            const bool isComingBack = chance(3);
            // Read before Logout, which resets the status. A plain logout stores None, so an
            // earlier player is no longer allowed to return.
            before = isComingBack ? auth.GetAuthStatus() : AuthStatus::None;
            auth.Logout();
            if (isComingBack)
                Forget(auth.BackToLogin());
        }
    }
    // Shows that the loop ended by reaching its logins and not by running out of steps, in which
    // case the checks above might hardly have run.
    EXPECT_EQ(logins, 500);
}
