/*
 * Runs a RequestService against a local GameServer and checks how it queues, repeats, cancels and
 * reports requests. A test sets faults with Fail or Control, sends a request, and lets Await or
 * Step move the server and the frame loop together. Then it reads the answer, the server's list of
 * requests and what the fakes for warnings, login and network have recorded. Times are taken from
 * the frame loop's clock, so the limits below are measured on it.
 */
#include "server/RequestService.h"

#include "devserver/GameServer.h"
#include "platform/Log.h"
#include "platform/MachineSleep.h"
#include "server/Connect.h"
#include "server/INetworkService.h"
#include "server/INetworkWarningManager.h"
#include "server/ServerClock.h"
#include "tests/support/Await.h"
#include "tests/support/FakeServer.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

// Records what the service reports and shows nothing. Of a failure it keeps the count alone, not
// the address or code, so a test can compare the row of counts, such as 1, 2, 3.
struct Warnings : INetworkWarningManager
{
    std::vector<int> failures;
    bool isOffline = false, isLoginRefused = false;
    int bans = 0;

    void ToggleState(bool isVisible) override { isOffline = isVisible; }
    bool ShowRequestErrorWidget(const QString&, int count, int) override
    {
        failures.push_back(count);
        return false;
    }
    void ToggleLoginRefused(bool isVisible) override { isLoginRefused = isVisible; }
    Task<> CreateErrorPopup() override { return Finished(); }
    Task<> CreateUserBannedPopup() override
    {
        ++bans;
        return Finished();
    }
};

struct Network : INetworkService
{
    // Setting this tells nobody. A test that needs the event must also fire OnlineModeChanged,
    // else the service learns of it when it asks.
    bool isOnline = true;
    bool IsOnlineMode() const override { return isOnline; }
};

struct StoryId
{
    static constexpr std::array Needed{"id"};
    int id = 0;
};
BOOST_DESCRIBE_STRUCT(StoryId, (), (id))

struct RequestServiceTest : Test
{
    FrameLoop loop;
    GameServer server;
    Connect connect;
    FakeAccount account;
    FakeAuth auth;
    Warnings warnings;
    Network network;
    ServerClock clock;
    // Declared last and so destroyed first, before the fakes that Construct hands to it.
    RequestService requests;

    RequestServiceTest()
    {
        Log::SetPrinting(false);
        // One server under four addresses, so that a test can stop the first and leave the others.
        connect.Construct({server.Url(0), server.Url(1), server.Url(2), server.Url(3), {server.ContentUrl()}});
        requests.Construct({}, warnings, network, auth, account, connect, clock);
        requests.Initialize();
    }
    ~RequestServiceTest() override
    {
        // Ends what is still pending, as Cancelled, while everything a request may touch is alive.
        requests.Dispose();
        Log::SetPrinting(true);
    }

    QString Url(const QString& path = "admin/Data/Stories") { return server.Url() + path; }
    // Such a request ends after its first pass instead of beginning again. Within that pass a GET
    // may still be sent several times.
    RequestData OneShot(RequestData request)
    {
        request.IsResendAfterError = false;
        return request;
    }
    RequestResponse Ask(RequestData request) { return Await(requests.SendWebRequest(std::move(request)), server); }
    // Lets the given time pass on the loop's clock. The server is settled before each frame, so it
    // can read and answer while the time runs.
    void Step(Seconds time = 1s)
    {
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end; loop.Step())
            Settle(server);
    }
};

} // namespace

TEST_F(RequestServiceTest, ThreeRunAtOnceAndOutOfTurnRequestsJumpAhead)
{
    server.Fail({.path = "Stories", .kind = "silence", .times = 100});
    std::stop_source first;
    auto request = RequestData::Get(Url());
    request.Source = first.get_token();
    const auto called = requests.SendWebRequest(request);
    for (int i = 0; i < 4; ++i)
        Forget(requests.SendWebRequest(RequestData::Get(Url())));
    EXPECT_EQ(requests.GetRunningRequestOnQueue(), 3);
    EXPECT_EQ(requests.GetWaitingRequestOnQueue(), 2);

    auto urgent = RequestData::Get(Url("admin/Data/Seasons/1"));
    urgent.IsOutOfTurn = true;
    EXPECT_TRUE(Ask(urgent).IsCompleted());

    first.request_stop();
    EXPECT_EQ(called.Result().Status, RequestProcessStatus::Cancelled);
    // A cancelled request frees its place at once, and one of the two waiting moves up.
    EXPECT_EQ(requests.GetRunningRequestOnQueue(), 3);
    EXPECT_EQ(requests.GetWaitingRequestOnQueue(), 1);
}

// What the player waits for leaves at once, also beside a slow one of these; who is called off before its turn never
// does.
TEST_F(RequestServiceTest, WhatNobodyWaitsForLeavesOneByOneAndWhileNobodyWaits)
{
    // With times = 0 a fault stays until EndFaults; otherwise it is used up after so many
    // requests.
    server.Fail({.path = "Stories", .kind = "late", .times = 0, .lasts = 5s});
    std::stop_source second;
    auto request = RequestData::Get(Url());
    request.IsUnhurried = true;
    // With one attempt a slow answer isn't asked for twice, so the server's count equals the
    // requests that have left.
    request.MaxAttempts = 1;
    const auto countSent = [&] { return server.CountRequests("Stories"); };
    const auto first = requests.SendWebRequest(request);
    request.Source = second.get_token();
    const auto calledOff = requests.SendWebRequest(request);
    request.Source = {};
    const auto third = requests.SendWebRequest(request);
    // Just short of the five seconds the first answer takes: the other two must still be held
    // back.
    Step(4.9s);
    EXPECT_EQ(countSent(), 1);
    second.request_stop();
    EXPECT_TRUE(calledOff.IsDone());
    const auto start = loop.RealTime();
    const auto wanted = requests.SendWebRequest(RequestData::Get(Url("admin/Data/Seasons/1")));
    // The wanted request is under way when the first unhurried one is answered. The third must not
    // use that gap, so the count stays at one until the wanted one has ended too.
    server.Fail({.path = "Seasons", .kind = "late", .lasts = 2s});
    EXPECT_TRUE(Await(wanted, server).IsCompleted());
    EXPECT_LT(loop.RealTime() - start, 2.1s);
    EXPECT_TRUE(first.IsDone());
    EXPECT_EQ(countSent(), 1);
    EXPECT_TRUE(Await(third, server).IsCompleted());
    EXPECT_EQ(countSent(), 2);
}

// Those who are asked ahead take no place from those who are waited for.
TEST_F(RequestServiceTest, WhatSomebodyWaitsForGoesPastWhatIsOnlyNeededLater)
{
    server.Fail({.path = "Stories", .kind = "late", .times = 0, .lasts = 2s});
    auto request = RequestData::Get(Url());
    request.IsPatient = true;
    for (int i = 0; i < 5; ++i)
        Forget(requests.SendWebRequest(request));
    // Patient requests keep to the same three places, yet the next request doesn't wait for one of
    // them: it is answered within 0.1 seconds where theirs take two.
    EXPECT_EQ(requests.GetRunningRequestOnQueue(), 3);
    const auto start = loop.RealTime();
    EXPECT_TRUE(Ask(RequestData::Get(Url("admin/Data/Seasons/1"))).IsCompleted());
    EXPECT_LT(loop.RealTime() - start, 0.1s);
    EXPECT_EQ(server.CountRequests("Stories"), 3);
}

TEST_F(RequestServiceTest, WhoIsPatientIsStillAskedForWhenOthersHaveTakenLong)
{
    server.Fail({.path = "Stories", .kind = "late", .times = 0, .lasts = 6s});
    for (int i = 0; i < 4; ++i)
        Forget(requests.SendWebRequest(RequestData::Get(Url())));
    auto request = RequestData::Get(Url("admin/Data/Seasons/1"));
    request.IsPatient = true;
    // It has a single pass, and the time it spends behind the slow ones must not use that up.
    request.FailedBefore = 0;
    EXPECT_TRUE(Ask(request).IsCompleted());
}

// The answer was on its way when the lid was closed.
TEST_F(RequestServiceTest, WhatWasAskedBeforeTheMachineSleptIsAskedAnew)
{
    server.Control("rush 7200");
    server.Fail({.path = "data/state", .kind = "late", .lasts = 2s});
    const auto asked = requests.SendWebRequest(RequestData::Get(Url("admin/data/state")));
    Step();
    // One second into a two-second answer. The server's 7200 seconds have become 3600 after the
    // hour's sleep; an answer from before it would still say about 7200.
    PretendSleep(1h);
    const auto rush = Json::Read<Json::Value>(Await(asked, server).Response);
    EXPECT_NEAR((*rush)["golden_rush_timer"].Double(), 3600, 10);
}

// Three that fail for ever, in each way, and then a sound one.
TEST_F(RequestServiceTest, WhoeverHearsNothingHoldsUpNobodyElse)
{
    for (const auto& fault : {Fault{.status = 404}, Fault{.status = 403}, Fault{.kind = "silence"}}) {
        SCOPED_TRACE(fault.status);
        server.EndFaults();
        server.Fail({.path = "Stories", .kind = fault.kind, .status = fault.status, .times = 0});
        std::stop_source life;
        auto request = RequestData::Get(Url());
        request.Source = life.get_token();
        // As many as there are places, so without a way round them the sound request would wait
        // for good.
        for (int i = 0; i < 3; ++i)
            Forget(requests.SendWebRequest(request));
        const auto start = loop.RealTime();
        EXPECT_TRUE(Ask(RequestData::Get(Url("admin/Data/Seasons/1"))).IsCompleted());
        EXPECT_LT(loop.RealTime() - start, 11s);
        life.request_stop();
    }
}

TEST_F(RequestServiceTest, EveryFaultEndsAsAnAnswerAndAPostIsSentOnce)
{
    // What one fault must lead to. Code 0 stands for an answer without a usable status; isRefused
    // marks a plain no, which trying again in the same pass can't change.
    struct Case
    {
        Fault fault;
        int code;
        int gets; // how often a GET is tried in its one pass
        bool isRefused = false;
    };
    // A 404 or 409 is final for its pass, so one GET is enough; 408, 429, 502 and the broken
    // answers are tried at least four times. The kind "hotel" sends a redirect, as the log test
    // below shows, and still gives code 0.
    const Case cases[] = {
        {{.status = 404}, 404, 1, true},
        {{.status = 409}, 409, 1, true},
        {{.status = 408}, 408, 4},
        {{.status = 429}, 429, 4},
        {{.status = 502}, 502, 4},
        {{.kind = "hotel"}, 0, 4},
        {{.kind = "silence"}, 0, 4},
        {{.kind = "half"}, 0, 4},
        {{.kind = "hangup"}, 0, 4},
    };
    for (auto [fault, code, gets, isRefused] : cases) {
        fault.path = "Stories";
        fault.times = 1000;
        server.EndFaults();
        server.Fail(fault);
        for (const bool isPost : {true, false}) {
            const int before = server.CountRequests("Stories");
            const auto answer = Ask(OneShot(isPost ? RequestData::Post(Url(), "{}") : RequestData::Get(Url())));
            EXPECT_EQ(answer.Status, RequestProcessStatus::Error);
            EXPECT_EQ(answer.ResponseCode, code);
            EXPECT_EQ(answer.IsRefused(), isRefused) << "code " << code;
            const int sent = server.CountRequests("Stories") - before;
            // The server may have acted on a POST before the fault, so a second one could do the
            // same thing twice.
            if (isPost)
                EXPECT_EQ(sent, 1) << "a POST, code " << code;
            else
                EXPECT_GE(sent, gets) << "code " << code;
        }
        auto acting = OneShot(RequestData::Get(Url()));
        // The mark gives a GET the rule of a POST.
        acting.IsChange = true;
        const int before = server.CountRequests("Stories");
        EXPECT_EQ(Ask(acting).ResponseCode, code);
        EXPECT_EQ(server.CountRequests("Stories") - before, 1) << "a GET that acts, code " << code;
    }
}

TEST_F(RequestServiceTest, AnAnswerThatSaysNothingIsNone)
{
    for (const char* fault : {"{}", "[]", "null", "nothing", "page", "cut", "types"}) {
        SCOPED_TRACE(fault);
        const auto spoil = [&](int times) {
            server.EndFaults();
            server.Control(QString("fault admin %1 times %2").arg(fault).arg(times));
        };
        const auto ask = [&](const RequestData& request) {
            return Await(requests.Ask<std::vector<StoryId>>(request), server);
        };
        // One spoilt answer is asked for again within the pass, also when it is an empty list.
        spoil(1);
        EXPECT_FALSE(ask(OneShot(RequestData::Get(Url()))).Record.value().empty());
        spoil(1);
        const auto posted = ask(OneShot(RequestData::Post(Url(), "{}")));
        // An empty list can be a true answer, so the POST is not held to an error for it.
        if (fault != QByteArray("[]")) {
            EXPECT_EQ(posted.Status, RequestProcessStatus::Error) << "who may send it only once has no answer";
            EXPECT_EQ(posted.ResponseCode, 0);
        }
        // What the server means after all is told soon, except that somebody else answers.
        spoil(0);
        // The fault now lasts. After five seconds an empty list has been accepted and the other
        // spoilt forms have ended without completing; for "page" the request goes on and completes
        // once the fault is gone.
        const auto meant = requests.Ask<std::vector<StoryId>>(RequestData::Get(Url()));
        Step(5s);
        EXPECT_EQ(meant.IsDone(), fault != QByteArray("page"));
        server.EndFaults();
        EXPECT_EQ(Await(meant, server).IsCompleted(), fault == QByteArray("page") || fault == QByteArray("[]"));
    }
}

// Twice what the last answer took, and the silence before it doesn't count.
TEST_F(RequestServiceTest, OneLostAnswerCostsSecondsAndASlowOneIsWaitedFor)
{
    // The rows run in order on one service, and each leaves its mark on the next. After an answer
    // of 2.5 s a lost one is given up at 5 s and the repeat takes 0.2 s, so 5.2 s stays under 5.5.
    // After 7 s twice would be 14 s, but 10.5 shows that the wait has a ceiling. The 4 s answer
    // comes after a quick one, so it is asked for twice, and the first answer still counts,
    // because 4.2 s leaves no time for a second.
    const struct
    {
        const char* kind;
        Seconds answerAfter, longest;
        int questions;
    } cases[] = {
        {"silence", 0.2s, 3.5s, 2},
        {"silence", 0.2s, 3.5s, 2},
        {"late", 2.5s, 2.7s, 1},
        {"silence", 0.2s, 5.5s, 2},
        {"late", 4s, 4.2s, 2}, // nobody knows yet how slow it has become
        {"late", 7s, 7.2s, 1},
        {"silence", 0.2s, 10.5s, 2},
    };
    for (const auto& [kind, answerAfter, longest, questions] : cases) {
        server.EndFaults();
        // The first question meets this fault once, and the repeats meet the next one.
        server.Fail({.path = "Stories", .kind = kind, .lasts = answerAfter});
        server.Fail({.path = "Stories", .kind = "late", .times = 0, .lasts = answerAfter});
        const int before = server.CountRequests("Stories");
        const auto start = loop.RealTime();
        EXPECT_TRUE(Ask(RequestData::Get(Url())).IsCompleted());
        EXPECT_LT(loop.RealTime() - start, longest) << kind;
        EXPECT_EQ(server.CountRequests("Stories") - before, questions) << kind << ' ' << answerAfter.count();
    }
}

// What another device writes meanwhile isn't in it.
TEST_F(RequestServiceTest, AnAnswerIsAsOldAsItsQuestion)
{
    server.Fail({.path = "Stories", .kind = "silence"});
    server.Fail({.path = "Stories", .kind = "late", .times = 0, .lasts = 1s});
    const auto start = loop.RealTime();
    const auto answer = Ask(RequestData::Get(Url()));
    // AskedAt is when the answered question left, not when the caller asked: the silent one took
    // about three seconds, and the second was answered a second later.
    EXPECT_GE(answer.AskedAt - start, 2.9s);
    EXPECT_GE(loop.RealTime() - answer.AskedAt, 1s);
}

TEST_F(RequestServiceTest, ARefusalKeepsItsBodyForThoseWhoWantIt)
{
    // A 409 isn't repeated within a pass, so three one-shots use up the three refusals and the
    // fourth request reads a sound list.
    server.Fail({.path = "Stories", .status = 409, .times = 3});
    EXPECT_EQ(Ask(OneShot(RequestData::Get(Url()))).Response, "a fault was asked for");
    EXPECT_EQ(Await(requests.SendRequest(OneShot(RequestData::Get(Url()))), server), "");
    EXPECT_TRUE(Await(requests.SendDataRequest(OneShot(RequestData::Get(Url()))), server).isNull());
    EXPECT_TRUE(Await(requests.SendDataRequest(RequestData::Get(Url())), server).startsWith('['));
}

TEST_F(RequestServiceTest, RepeatsUntilTheServerIsBackAndWarnsMeanwhile)
{
    server.Fail({.path = "Stories", .status = 400, .times = 6});
    EXPECT_TRUE(Ask(RequestData::Get(Url())).IsCompleted());
    // Each refused pass is reported with its number, and the seventh succeeds.
    EXPECT_THAT(warnings.failures, ElementsAre(1, 2, 3, 4, 5, 6));
}

TEST_F(RequestServiceTest, ASilentServerIsToldOfLongBeforeTheFifthPass)
{
    server.Fail({.path = "Stories", .kind = "silence", .times = 100});
    for (const auto& request : {RequestData::Post(Url(), "{}"), RequestData::Get(Url())}) {
        warnings.failures.clear();
        std::stop_source life;
        auto asked = request;
        asked.Source = life.get_token();
        Forget(requests.SendWebRequest(asked));
        Step(40s);
        EXPECT_THAT(warnings.failures, Contains(Ge(INetworkWarningManager::MaxRequestsCount)));
        life.request_stop();
    }
}

TEST_F(RequestServiceTest, AfterASilenceTheAnswerComesSoonAndASlowServerIsWaitedFor)
{
    // The first server is silent for 20 s and then well, so the answer must come within 11 s more.
    // The second needs 35 s for an answer; 36 s is met only if the first question is left open all
    // that time.
    const struct
    {
        Fault fault;
        Seconds lasts, longest;
    } cases[] = {
        {{.kind = "silence", .times = 0}, 20s, 31s},
        {{.kind = "late", .times = 0, .lasts = 35s}, 60s, 36s},
    };
    for (auto [fault, lasts, longest] : cases) {
        fault.path = "Stories";
        server.Fail(fault);
        const auto start = loop.RealTime();
        const auto asked = requests.SendWebRequest(RequestData::Get(Url()));
        while (!asked.IsDone() && loop.RealTime() < start + lasts)
            Step();
        server.EndFaults();
        EXPECT_TRUE(Await(asked, server).IsCompleted());
        EXPECT_LT(loop.RealTime() - start, longest);
    }
}

TEST_F(RequestServiceTest, WhatComesSlowlyAfterASilenceIsLetCome)
{
    server.Fail({.path = "Stories", .kind = "silence", .times = 4});
    server.Fail({.path = "Stories", .kind = "slow", .times = 0, .lasts = 40s});
    EXPECT_TRUE(Ask(RequestData::Get(Url())).IsCompleted());
    // Four silent questions and the slow one; a sixth would mean that the slow answer was given
    // up.
    EXPECT_EQ(server.CountRequests("Stories"), 5);
}

TEST_F(RequestServiceTest, WhoeverLeavesDuringASilenceLeavesNoQuestionBehind)
{
    server.Fail({.path = "Stories", .kind = "silence", .times = 0});
    std::stop_source caller;
    // Dispose must be the last way, as the rounds share one service.
    const std::function<void()> ways[] = {
        [&] { caller.request_stop(); }, [&] { account.UpdateJwtToken(""); }, [&] { requests.Dispose(); }};
    for (const auto& leave : ways) {
        auto request = RequestData::Get(Url());
        request.Source = caller.get_token();
        const auto asked = requests.SendWebRequest(request);
        Step(15s);
        Settle(server); // the four addresses may have been asked in the last frame
        // One request has two questions open by now, and leaving must end both.
        EXPECT_EQ(HttpTraffic::Now().Waiting, 2);
        leave();
        EXPECT_EQ(asked.Result().Status, RequestProcessStatus::Cancelled);
        Step(12s);
        EXPECT_EQ(HttpTraffic::Now().Waiting, 0);
        // A stop source stays stopped, so the next round needs a new one.
        caller = {};
    }
}

TEST_F(RequestServiceTest, WaitsForTheNetwork)
{
    network.isOnline = false;
    const auto task = requests.SendWebRequest(RequestData::Get(Url()));
    Step(5s);
    EXPECT_TRUE(warnings.isOffline);
    EXPECT_EQ(server.Requests().size(), 0);
    network.isOnline = true;
    EXPECT_TRUE(Await(task, server).IsCompleted());
    EXPECT_FALSE(warnings.isOffline);
}

// Whoever waits for it reads that nothing has happened.
TEST_F(RequestServiceTest, WhatNeverLeavesIsToldApartFromWhatIsntAnswered)
{
    auto order = RequestData::Post(Url(), "{}");
    // With its single pass the order ends within six seconds offline, where the request in the
    // test before waits on.
    order.FailedBefore = 0;
    network.isOnline = false;
    const auto offline = requests.SendWebRequest(order);
    Step(6s);
    EXPECT_EQ(offline.Result().Status, RequestProcessStatus::Unsent);
    EXPECT_TRUE(warnings.isOffline);
    network.isOnline = true;
    // The fake doesn't fire by itself. The order ended as Unsent, so the return of the network
    // must clear the warning and not send it after all.
    network.OnlineModeChanged();
    EXPECT_FALSE(warnings.isOffline);
    Step(10s);
    EXPECT_EQ(server.CountRequests("Stories"), 0);

    // Here the order has reached the server before the line breaks, so it is an Error and not
    // Unsent; with the server stopped no connection comes about, and it is Unsent again.
    server.Fail({.path = "Stories", .kind = "hangup"});
    EXPECT_EQ(Ask(order).Status, RequestProcessStatus::Error);
    EXPECT_EQ(server.CountRequests("Stories"), 1);
    server.Stop();
    EXPECT_EQ(Ask(order).Status, RequestProcessStatus::Unsent);
}

TEST_F(RequestServiceTest, TheLogTellsTheWholeAddressOfWhatHasFailed)
{
    QString written;
    const auto listening = Log::Listen([&](const Log::Line& line) { written += line.text + '\n'; });
    // The escaped slash must appear in the log as it was sent, not decoded.
    const auto address = Url("apiv4/user/check_moved/7%2F3");
    server.Fail({.path = "check_moved", .status = 404});
    Ask(OneShot(RequestData::Get(address)));
    EXPECT_TRUE(written.contains("Url: " + address + " | Response code: 404 | ")) << written.toStdString();
    EXPECT_TRUE(written.contains("request " + address + " failed after 1 attempts")) << written.toStdString();
}

TEST_F(RequestServiceTest, TheLogTellsAtOnceOfAServerThatSendsElsewhere)
{
    QStringList errors;
    const auto listening = Log::Listen([&](const Log::Line& line) {
        if (line.level == LogLevel::Error)
            errors << line.text;
    });
    const auto login = Url("apiv4/auth/login");
    server.Fail({.path = "auth/", .kind = "hotel", .times = 0});
    Forget(requests.SendWebRequest(RequestData::Post(login, "{}")));
    Step(5s);
    ASSERT_EQ(errors.size(), 1) << "each attempt failed alike";
    EXPECT_TRUE(errors[0].contains(login) && errors[0].contains("the redirect 302 to")) << errors[0].toStdString();
}

TEST_F(RequestServiceTest, MovesToAnotherMirror)
{
    server.Stop(0);
    QString completed;
    const auto listen = requests.RequestCompletedEvent.Subscribe([&](const QString& url) { completed = url; });
    const auto start = loop.RealTime();
    EXPECT_TRUE(Ask(RequestData::Get(Url())).IsCompleted());
    EXPECT_LT(loop.RealTime() - start, 1s);
    // The event gives the address the caller used, not that of the mirror that answered.
    EXPECT_EQ(completed, Url());
    EXPECT_NE(connect.BackendAllowedServer(), server.Url(0));
    // One that still has the old address follows, though the change was made by another. So does a purchase: nothing of
    // it has reached the dead address.
    EXPECT_TRUE(Ask(RequestData::Get(Url())).IsCompleted());
    EXPECT_TRUE(Ask(OneShot(RequestData::Post(Url("apiv4/auth/check_deviceid"), R"({"deviceID":"d"})"))).IsCompleted());
    EXPECT_EQ(server.CountRequests("check_deviceid"), 1);
    // And what has a single attempt, whose sender may ask for ever by the address it was given once.
    auto once = RequestData::Get(Url());
    once.FailedBefore = 0;
    EXPECT_TRUE(Ask(once).IsCompleted());
}

TEST_F(RequestServiceTest, LogsInAgainAfterARefusedToken)
{
    // The comma sets the new token first and then gives true as the login's result.
    auth.OnReLogin = [&] { return account.UpdateJwtToken("new"), true; };
    for (const int refused : {401, 403}) {
        server.Fail({.path = "Stories", .status = refused});
        EXPECT_NE(Ask(OneShot(RequestData::Post(Url(), "{}"))).ResponseCode, refused) << "repeated, though a one-shot";
    }
    EXPECT_EQ(auth.ReLogins, 2);

    // A login that doesn't help is not tried for ever.
    server.Fail({.path = "Stories", .status = 403, .times = 100});
    // Two more logins, from 2 to 4, and the refusal is handed to the caller.
    EXPECT_EQ(Ask(OneShot(RequestData::Get(Url()))).ResponseCode, 403);
    EXPECT_EQ(auth.ReLogins, 4);
    // The login's own requests never wait for one.
    server.Fail({.path = "auth/login", .status = 403});
    EXPECT_EQ(Ask(RequestData::Post(Url("apiv4/auth/login"), "{}")).ResponseCode, 403);
    EXPECT_EQ(auth.ReLogins, 4);
}

// What must happen once, and now: the server has done nothing when it refuses the token.
TEST_F(RequestServiceTest, ARefusedTokenCostsNobodyWhatTheyWaitFor)
{
    constexpr Seconds never = 1h;
    // A failed login is tried again after 1, 2 and 4 seconds. Two failures therefore bring the
    // token after 3 s, in time for the order to be sent again; three bring it after 7 s, too late.
    // With leavesAfter set to never the player stays.
    const struct
    {
        const char* what;
        int failedLogins;
        Seconds leavesAfter;
        bool isSave;
        int sent;
    } cases[] = {
        {"a new token comes at once", 0, never, false, 2},
        {"it comes after three seconds", 2, never, false, 2},
        {"it comes after seven seconds", 3, never, false, 1},
        {"it never comes", 1000, never, false, 1},
        {"the player leaves meanwhile, and another comes", 2, 2s, false, 1},
        {"what builds on a reading is read anew first", 0, never, true, 1},
    };
    for (const auto& [what, failedLogins, leavesAfter, isSave, sent] : cases) {
        SCOPED_TRACE(what);
        account.UpdateJwtToken("old");
        int logins = 0;
        auth.OnReLogin = [&] {
            const bool isLoggedIn = logins++ >= failedLogins;
            if (isLoggedIn)
                account.UpdateJwtToken("new");
            return isLoggedIn;
        };
        server.EndFaults();
        // One refusal for each of the two orders below, so a repeat meets a sound server.
        server.Fail({.path = "Stories", .status = 403, .times = 2});
        const int before = server.CountRequests("Stories");
        auto order = RequestData::Post(Url(), "{}");
        order.FailedBefore = 0;
        // What was built on an older reading must not be sent again as it is, even though the
        // token comes at once.
        order.IsBuiltOnAnswer = isSave;
        const Task<RequestResponse> orders[] = {requests.SendWebRequest(order), requests.SendWebRequest(order)};
        Step(std::min(leavesAfter, Seconds(12s)));
        if (leavesAfter != never) {
            account.UpdateJwtToken("");
            account.UpdateJwtToken("another");
            Step(10s);
        }
        for (const auto& one : orders)
            EXPECT_EQ(one.Result().ResponseCode == 403, sent == 1);
        EXPECT_EQ(server.CountRequests("Stories") - before, 2 * sent);
        account.UpdateJwtToken("");
        Step(10s); // whoever still tries to log in gives up
    }
}

TEST_F(RequestServiceTest, ALoginThatIsRefusedForAWhileIsTriedAgain)
{
    // The login fails as long as the account still has the token it began with.
    const auto isRefused = [this] { return account.Token.Value() == "token"; };
    auth.OnReLogin = [&] { return !isRefused(); };
    // One refusal each for the three GETs and the POST.
    server.Fail({.path = "Stories", .status = 403, .times = 4});
    std::vector<Task<RequestResponse>> all;
    for (int i = 0; i < 3; ++i)
        all.push_back(requests.SendWebRequest(RequestData::Get(Url())));
    const auto debit = requests.SendWebRequest(OneShot(RequestData::Post(Url(), "{}")));
    Step(14s);
    EXPECT_FALSE(warnings.isLoginRefused);
    EXPECT_EQ(auth.ReLogins, 4) << "all wait for the same login, tried again after 1, 2 and 4 seconds";
    EXPECT_FALSE(debit.IsDone());
    Step(30s);
    EXPECT_TRUE(warnings.isLoginRefused);
    EXPECT_EQ(debit.Result().ResponseCode, 403) << "nobody waits for ever to pay";
    account.UpdateJwtToken("new");
    for (const auto& one : all)
        EXPECT_TRUE(Await(one, server).IsCompleted());
    EXPECT_FALSE(warnings.isLoginRefused);
}

TEST_F(RequestServiceTest, WhoeverHasLoggedInAnewIsntLoggedInOnceMore)
{
    server.Fail({.path = "Stories", .status = 403});
    Forget(requests.SendWebRequest(RequestData::Get(Url())));
    Step(5s);
    // More than one login so far, so the retries are under way when the player changes.
    const int logins = auth.ReLogins;
    EXPECT_GT(logins, 1);
    account.UpdateJwtToken("");
    account.UpdateJwtToken("new");
    Step(20s);
    EXPECT_EQ(auth.ReLogins, logins);
}

TEST_F(RequestServiceTest, ABannedPlayerGetsNoFurther)
{
    server.Fail({.path = "Stories", .status = 423});
    const auto task = requests.SendWebRequest(RequestData::Get(Url()));
    Step(30s);
    EXPECT_EQ(warnings.bans, 1);
    // The request is neither answered nor does it bring a second ban popup; it stays open until
    // Dispose ends it.
    EXPECT_FALSE(task.IsDone());
    requests.Dispose();
    EXPECT_EQ(task.Result().Status, RequestProcessStatus::Cancelled);
}

TEST_F(RequestServiceTest, WhatIsPendingAtALogOutNeverReachesTheNextPlayersAccount)
{
    server.Stop();
    const auto load = requests.SendWebRequest(RequestData::Get(Url("apiv4/user/load")));
    const auto save = requests.SendWebRequest(RequestData::Post(Url("apiv4/user/save_story"), "{}"));
    // The GET is called off at once. The POST stays, but bound to the token it was asked with, so
    // that another player's account can't receive it.
    account.UpdateJwtToken("");
    EXPECT_EQ(load.Result().Status, RequestProcessStatus::Cancelled);
    account.UpdateJwtToken("next");
    server.Return();
    EXPECT_EQ(Await(save, server).ResponseCode, 403); // the server doesn't know the token
    EXPECT_EQ(server.Requests().back().authorization, "Bearer token");
    // A refusal of the old token says nothing about the next player's, so it starts no login.
    EXPECT_EQ(auth.ReLogins, 0);
}

TEST_F(RequestServiceTest, WhatNobodyIsLoggedInForEndsAndIsntToldOf)
{
    account.UpdateJwtToken("");
    // There is no token and the login fails, so the question has no way to an answer. It ends as
    // Cancelled and isn't counted as a failure.
    auth.OnReLogin = [] { return false; };
    const auto question = requests.SendWebRequest(RequestData::Get(Url("apiv4/user/get_premium")));
    Step(5s);
    ASSERT_TRUE(question.IsDone());
    EXPECT_EQ(question.Result().Status, RequestProcessStatus::Cancelled);
    EXPECT_THAT(warnings.failures, IsEmpty());
}

TEST_F(RequestServiceTest, OnlyTheGamesOwnServerSeesTheToken)
{
    GameServer other;
    // Connect knows the first server alone, so the second is a stranger although it is asked for
    // the same path.
    for (auto* one : {&server, &other})
        Await(requests.SendWebRequest(RequestData::Get(one->Url() + "admin/Data/Stories")), server, other);
    EXPECT_EQ(server.Requests().back().authorization, "Bearer token");
    EXPECT_EQ(other.Requests().back().authorization, "");
}
