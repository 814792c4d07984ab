#include "server/RequestService.h"

#include "platform/Log.h"
#include "platform/Progress.h"
#include "platform/SettledWithin.h"
#include "platform/StopAfter.h"
#include "server/IAccountService.h"
#include "server/IAuthService.h"
#include "server/IConnect.h"
#include "server/INetworkService.h"
#include "server/INetworkWarningManager.h"
#include "server/KnownAnswer.h"
#include "server/ServerClock.h"
#include "server/WebRequest.h"

namespace Code {

namespace {

constexpr int MAX_LOGINS = 2;             // after so many that didn't help, another won't either
constexpr int MostAtOnce = 4;             // attempts of a request that isn't repeated until it succeeds
constexpr Seconds PatienceForLogin = 30s; // of such a request
constexpr Seconds INCREASED_BASE_TIMEOUT = 120s;
constexpr Seconds INCREASED_FIRST_TIMEOUT = 60s;
constexpr Seconds ShortestSilence = 3s;  // before a question is asked again
constexpr Seconds LongestDeparture = 5s; // within it a request with FailedBefore leaves, or not at all
constexpr Seconds LongestAhead = 1min;
constexpr Seconds WaitBeforeWarning = 20s; // until the player hears of it

// The login's own requests can't wait for a login.
bool IsLogin(const QString& url)
{
    return url.contains("/auth/");
}

bool IsAboutPlayer(const RequestData& request)
{
    return request.RequestType == RequestType::Get && request.Url.contains("/user/");
}

bool IsServerFailure(const HttpAnswer& answer)
{
    return answer.Outcome != HttpOutcome::DataError && MeaningOf(answer) == AnswerMeaning::Unclear;
}

// What the addresses of a table have in common in all languages; null for anything else.
QString TableOf(const QString& url)
{
    const auto end = url.indexOf("locale=");
    return end < 0 ? QString() : url.left(end);
}

RequestTurn TurnOf(const RequestData& request)
{
    return request.IsOutOfTurn   ? RequestTurn::AtOnce
           : request.IsPatient   ? RequestTurn::Patient
           : request.IsUnhurried ? RequestTurn::Last
                                 : RequestTurn::Next;
}

// Takes a copy: those who are told may destroy the request, and the source with it.
void Stop(std::stop_source source)
{
    source.request_stop();
}

} // namespace

struct RequestService::RequestProcess
{
    explicit RequestProcess(RequestData data) : RequestProcess(data, TurnOf(data)) {}
    RequestProcess(RequestData data, RequestTurn turn) : Url(data.Url), Turn(turn), Data(std::move(data)) {}

    const QString Url; // as it was asked for; Data.Url moves to other mirrors
    const RequestTurn Turn;
    RequestData Data;
    std::stop_source StopSource;
    std::stop_callback<std::function<void()>> FromCaller{Data.Source, [this] { Code::Stop(StopSource); }};
    TaskSource<RequestResponse> Response;
    std::optional<QString> LeftToken; // of the player who has logged out meanwhile
    QString SentToken;
    int Failures = Data.FailedBefore.value_or(0);
    bool HasLeft = false; // once its turn has come
    std::optional<Seconds> FirstAskedAt;

    // An answer that broke off is none.
    RequestResponse Answer(const HttpAnswer& answer) const
    {
        if (!answer.IsSuccess() && answer.Outcome != HttpOutcome::ProtocolError)
            return {.Status = Data.FailedBefore && answer.IsBeforeFirstByte ? RequestProcessStatus::Unsent
                                                                            : RequestProcessStatus::Error};
        RequestResponse response{.ResponseCode = answer.Code,
            .Status = answer.IsSuccess() ? RequestProcessStatus::Completed : RequestProcessStatus::Error,
            .AskedAt = answer.AskedAt};
        if (Data.RequestResponseDataType == RequestResponseDataType::Bytes)
            response.ResponseData = answer.Body;
        else
            response.Response = QString::fromUtf8(answer.Body);
        if (answer.IsSuccess() && Data.AnsweredIn && !answer.Language.isEmpty())
            Data.AnsweredIn(answer.Language);
        return response;
    }
};

bool RequestService::MayResend(const RequestProcess& process, const HttpAnswer& answer)
{
    const auto& request = process.Data;
    const auto meaning = MeaningOf(answer);
    const bool isEndedByAnswer = process.LeftToken || (meaning == AnswerMeaning::Login && IsLogin(process.Url)) ||
                                 (request.IsEndedByRefusal && IsRefusal(meaning)) ||
                                 (request.Read && answer.Outcome == HttpOutcome::DataError);
    return request.IsRepeated() && !answer.IsLasting && (answer.Code == 0 || !isEndedByAnswer);
}

void RequestService::Construct(const AppSettingsConfig& settings, INetworkWarningManager& warnings,
    INetworkService& network, IAuthService& auth, IAccountService& account, IConnect& connect, ServerClock& clock)
{
    _settings = settings;
    _networkWarningManager = &warnings;
    _networkService = &network;
    _authService = &auth;
    _accountService = &account;
    _connect = &connect;
    _clock = &clock;
    _login.Construct(auth, account, warnings);
}

void RequestService::Initialize()
{
    _tokenChange = _accountService->jwtTokenProperty().Watch([this](const QString& token) {
        const auto before = std::exchange(_token, token);
        if (token.isEmpty() && !before.isEmpty())
            LeavePlayer(before);
    });
    // Those who had the warning shown may have given up meanwhile, and nobody else takes it back.
    _networkChange = _networkService->OnlineModeChanged.Subscribe([this] {
        if (!_networkService->IsOnlineMode())
            return;
        _networkWarningManager->ToggleState(false);
        _connect->Turns.NetworkReturned();
        _unansweredAt = NeverAsked;
    });
}

void RequestService::Dispose()
{
    _tokenChange.End();
    _networkChange.End();
    _life.request_stop();
}

Task<RequestResponse> RequestService::SendWebRequest(RequestData request)
{
    if (request.Url.isEmpty()) {
        Log::Error("No url request specified!");
        co_return RequestResponse();
    }
    if (_reader && request.Read)
        request.Read = [reader = _reader, url = request.Url, read = request.Read](
                           const QByteArray& answer) { reader(url, answer, read); };
    co_return co_await Send(std::make_shared<RequestProcess>(std::move(request)));
}

Task<RequestResponse> RequestService::Send(Process process)
{
    RequestAddedEvent(process->Url);
    _pending.push_back(process);
    const std::stop_callback withService(_life.get_token(), [process] { Stop(process->StopSource); });
    const auto response = co_await Run(process);
    std::erase(_pending, process);
    const bool isAskedAgain = process->Data.FailedBefore && !response.IsCompleted() &&
                              response.Status != RequestProcessStatus::Cancelled && !response.IsRefused();
    if (!isAskedAgain)
        _networkWarningManager->HideWarning(process->Url, response.Status);
    if (response.IsCompleted())
        AnsweredEvent(process->Url);
    RequestCompletedEvent(process->Url);
    co_return response;
}

Task<QString> RequestService::SendRequest(RequestData request)
{
    const auto response = co_await SendWebRequest(std::move(request));
    co_return response.IsCompleted() ? response.Response : QString();
}

Task<QByteArray> RequestService::SendDataRequest(RequestData request)
{
    request.RequestResponseDataType = RequestResponseDataType::Bytes;
    const auto response = co_await SendWebRequest(std::move(request));
    co_return response.IsCompleted() ? response.ResponseData : QByteArray();
}

Task<RequestResponse> RequestService::Run(Process process)
{
    RequestResponse response;
    try {
        response = co_await SendRequestAsync(process);
    } catch (const Cancelled&) {
        response.Status = RequestProcessStatus::Cancelled;
    } catch (const std::exception& error) {
        Log::Error(QString("%1: %2").arg(process->Url, error.what()));
    }
    co_return response;
}

// Passes follow each other until there is an answer that counts.
Task<RequestResponse> RequestService::SendRequestAsync(Process process)
{
    auto& request = process->Data;
    const auto stop = process->StopSource.get_token();
    int logins = 0;
    for (int pass = 1;; ++pass) {
        const auto askedAt = FrameLoop::Current().RealTime();
        const auto answer = co_await SendPass(process, pass);
        if (answer.IsSuccess())
            co_return process->Answer(answer);
        if (MeaningOf(answer) == AnswerMeaning::Banned)
            co_await KeepBannedUser(stop);
        if (request.IsNeedPingServer && IsServerFailure(answer))
            co_await MoveToMirror(process);

        const bool isTokenRefused = MeaningOf(answer) == AnswerMeaning::Login;
        if (!isTokenRefused)
            logins = 0;
        const int longest = request.FailedBefore ? 1 : MAX_LOGINS;
        const bool isLoggedInAgain = isTokenRefused && logins < longest && co_await LogInAgain(process);
        if (isTokenRefused && IsAboutPlayer(request) && !_accountService->isHasJwtProperty())
            throw Cancelled(); // who has left: it would be refused until the next one comes, whom it doesn't concern
        if (isLoggedInAgain)
            ++logins;
        else
            ReportFailure(*process, answer);
        const bool isSentAgain = isLoggedInAgain ? !request.IsBuiltOnAnswer : !_givesUp && MayResend(*process, answer);
        if (!isSentAgain)
            co_return process->Answer(answer);
        co_await _connect->Turns.Next(askedAt, process->Failures, stop);
    }
}

Task<HttpAnswer> RequestService::SendPass(Process process, int pass)
{
    if (pass == 1 && process->Turn != RequestTurn::Ahead)
        if (const auto asked = co_await TakeAskedAhead(process); asked.IsSuccess())
            co_return asked;
    const auto stop = process->StopSource.get_token();
    const bool isHurried = process->Data.FailedBefore && !process->Data.IsPatient;
    const auto patience = isHurried ? StopAfter(LongestDeparture, stop) : stop;
    const auto table = TableOf(process->Url);
    const bool isTooLate = co_await IsCancelled(WaitForTurn(process->Turn, table, patience));
    ThrowIfStopped(stop);
    if (isTooLate)
        co_return HttpAnswer{.Error = "its turn didn't come in time", .IsBeforeFirstByte = true};
    process->HasLeft = true;
    RequestPlaces::Place place(_places, process->Turn, table);
    const auto build = [&] {
        auto request = Build(*process);
        request.Progress = [&place, tell = process->Data.Progress](float done) {
            place.HearSomething();
            Report(tell, done);
        };
        return request;
    };
    const auto answer = co_await SendWithRetry(build, MakeOptions(process, pass), stop);
    if (answer.IsSuccess()) {
        _lastTook = FrameLoop::Current().RealTime() - answer.AskedAt;
        _connect->Turns.Answered();
        if (IsAboutPlayer(process->Data)) // others may come from a cache, with an old date
            _clock->Hear(answer);
    }
    co_return answer;
}

bool RequestService::IsServerAway() const
{
    return !_networkService->IsOnlineMode() || _unansweredAt > _connect->Turns.AnsweredAt();
}

void RequestService::AskAhead(RequestData request)
{
    if (_givesUp) // its jobs want each table as it is now
        return;
    const auto url = request.Url;
    const auto isOld = [now = FrameLoop::Current().RealTime()](
                           const auto& asked) { return now - asked.second.AskedAt > LongestAhead; };
    std::erase_if(_ahead, isOld);
    if (_ahead.contains(url))
        return;
    request.RequestResponseDataType = RequestResponseDataType::Bytes;
    request.IsResendAfterError = false; // nobody may ever want it
    request.IsNeedPingServer = false;
    const auto question = std::make_shared<RequestProcess>(std::move(request), RequestTurn::Ahead);
    _ahead.insert_or_assign(url, Ahead{FrameLoop::Current().RealTime(), question, SendAhead(question)});
}

Task<HttpAnswer> RequestService::SendAhead(Process process)
{
    HttpAnswer answer;
    process->Data.AnsweredIn = [&answer](const QString& language) { answer.Language = language; };
    const auto response = co_await Send(process);
    if (response.IsCompleted())
        answer.Outcome = HttpOutcome::Success;
    answer.Code = response.ResponseCode;
    answer.Body = response.ResponseData;
    answer.AskedAt = response.AskedAt;
    co_return answer;
}

// The answer to a question that was asked ahead. It is no success when there was none, or the answer wasn't good.
Task<HttpAnswer> RequestService::TakeAskedAhead(Process process)
{
    const auto asked = _ahead.extract(process->Url);
    if (asked.empty() || process->Data.RequestType != RequestType::Get ||
        FrameLoop::Current().RealTime() - asked.mapped().AskedAt > LongestAhead)
        co_return HttpAnswer();
    if (!asked.mapped().Question->HasLeft) { // it waits for a place, which who needs the answer now gets sooner
        Stop(asked.mapped().Question->StopSource);
        co_return HttpAnswer();
    }
    const auto stop = process->StopSource.get_token();
    const auto answer = asked.mapped().Answer;
    co_await SettledWithin(LongSilence, answer, stop);
    const bool isGood = answer.IsDone() && !answer.IsFailed() && answer.Result().IsSuccess();
    co_return isGood ? co_await TakeIn(answer.Result(), process->Data.Read, stop) : HttpAnswer();
}

WebOptions RequestService::MakeOptions(Process process, int pass)
{
    if (process->Data.FailedBefore)
        return {.ConnectTimeout = LongestDeparture,
            .StallTimeout = Seconds(process->Data.Timeout),
            .MaxAttempts = 1,
            .Read = process->Data.Read};
    const auto& request = process->Data;
    const bool isPost = request.RequestType == RequestType::Post;
    const bool isBundles = _settings.ContentDelivery == ContentDelivery::Bundles;
    const Seconds base = isBundles ? Seconds(request.Timeout) : INCREASED_BASE_TIMEOUT;
    const int attempts = request.IsChange ? 1 : request.MaxAttempts;
    WebOptions options{.ConnectTimeoutStep = 2s,
        .MaxAttempts = request.IsRepeated() ? attempts : std::min(attempts, MostAtOnce),
        .RetryNonIdempotent = request.IsResendAfterError,
        .Read = request.Read,
        .BeforeNext = [=, this](auto last, auto next) { return WaitForNext(process, last, std::move(next)); },
        .Known = request.IsKept ? FindKept(process->Url) : nullptr};
    // What only reads can be asked twice at once, and so can the login of a known player. Of somebody new the server
    // might make two.
    const bool isQuestion = !isPost || (IsLogin(process->Url) && _authService->GetAuthStatus() != AuthStatus::None);
    if (isQuestion && attempts > 1)
        options.AskAgainAfter = std::clamp(2 * _lastTook, ShortestSilence, LongSilence);
    options.ConnectTimeout = pass > 1 ? base / 2 : isPost ? LongSilence : INCREASED_FIRST_TIMEOUT;
    options.StallTimeout = pass == 1 ? (request.IsChange ? INCREASED_FIRST_TIMEOUT : LongSilence)
                           : isPost  ? base
                                     : base / 2;
    // A change is never sent beside itself, so a lost answer is soon given up. After that there is more time, for slow
    // networks.
    if (request.IsChange && request.IsRepeated())
        options.ConnectTimeout = options.StallTimeout = pass == 1 ? LongSilence : INCREASED_FIRST_TIMEOUT;
    return options;
}

// Waits until a request may be sent again: after a failure, or beside the first one while the server is silent.
Task<> RequestService::WaitForNext(Process process, WebFailure last, std::stop_token stop)
{
    const auto& request = process->Data;
    const bool isSilent = last.Silence > 0s, isOnlyLate = isSilent && last.Silence < LongSilence;
    if (!isOnlyLate) {
        CountFailure(*process, last.Code, last.AskedAt);
        if (request.IsNeedPingServer)
            co_await MoveToMirror(process);
    }
    if (request.IsRepeated() || isSilent)
        co_await _connect->Turns.Next(last.AskedAt, isOnlyLate ? 0 : process->Failures, stop);
    else // it has only a few attempts
        co_await DelayRealtime(std::min(RetryTurns::PauseAfter(process->Failures), Seconds(1s)), stop);
}

std::shared_ptr<KnownAnswer> RequestService::FindKept(const QString& url)
{
    constexpr size_t most = 8;
    if (_kept.size() >= most && !_kept.contains(url))
        _kept.clear();
    auto& known = _kept[url];
    if (!known)
        known = std::make_shared<KnownAnswer>();
    return known;
}

Task<> RequestService::MoveToMirror(Process process)
{
    auto& url = process->Data.Url;
    url = co_await Within(_connect->PingAndModifyBackendUrl(url), process->StopSource.get_token());
}

HttpRequest RequestService::Build(RequestProcess& process) const
{
    const auto& data = process.Data;
    if (!process.FirstAskedAt)
        process.FirstAskedAt = FrameLoop::Current().RealTime();
    const bool isPost = data.RequestType == RequestType::Post;
    // Before it is sent again the server is read, so nobody needs to know for certain whether it had left.
    const bool isSavedAgain = isPost && data.IsBuiltOnAnswer;
    HttpRequest request{.Url = _connect->FollowBackendUrl(data.Url),
        .Method = isPost ? "POST" : "GET",
        .IsSentOnce = data.IsChange || (isPost && !data.IsResendAfterError) || (data.FailedBefore && !isSavedAgain)};
    const auto& token = process.SentToken = process.LeftToken.value_or(_token);
    if (!token.isEmpty() && _connect->IsBackendUrl(request.Url))
        request.Headers["Authorization"] = "Bearer " + token.toUtf8();
    if (isPost && !data.RawData.isEmpty()) {
        request.Headers["Content-Type"] = "application/json";
        request.Body = data.RawData;
    }
    return request;
}

Task<> RequestService::WaitForTurn(RequestTurn turn, QString table, std::stop_token stop)
{
    do {
        co_await WaitUntilOnline(stop);
        co_await _places.WaitForTurn(turn, table, stop);
    } while (!_networkService->IsOnlineMode());
}

Task<> RequestService::WaitUntilOnline(std::stop_token stop)
{
    _networkWarningManager->ToggleState(!_networkService->IsOnlineMode());
    while (!_networkService->IsOnlineMode())
        co_await Delay(1s, stop);
    _networkWarningManager->ToggleState(false);
}

Task<bool> RequestService::LogInAgain(Process process)
{
    Log::Warning("AuthorisationError. URL: " + process->Data.Url);
    if (IsLogin(process->Url) || process->LeftToken)
        co_return false;
    if (process->SentToken != _token) // another request has seen to it
        co_return true;
    const auto stop = process->StopSource.get_token();
    const auto login = _login.Renew(_life.get_token());
    const auto& request = process->Data;
    const bool isAtOnce = request.FailedBefore && !request.IsBuiltOnAnswer;
    if (isAtOnce || !request.IsResendAfterError) {
        co_await SettledWithin(isAtOnce ? LongestDeparture : PatienceForLogin, login, stop);
        if (!login.IsDone())
            co_return false;
    }
    co_return co_await Within(login, stop) && !process->LeftToken;
}

// The game is over for them: the popup is the last thing they see.
Task<> RequestService::KeepBannedUser(std::stop_token stop)
{
    co_await Within(_networkWarningManager->CreateUserBannedPopup(), stop);
    while (true)
        co_await NextFrame(stop);
}

void RequestService::CountFailure(RequestProcess& process, int code, Seconds askedAt)
{
    ++process.Failures;
    if (MeaningOf(code) == AnswerMeaning::Unclear)
        _unansweredAt = std::max(_unansweredAt, askedAt);
    TellPlayer(process, code);
}

// Tells the player after some failures, or after as long a wait: a silent server fails seldom.
void RequestService::TellPlayer(const RequestProcess& process, int code)
{
    const auto waited =
        FrameLoop::Current().RealTime() - process.FirstAskedAt.value_or(FrameLoop::Current().RealTime());
    const int patience = int(waited / WaitBeforeWarning * INetworkWarningManager::MaxRequestsCount);
    if (process.Data.IsNeedShowError)
        _networkWarningManager->ShowRequestErrorWidget(process.Data.Url, std::max(process.Failures, patience), code);
}

void RequestService::ReportFailure(RequestProcess& process, const HttpAnswer& answer)
{
    const auto& request = process.Data;
    CountFailure(process, answer.Code, answer.AskedAt);
    if (request.IsNeedShowError || !request.IsRepeated())
        Log::Error(QString("Request error. Url: %1 | Response code: %2 | Error: %3")
                .arg(request.Url, QString::number(answer.Code), answer.Error));
}

// What the player who has left still had to send is finished in their name, and must not touch the next one.
void RequestService::LeavePlayer(const QString& token)
{
    for (const auto pending = _pending; const auto& process : pending)
        if (process->Data.RequestType == RequestType::Get)
            Stop(process->StopSource);
        else if (!process->LeftToken)
            process->LeftToken = token;
}

} // namespace Code
