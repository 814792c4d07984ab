/*
 * Runs the real AuthService, guest login and transfer service over stored preferences, with fakes
 * for the network, the account and the connection, and checks what each login leaves behind. A
 * test stores a login status and ids, sets the answers of the server and calls Start(), which
 * builds a service from that state. One loop.Step() then lets the login run that Initialize has
 * set going. The outcome is read from the token of the account, the preferences, the list of
 * requests and the texts and events collected in told.
 */
#include "tests/support/FakeServer.h"
#include "tests/support/MemorySettings.h"
#include "tests/ui/FakeLocalization.h"

#include "platform/FrameLoop.h"
#include "platform/Preferences.h"
#include "platform/services/RecordedAppMetrica.h"
#include "server/AuthService.h"
#include "server/AuthUserPrefs.h"
#include "server/GuestAuthService.h"
#include "server/TransferringProgressService.h"

#include <gmock/gmock.h>

#include <QTemporaryDir>

using namespace Code;
using namespace testing;

namespace {

// A provider whose answer the test gives when it likes.
struct SlowProvider : IVKAuthService
{
    void Auth(Callback callback, std::stop_token) override { waiting.push_back(std::move(callback)); }
    void ExpressAuth(Callback callback, std::stop_token) override { waiting.push_back(std::move(callback)); }
    QString StatusKey() const override { return "Account.VK.Link"; }
    std::vector<Callback> waiting;
};

const QByteArray Login = R"({"token": "abc", "userId": "7", "error": null})";

// Stands for one device. The preferences, the account and the fakes outlive each service that
// Start() returns, so a second Start() finds what the first one has stored.
struct AuthTest : Test
{
    AuthTest()
    {
        // The order counts: transferring and guest are both handed userPrefs, which needs its
        // preferences first.
        userPrefs.Construct(preferences);
        transferring.Construct(addresses, requests, userPrefs, settings);
        guest.Construct(account, addresses, requests, userPrefs);
        // Begins without a token, so one that is seen later comes from a login in the test.
        account.UpdateJwtToken({});
    }
    // As after a start of the game.
    std::unique_ptr<AuthService> Start()
    {
        auto service = std::make_unique<AuthService>();
        // Just the guest service and VK are given here. The other ways to log in are null, so the
        // tests keep to the stored statuses "1" (guest) and "2" (VK) and to values that count as
        // none.
        service->Construct(account, transferring, transferring, localization, connect, metrica, preferences, nullptr,
            guest, &vk, nullptr, nullptr, nullptr, nullptr);
        service->SetAuthPopupText([this](const QString& text) { told << text; });
        // Subscribed before Initialize, so that a failure of the start's own login is heard as
        // well. The handle goes to the fixture, which collects one for each service started.
        failures += service->AuthFailedEvent.Subscribe([this] { told << "failed"; });
        service->Initialize();
        return service;
    }

    // Members are destroyed in reverse order, so the loop, declared first, is still there while
    // the services below it go.
    FrameLoop loop;
    QTemporaryDir folder;
    Preferences preferences{""};
    AuthUserPrefs userPrefs;
    FakeRequests requests;
    FakeAddresses addresses;
    FakeAccount account;
    FakeConnect connect;
    FakeLocalization localization;
    // Reads folder in its initializer and therefore has to be declared after it.
    RecordedAppMetrica metrica{folder.path()};
    MemorySettings settings;
    TransferringProgressService transferring;
    GuestAuthService guest;
    SlowProvider vk;
    QStringList told;
    Subscriptions failures;
};

} // namespace

TEST_F(AuthTest, AGuestIsKnownByTheDeviceAndComesBackSilently)
{
    // A list with a single answer serves repeated requests: this one is used by the login in the
    // block and again by the login after the restart.
    requests.Answers["auth/login"] = {{200, Login}};
    requests.Answers["auth/check_deviceid"] = {{200, "true"}};
    {
        // The block ends the first service before the second begins, so just the preferences and
        // the account carry over.
        const auto auth = Start();
        EXPECT_EQ(auth->GetAuthStatus(), AuthStatus::None);
        auth->LoginByGuest();
        EXPECT_TRUE(auth->isLoggedIn());
        EXPECT_EQ(auth->GetLoginStatus(), "Account.NotLink");
        EXPECT_EQ(told, QStringList({"Открываем дверь", "Рады вас видеть"}));
    }
    EXPECT_EQ(account.Token.Value(), "abc");
    EXPECT_EQ(userPrefs.GetUserIdFromPrefs(), "7");
    // Nothing has stored an id before, so the login itself must have made and saved this one. The
    // expected bodies are built from it.
    const auto deviceId = preferences.GetString("device_id");
    EXPECT_EQ(deviceId.size(), 36);
    const auto body = " {\"deviceID\":\"" + deviceId + "\"}";
    EXPECT_THAT(requests.Asked, ElementsAre("POST auth/login" + body));

    requests.Asked.clear();
    // Drops the token but keeps the preferences, as a new run would. The "abc" expected below can
    // then come from the second login alone.
    account.UpdateJwtToken({});
    const auto auth = Start();
    loop.Step();
    EXPECT_TRUE(auth->isLoggedIn());
    EXPECT_EQ(account.Token.Value(), "abc");
    // A stored guest is checked by the device id first. The answer "true" leads on to the plain
    // login with the same id.
    EXPECT_THAT(requests.Asked, ElementsAre("POST auth/check_deviceid" + body, "POST auth/login" + body));
}

TEST_F(AuthTest, ADeviceThatTheServerForgotIsToldAgain)
{
    preferences.SetString("login_status", "1");
    userPrefs.SaveDeviceIdInPrefs("d");
    userPrefs.SaveUserIdInPrefs("7");
    // With "false" for the device the stored user id is tried next. When that login succeeds, the
    // device id is sent to the server again.
    requests.Answers["auth/check_deviceid"] = {{200, "false"}};
    requests.Answers["auth/login/userID"] = {{200, Login}};
    requests.Answers["user/set_deviceid"] = {{200, ""}};
    const auto auth = Start();
    loop.Step();
    EXPECT_TRUE(auth->ReLogin().Result()); // the same again in the same run
    const auto known = {R"(POST auth/check_deviceid {"deviceID":"d"})", R"(POST auth/login/userID {"userID":"7"})",
        R"(POST user/set_deviceid {"deviceID":"d"})"};
    // Two logins, one from the start and one from ReLogin, each take the same three requests, so
    // six are expected in this order.
    std::vector<QString> twice(known.begin(), known.end());
    twice.insert(twice.end(), known.begin(), known.end());
    EXPECT_EQ(requests.Asked, twice);
}

TEST_F(AuthTest, AGuestIsLostOnlyWhenTheServerSaysThatItKnowsNeitherDeviceNorPlayer)
{
    const QByteArray refusal = R"({"token": null, "userId": null, "error": "USER_NOT_FOUND"})";
    struct
    {
        // The stored user id, then the answers to the device check and to the login by user id,
        // then whether the guest counts as lost. For example, {200, "false"} with {200, refusal}
        // is lost, while the same refusal with code 404 is not, since the text counts only
        // together with a 200.
        const char* user;
        FakeRequests::Answer check, login;
        bool isLost;
    } const cases[] = {
        {"7", {200, "false"}, {200, refusal}, true},
        {"", {200, "false"}, {200, Login}, true},
        {"7", {200, "true"}, {200, refusal}, false},
        {"7", {200, "null"}, {200, refusal}, false},
        {"7", {200, "{}"}, {200, refusal}, false},
        {"7", {403, "false"}, {200, refusal}, false},
        {"7", {0, ""}, {200, refusal}, false},
        {"7", {200, "false"}, {404, refusal}, false},
        {"7", {200, "false"}, {0, ""}, false},
        {"7", {200, "false"}, {200, "{}"}, false},
        {"7", {200, "false"}, {200, R"({"token": "", "error": null})"}, false},
    };
    for (const auto& [user, check, login, isLost] : cases) {
        SCOPED_TRACE(check.body.toStdString() + login.body.toStdString());
        // Each row first logs a guest in directly through the provider with an answer that works.
        // The row's own status and user id are stored over what that login has left.
        requests.Answers = {{"auth/login", {{200, Login}}}};
        guest.Auth([](const auto&) {}, {});
        preferences.SetString("login_status", "1");
        userPrefs.SaveUserIdInPrefs(user);
        // The plain login is refused now, so the row where the device is known ends without a
        // login too. In the row with an empty user the login by id would succeed, so the expected
        // None also shows that it is not asked for without an id.
        requests.Answers = {{"/check_deviceid", {check}}, {"/login/userID", {login}}, {"auth/login", {{200, refusal}}}};
        const auto auth = Start();
        loop.Step();
        EXPECT_EQ(auth->GetAuthStatus(), AuthStatus::None);
        // The status is None in each row, so IsLost is what tells a player who is gone from a
        // server that could not be understood or reached.
        EXPECT_EQ(auth->IsLost(), isLost);
    }
}

TEST_F(AuthTest, ALostGuestIsForgottenOnceTheNextOneIsIn)
{
    preferences.SetString("login_status", "1");
    userPrefs.SaveDeviceIdInPrefs("d");
    userPrefs.SaveUserIdInPrefs("6");
    userPrefs.NoteGuest("6");
    // The plain login has two answers, used in order: the first attempt gets code 0 and no body,
    // the second gets user 7.
    requests.Answers = {{"/check_deviceid", {{200, "false"}}},
        {"/login/userID", {{200, R"({"error": "USER_NOT_FOUND"})"}}}, {"auth/login", {{0, ""}, {200, Login}}}};
    // The returned service is not kept and ends with this statement, so the next step of the loop
    // runs after it has gone.
    Start();
    loop.Step();
    const auto auth = Start(); // each start asks for them
    loop.Step();
    EXPECT_TRUE(auth->IsLost());
    auth->LoginByGuest(); // in vain
    EXPECT_TRUE(auth->IsLost());
    // A failed attempt must not cost the old guest anything: the id, the note of the guest and the
    // mark for leaving stay as they were until somebody else is really in.
    EXPECT_EQ(userPrefs.GetUserIdFromPrefs(), "6");
    EXPECT_EQ(userPrefs.GetGuest(), "6");
    EXPECT_FALSE(userPrefs.HasLeftForGood("6"));

    auth->LoginByGuest();
    EXPECT_TRUE(auth->isLoggedIn());
    // The next guest logs in with the same device id "d" and becomes user 7. Only then is the note
    // emptied and "6" marked as gone for good.
    EXPECT_EQ(requests.Asked.back(), R"(POST auth/login {"deviceID":"d"})");
    EXPECT_EQ(userPrefs.GetUserIdFromPrefs(), "7");
    EXPECT_EQ(userPrefs.GetGuest(), "");
    EXPECT_TRUE(userPrefs.HasLeftForGood("6")) << "what they had paid for is the next one's";
    auth->Logout();
    EXPECT_FALSE(auth->IsLost());
}

TEST_F(AuthTest, NoAnswerButALoginLogsIn)
{
    preferences.SetString("login_status", "1");
    userPrefs.SaveUserIdInPrefs("7");
    // No body, no JSON, JSON of the wrong kind, a null token, a token beside an error, an empty
    // token and no token at all. An error outweighs a token that comes with it.
    const QByteArray answers[] = {"", "<html>", "[]", "null", R"({"token": null, "error": "banned"})",
        R"({"token": "abc", "error": "banned"})", R"({"token": ""})", R"({"userId": "7"})"};
    for (const auto& answer : answers)
        for (const auto* isKnown : {"true", "false"}) {
            told.clear();
            requests.Answers = {{"auth/check_deviceid", {{200, isKnown}}}, {"auth/login", {{200, answer}}}};
            const auto auth = Start();
            loop.Step();
            // The exact list also shows that the start tells of its failure once, the text before
            // the event.
            EXPECT_EQ(told, QStringList({"Войти не получилось. Попробуйте ещё раз.", "failed"}))
                << answer.toStdString();
            EXPECT_FALSE(auth->ReLogin().Result());

            told.clear();
            auth->LoginByGuest();
            // Just the last entry is compared, since a guest login may tell other texts before it
            // ends.
            EXPECT_EQ(told.last(), "failed");
            EXPECT_FALSE(auth->isLoggedIn());
            EXPECT_EQ(account.Token.Value(), "");
        }
    // A device check that is neither true nor false must end in a failed login and not be taken
    // for one of them.
    for (const auto* unreadable : {"", "maybe", "{"}) {
        requests.Answers = {{"auth/check_deviceid", {{200, unreadable}}}};
        EXPECT_FALSE(Start()->ReLogin().Result());
    }
}

TEST_F(AuthTest, RequestsThatWereRefusedShareOneLogin)
{
    preferences.SetString("login_status", "2");
    // Without a connection the logins have to wait, which leaves time for several callers to ask
    // before the provider is called.
    connect.IsFound = false;
    const auto auth = Start();
    const auto first = auth->ReLogin(), second = auth->ReLogin();
    connect.IsFound = true;
    loop.Step(); // the start's own login joins them
    // Two calls of ReLogin and the login of the start lead to a single call of the provider. Its
    // one answer below completes both tasks.
    ASSERT_EQ(vk.waiting.size(), 1u);
    EXPECT_FALSE(first.IsDone());
    vk.waiting[0](AuthDto{"abc", "7"});
    EXPECT_TRUE(first.Result() && second.Result());
    EXPECT_EQ(preferences.GetString("login_status"), "2");
}

TEST_F(AuthTest, AnUnknownStoredStatusIsNone)
{
    // "0" is what Logout stores, 17 and -1 are no known status, and the last two are no numbers.
    // They all read as None, and since no login is tried, no failure is told.
    for (const auto* status : {"0", "17", "-1", "", "{}"}) {
        preferences.SetString("login_status", status);
        const auto auth = Start();
        loop.Step();
        EXPECT_EQ(auth->GetAuthStatus(), AuthStatus::None) << status;
        EXPECT_FALSE(auth->ReLogin().Result());
        EXPECT_TRUE(told.isEmpty());
    }
}

TEST_F(AuthTest, WhoLeftCanComeBackAndNobodyElseComesInstead)
{
    preferences.SetString("login_status", "2");
    const auto auth = Start();
    loop.Step();
    const auto login = auth->ReLogin();
    auth->Logout();
    // Logout ends a login that is still waiting with false, so whoever waits for it is not left
    // hanging.
    EXPECT_FALSE(login.Result());
    // The test still holds the callback of the login that was given up. Calling it must change
    // neither the token nor the status.
    vk.waiting[0](AuthDto{"abc", "7"}); // too late
    EXPECT_FALSE(auth->isLoggedIn());
    EXPECT_EQ(account.Token.Value(), "");
    EXPECT_EQ(preferences.GetString("login_status"), "0");
    EXPECT_EQ(auth->GetLoginStatus(), "AuthService.ErrorConnectWithDevelopers");

    EXPECT_TRUE(auth->IsGuest());
    // The store says "0" by now, yet BackToLogin asks VK again, the way that was left. That is the
    // second callback in waiting.
    Forget(auth->BackToLogin());
    ASSERT_EQ(vk.waiting.size(), 2u);
    vk.waiting[1](AuthDto{"abc", "7"});
    EXPECT_EQ(auth->GetAuthStatus(), AuthStatus::VK);
    EXPECT_TRUE(auth->isLoggedIn());

    userPrefs.SaveDeviceIdInPrefs("d");
    userPrefs.NoteGuest("5");
    auth->DeleteProfile();
    EXPECT_FALSE(auth->IsGuest());
    EXPECT_FALSE(auth->isLoggedIn());
    // Deleting the profile removes the user id, but the device id and the noted guest have to
    // survive it.
    EXPECT_FALSE(preferences.HasKey("user_id"));
    EXPECT_EQ(userPrefs.GetDeviceId(), "d") << "a guest's only key";
    EXPECT_EQ(userPrefs.GetGuest(), "5");
}

TEST_F(AuthTest, ATransferWhoseAnswerWasLostIsAskedFor)
{
    struct
    {
        // Code and answer belong to the request that moves the progress, check to the question
        // whether it has been moved. The question follows when the first answer leaves the outcome
        // open: {200, "tr"} is cut off, so check decides and two requests are expected. A clear
        // "false" or a 409 settles it with one.
        int code;
        QByteArray answer, check;
        bool isMoved, isAsked;
    } const cases[] = {
        {200, "true", "", true, false},
        {200, "false", R"({"moved": true})", false, false},
        {409, "", R"({"moved": true})", false, false},
        {200, "tr", R"({"moved": true})", true, true},
        {502, "", R"({"moved": true})", true, true},
        {0, "", R"({"moved": true})", true, true},
        {0, "", R"({"moved": false})", false, true},
    };
    for (const auto& [code, answer, check, isMoved, isAsked] : cases) {
        // Stored state and the list of requests are cleared so that each row counts its own
        // requests.
        preferences.DeleteAll();
        requests.Asked.clear();
        // The slash in "7/3" has to arrive as %2F, otherwise it would split the id into two parts
        // of the path.
        requests.Answers = {{"user/set_moved/7%2F3", {{code, answer}}}, {"user/check_moved/7%2F3", {{200, check}}}};
        const auto change = transferring.ChangeUid("7/3");
        while (!change.IsDone())
            loop.Step();
        EXPECT_EQ(change.Result(), isMoved) << code << answer.toStdString();
        EXPECT_EQ(requests.Asked.size(), isAsked ? 2u : 1u);
    }
}
