#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Container.h"
#include "platform/HttpRequest.h"
#include "server/IRequestService.h"
#include "server/IServerWatch.h"
#include "server/LoginRenewal.h"
#include "server/RequestPlaces.h"

namespace Code {

class IAccountService;
class IAuthService;
class IConnect;
class INetworkService;
class INetworkWarningManager;
class KnownAnswer;
class ServerClock;
struct WebFailure;
struct WebOptions;

class RequestService : public IRequestService, public IServerWatch, public IInitializable, public IDisposable
{
public:
    void Construct(const AppSettingsConfig& settings, INetworkWarningManager& warnings, INetworkService& network,
        IAuthService& auth, IAccountService& account, IConnect& connect, ServerClock& clock);
    void Initialize() override;
    void Dispose() override;

    Task<RequestResponse> SendWebRequest(RequestData request) override;
    Task<QString> SendRequest(RequestData request) override;
    Task<QByteArray> SendDataRequest(RequestData request) override;
    void AskAhead(RequestData request) override;
    int GetWaitingRequestOnQueue() const override { return int(_pending.size()) - _places.Taken(); }
    int GetRunningRequestOnQueue() const override { return _places.Taken(); }
    bool IsServerAway() const override;

    // From now on a request whose attempts have failed has failed, instead of being sent until it succeeds.
    void GiveUp() { _givesUp = true; }
    bool GivesUp() const override { return _givesUp; }
    // For a program that tells what is wrong with records: it gets each answer with the address that was asked, on any
    // thread, and `read`, which takes it in for whoever has asked.
    using ReadAnswer = std::function<void(const QByteArray&)>;
    using Reader = std::function<void(const QString& url, const QByteArray& answer, const ReadAnswer& read)>;
    void ReadBy(Reader reader) { _reader = std::move(reader); }

private:
    struct RequestProcess;
    using Process = std::shared_ptr<RequestProcess>;

    Task<RequestResponse> Send(Process process);
    Task<HttpAnswer> SendAhead(Process process);
    Task<RequestResponse> Run(Process process);
    Task<RequestResponse> SendRequestAsync(Process process);
    Task<HttpAnswer> SendPass(Process process, int pass);
    Task<HttpAnswer> TakeAskedAhead(Process process);
    WebOptions MakeOptions(Process process, int pass);
    Task<> WaitForNext(Process process, WebFailure last, std::stop_token stop);
    Task<> MoveToMirror(Process process);
    Task<> WaitForTurn(RequestTurn turn, QString table, std::stop_token stop);
    Task<> WaitUntilOnline(std::stop_token stop);
    Task<bool> LogInAgain(Process process);
    Task<> KeepBannedUser(std::stop_token stop);
    void CountFailure(RequestProcess& process, int code, Seconds askedAt);
    void TellPlayer(const RequestProcess& process, int code);
    void ReportFailure(RequestProcess& process, const HttpAnswer& answer);
    std::shared_ptr<KnownAnswer> FindKept(const QString& url);
    static bool MayResend(const RequestProcess& process, const HttpAnswer& answer);
    HttpRequest Build(RequestProcess& process) const;
    void LeavePlayer(const QString& token);

    AppSettingsConfig _settings;
    INetworkWarningManager* _networkWarningManager = nullptr;
    INetworkService* _networkService = nullptr;
    IAuthService* _authService = nullptr;
    IAccountService* _accountService = nullptr;
    IConnect* _connect = nullptr;
    ServerClock* _clock = nullptr;

    std::stop_source _life;
    std::vector<Process> _pending;
    RequestPlaces _places;
    Seconds _lastTook{}; // the last attempt that was answered: on a slow network asking twice would only take longer
    static constexpr Seconds NeverAsked{-1};
    Seconds _unansweredAt = NeverAsked; // the latest question in vain
    struct Ahead
    {
        Seconds AskedAt;
        Process Question;
        Task<HttpAnswer> Answer;
    };
    std::map<QString, Ahead> _ahead;                       // by address
    std::map<QString, std::shared_ptr<KnownAnswer>> _kept; // those that were asked for last, by address
    LoginRenewal _login;
    QString _token;
    Subscription _tokenChange, _networkChange;
    bool _givesUp = false;
    Reader _reader;
};

} // namespace Code
