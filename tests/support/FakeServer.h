/*
 * Plays the server side of the game for tests: requests, addresses, connection, account and login
 * answer from plain members that a test sets or reads. Requests go through SendWebRequest, which
 * picks an answer by address; TakenIn then hands the body to the request's own reader before the
 * caller gets the response. SendRequest and SendDataRequest build on the same virtual call, so
 * LateRequests changes all three by overriding one, and keeps each request open until the test
 * answers it.
 */
#pragma once

#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IAuthService.h"
#include "server/IConnect.h"
#include "server/IRequestService.h"

#include <deque>
#include <map>

namespace Code {

// As the real service has it: an answer that can't be read is none.
inline RequestResponse TakenIn(const RequestData& request, RequestResponse response)
{
    try {
        // A body given as bytes is read as it is; LateRequests leaves the bytes null, and then the
        // text is read as UTF-8. A response that isn't completed doesn't reach Read.
        if (response.IsCompleted() && request.Read)
            request.Read(response.ResponseData.isNull() ? response.Response.toUtf8() : response.ResponseData);
    } catch (const JsonError&) {
        // Just JsonError is turned into a default response; another exception from Read goes on to
        // whoever called.
        return {};
    }
    return response;
}

// Answers requests from a list, by a part of their address, and notes what it was asked. The last answer for an address
// stays; an address without answers gets none, as from a dead server.
class FakeRequests : public IRequestService
{
public:
    struct Answer
    {
        int code = 200;
        QByteArray body{};
    };
    std::map<QString, std::deque<Answer>> Answers;
    Answer Otherwise{0};        // what any other address answers
    std::vector<QString> Asked; // "GET user/get", "POST user/save {…}"

    Task<RequestResponse> SendWebRequest(RequestData request) override
    {
        const bool isPost = request.RequestType == RequestType::Post;
        // Cut at the slashes, a backend address has the scheme, an empty part, the host and apiv4
        // as parts 0 to 3, so what is left from part 4 on is, for example, user/get.
        Asked.push_back(QString(isPost ? "POST " : "GET ") + request.Url.section('/', 4) +
                        (isPost ? " " + QString::fromUtf8(request.RawData) : ""));
        // The map is sorted, so where several parts fit, the first in that order that has answers
        // wins: user comes before user/get and hides it.
        for (auto& [part, answers] : Answers)
            if (request.Url.contains(part) && !answers.empty()) {
                const auto answer = answers.front();
                // With 500 and then 200 in the list, the first request gets 500 and those after it
                // 200.
                if (answers.size() > 1)
                    answers.pop_front();
                return Finished(Respond(request, answer));
            }
        return Finished(Respond(request, Otherwise));
    }
    static RequestResponse Respond(const RequestData& request, const Answer& answer)
    {
        const bool isFine = answer.code >= 200 && answer.code < 300;
        return TakenIn(request, {answer.body, answer.body, answer.code,
                                    isFine ? RequestProcessStatus::Completed : RequestProcessStatus::Error});
    }
    Task<QString> SendRequest(RequestData request) override
    {
        const auto response = co_await SendWebRequest(std::move(request));
        co_return response.IsCompleted() ? response.Response : QString();
    }
    Task<QByteArray> SendDataRequest(RequestData request) override
    {
        const auto response = co_await SendWebRequest(std::move(request));
        co_return response.IsCompleted() ? response.ResponseData : QByteArray();
    }
    // Nothing here counts them: they say what a test puts in.
    int Waiting = 0, Running = 0;
    int GetWaitingRequestOnQueue() const override { return Waiting; }
    int GetRunningRequestOnQueue() const override { return Running; }
};

// Answers when the test says so.
struct LateRequests : FakeRequests
{
    // Within LateRequests this name hides the list of the base, which its SendWebRequest doesn't
    // fill.
    struct Asked
    {
        RequestData request;
        TaskSource<RequestResponse> answer{};

        QString Path() const { return request.Url.section('/', 4); }
        Json::Value Body() const { return *Json::Read<Json::Value>(request.RawData); }
        void Answer(const QByteArray& text, int code = 200) const
        {
            // Here 200 alone is a success: 204, which Respond would complete, comes out as an
            // error.
            const auto status = code == 200 ? RequestProcessStatus::Completed : RequestProcessStatus::Error;
            answer.Finish(TakenIn(request, {text, {}, code, status}));
        }
    };
    // Answered requests stay in it, so an index keeps its meaning; a reference to an element may
    // not outlive the next request, which can move the vector.
    std::vector<Asked> open;

    Task<RequestResponse> SendWebRequest(RequestData request) override
    {
        return open.emplace_back(Asked{std::move(request)}).answer.GetTask();
    }
};

// The one path part of the backend URL, apiv4, is what Asked and Path count on when they cut at
// part 4.
struct FakeAddresses : IAppServerService
{
    QString GetBackendDomain() const override { return "https://game.test/"; }
    QString GetBackendBaseURL() const override { return "https://game.test/"; }
    QString GetBackendURL() const override { return "https://game.test/apiv4/"; }
    QString GetAdminPanelUrl() const override { return "https://game.test/admin"; }
    QString GetShopUrl() const override { return "https://game.test/shop/"; }
    Code::AdminPanelRout AdminPanelRout() const override { return AdminPanelRout::Data; }
    void SetAdminPanelDeploy(AdminPanelDeploy) override {}
};

struct FakeConnect : IConnect
{
    // Changes what IsConnected says and nothing else: the pings still finish with the address they
    // were given.
    bool IsFound = true;

    Task<> Initialize(UrlType, bool) override { return Finished(); }
    Task<QString> PingAndModifyBackendUrl(QString url) override { return Finished(url); }
    Task<QString> PingCheckAndChangeCdnLink(QString url) override { return Finished(url); }
    QString FollowBackendUrl(const QString& url) const override { return url; }
    QString BackendAllowedServer() const override { return "https://game.test/"; }
    QString CdnAllowed() const override { return "https://game.test/"; }
    bool IsConnected() const override { return IsFound; }
    QString GetProxyParam() const override { return "false"; }
    bool IsBackendUrl(const QString&) const override { return true; }
};

struct FakeAccount : IAccountService
{
    std::function<Task<>()> OnUpdate = [] { return Finished(); };
    int Updates = 0;
    Observable<QString> Id{"1"}, UserId{"vera"}, Token{"token"};
    Observable<bool> HasToken{true};

    Task<> UpdateAccount() override
    {
        // Counted before the call, so OnUpdate already sees the number of the update it serves.
        ++Updates;
        return OnUpdate();
    }
    void UpdateJwtToken(const QString& jwt) override
    {
        // HasToken changes first: whoever looks at that moment still finds the former Token.
        HasToken = !jwt.isEmpty();
        Token = jwt;
    }
    Task<std::optional<UIdData>> CheckUidModifiability(QString) override { return Finished(std::optional<UIdData>()); }
    Task<bool> ChangeUid(QString) override { return Finished(false); }
    void RewriteDeviceId(const QString&) override {}
    const Observable<QString>& accountIdProperty() const override { return Id; }
    const Observable<QString>& userIdProperty() const override { return UserId; }
    const Observable<bool>& isHasJwtProperty() const override { return HasToken; }
    const Observable<QString>& jwtTokenProperty() const override { return Token; }
};

struct FakeAuth : IAuthService
{
    // Decides how ReLogin ends, by default in failure; LoggedIn stays as it is unless this
    // function sets it.
    std::function<bool()> OnReLogin = [] { return false; };
    int ReLogins = 0;
    QString DeviceId;
    Observable<bool> LoggedIn;

    Task<bool> ReLogin() override
    {
        ++ReLogins;
        return Finished(OnReLogin());
    }
    QString AppMetricaDeviceId() const override { return DeviceId; }
    void LoginByApple() override {}
    void LoginByGoogle() override {}
    void LoginByVk() override {}
    void LoginByTg() override {}
    void LoginByGuest() override {}
    void AppMetricaRequestStartupParams() override {}
    void Logout() override {}
    void LogoutUntilNextStart() override {}
    void LogoutToGuest() override {}
    void DeleteProfile() override {}
    Task<> BackToLogin() override { return Finished(); }
    AuthStatus BeforeLogOutAuthStatus() const override { return AuthStatus::None; }
    bool IsLost() const override { return false; }
    bool IsGuest() const override { return false; }
    void SetAuthPopupText(std::function<void(const QString&)>) override {}
    QString GetLoginStatus() const override { return {}; }
    const Observable<bool>& isLoggedIn() const override { return LoggedIn; }
    AuthStatus GetAuthStatus() const override { return AuthStatus::None; }
};

} // namespace Code
