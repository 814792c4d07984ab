#include "platform/HttpRequest.h"

#include "platform/ContentBudget.h"
#include "platform/DeviceRoom.h"
#include "platform/Download.h"
#include "platform/HttpAnswers.h"
#include "platform/MachineSleep.h"
#include "platform/NetworkDistance.h"

#include <QFileInfo>
#include <QNetworkAccessManager>
#include <QNetworkProxy>
#include <QNetworkReply>

#include <set>

namespace Code {

namespace {

constexpr int RequestsPerHost = 6; // Qt holds back the others
constexpr int MostRedirects = 10;
constexpr qint64 MostAhead = 8 << 20; // what a quick server may send while the main thread is busy
constexpr int PartOfIt = 206, NoSuchPart = 416;
constexpr Seconds LongPause = 60s; // after it something on the way may have forgotten a connection that was kept open

// Qt sends a request again when the server hangs up before its answer, a POST too. It asks the body to begin anew
// first, and gives up when that fails.
class SentOnce : public QIODevice
{
public:
    explicit SentOnce(const QByteArray& body) : _body(body) { open(ReadOnly | Unbuffered); }
    qint64 size() const override { return _body.size(); }
    bool reset() override { return false; }

private:
    qint64 readData(char* to, qint64 count) override
    {
        const auto piece = _body.sliced(pos(), std::min<qint64>(count, _body.size() - pos()));
        std::ranges::copy(piece, to);
        return piece.size();
    }
    qint64 writeData(const char*, qint64) override { return -1; }
    const QByteArray _body;
};

bool IsRepeatable(const HttpRequest& request)
{
    return !request.IsSentOnce && (request.Method == "GET" || request.Method == "HEAD");
}

// Why no request is sent to this address; null if one may be. Qt would also open "file:" addresses, and so read the
// player's own files.
QString FindObjection(const QUrl& address)
{
    const bool isWeb = (address.scheme() == "http" || address.scheme() == "https") && !address.host().isEmpty();
    return isWeb ? QString() : QString("\"%1:\" is no web address").arg(address.scheme());
}

// "Thu, 31 Dec 2026 20:17:12 GMT"
QDateTime ReadDate(const QByteArray& header)
{
    return QDateTime::fromString(QString::fromLatin1(header).replace("GMT", "+0000"), Qt::RFC2822Date);
}

bool IsThroughProxy(const QUrl& address)
{
    return QNetworkProxyFactory::proxyForQuery(QNetworkProxyQuery(address)).value(0).type() != QNetworkProxy::NoProxy;
}

// Whether both are addresses of one server. Another port of its host may be anybody's, unless a certificate tells.
bool IsSameServer(const QUrl& from, const QUrl& to)
{
    return from.host() == to.host() && (to.scheme() == "https" || from.port(80) == to.port(80));
}

// Follows one request from server to server.
class Redirects
{
public:
    // Why this redirect isn't followed; null if it may be.
    Task<QString> FindRedirectObjection(
        const HttpRequest& request, int code, QUrl target, QUrl cameFrom, std::stop_token stop)
    {
        if (++_count > MostRedirects)
            co_return "there were too many before";
        if (const auto objection = FindObjection(target); !objection.isNull())
            co_return objection;
        if (cameFrom.scheme() == "https" && target.scheme() == "http")
            co_return "it leads from https to http";
        // With these two codes the server wants the same request there, and has done nothing itself.
        if (!IsRepeatable(request) && code != 307 && code != 308)
            co_return "only 307 and 308 tell that nothing was done";
        if (!IsRepeatable(request) && !IsSameServer(cameFrom, target))
            co_return "it leads to another server";
        const bool isSameHost = target.host() == cameFrom.host();
        if (isSameHost && !_place)
            co_return {};
        const auto find = [place = _place, from = cameFrom.host(), target] {
            return std::pair(place ? place : FindDistance(from), FindDistance(target.host()));
        };
        const auto [from, to] = co_await OnWorker(find, stop);
        // The connection would look for the host once more, and might find it anywhere, even on this machine.
        if (!to && !IsThroughProxy(target)) {
            HttpAnswers()(target.toString(), {}, HttpObstacle::NoSuchHost);
            co_return "its host isn't found";
        }
        const auto here = from.value_or(HostDistance());
        _place = to.value_or(HostDistance());
        co_return _place->nearest < (isSameHost ? here.nearest : here.farthest)
            ? "it leads into this machine's own network"
            : QString();
    }

private:
    int _count = 0;
    // How near the server was that the last redirect has led to. Remembered, because whoever owns a host's name may
    // have it lead elsewhere a moment later.
    std::optional<HostDistance> _place;
};

// Without a proxy Qt reads a header letter by letter as long as more of it comes, and nothing else meanwhile: whoever
// gives such an answer up, or ends the connections, waits for it. The default proxy leads straight to the server as
// well, but through a buffer.
class ThroughBuffer : public QNetworkProxyFactory
{
    QList<QNetworkProxy> queryProxy(const QNetworkProxyQuery& query) override
    {
        auto proxies = proxyForQuery(query);
        for (auto& proxy : proxies)
            if (proxy.type() == QNetworkProxy::NoProxy)
                proxy = QNetworkProxy(QNetworkProxy::DefaultProxy);
        return proxies;
    }
};

// The body of an answer.
class Arrival
{
public:
    explicit Arrival(const QString& file) : _file(file) {}

    const QByteArray& InMemory() const { return _memory; }
    qint64 Size() const { return _size; }
    void Add(const QByteArray& piece, const QNetworkReply& reply)
    {
        const int code = reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
        if (_size == 0 && !_file.fileName().isEmpty() && (code == 200 || code == PartOfIt)) {
            _file.open(QFile::ReadWrite | QFile::Unbuffered | (code == PartOfIt ? QFile::Append : QFile::Truncate));
            DeviceRoom::Hold(_file);
        }
        _size += piece.size();
        if (!_file.isOpen()) {
            _memory += piece;
            return;
        }
        const auto written = std::max<qint64>(_file.write(piece), 0);
        if (written == piece.size())
            return;
        _file.seek(0); // the disk is full
        _memory = _file.readAll() + piece.mid(written);
        _file.remove();
    }
    void End() { _file.close(); }

private:
    QFile _file;
    QByteArray _memory;
    qint64 _size = 0;
};

class Transfer;

using Connections = std::shared_ptr<QNetworkAccessManager>;

// The connections and transfers of one frame loop.
struct Network : QObject
{
    explicit Network(FrameLoop& loop) : QObject(&loop) { setObjectName("Network"); }

    // For the next request; replaced ones end with their last transfer.
    Connections connections, connectionsForDownloads;
    Seconds lastUse{};
    std::set<const Transfer*> transfers;
    int givenUp = 0;
    qint64 received = 0;
    Event<const QString&, const HttpAnswer&, HttpObstacle> answered;

    Connections ConnectionsFor(const HttpRequest& request);
    int Count(bool (Transfer::*isSo)() const, const Connections& through, const QString& host) const;
    static Network& Current()
    {
        auto& loop = FrameLoop::Current();
        auto* network = loop.findChild<QObject*>("Network", Qt::FindDirectChildrenOnly);
        return network ? static_cast<Network&>(*network) : *new Network(loop);
    }
};

Connections MakeConnections()
{
    auto connections = std::make_shared<QNetworkAccessManager>();
    connections->setProxyFactory(new ThroughBuffer);
    return connections;
}

class Transfer
{
public:
    Transfer(const HttpRequest& request, qint64 mostBytes);
    ~Transfer();
    Transfer(const Transfer&) = delete;
    Transfer& operator=(const Transfer&) = delete;

    bool IsFinished() const { return _isFinished; }
    void Watch(Seconds frame);
    HttpAnswer Answer();
    QByteArray Mark() const { return _givenUp ? QByteArray() : _reply->rawHeader("ETag"); }
    QUrl Redirect() const;
    HttpObstacle Obstacle() const
    {
        return _reply->error() == QNetworkReply::HostNotFoundError ? HttpObstacle::NoSuchHost : _obstacle;
    }

    QUrl Address() const { return _reply->url(); }
    QString Host() const { return Address().authority(); }
    const Connections& Through() const { return _connections; }
    bool IsAnswered() const { return _reply->isFinished(); }
    bool IsWaiting() const { return !IsAnswered(); }
    // Whether the request's body is still on its way, as far as Qt has told. The server may have read it all already.
    bool IsLeaving() const { return !IsAnswered() && (_hasLeft || !_isHeldBack) && _sent < _request.Body.size(); }

private:
    void GiveUp(HttpOutcome outcome, const QString& error);
    void TellProgress();
    void ReadOn();
    bool IsTooLargeBesideOthers() const; // the largest gives up

    const HttpRequest& _request;
    const qint64 _mostBytes;
    Network& _network = Network::Current();
    const Connections _connections = _network.ConnectionsFor(_request);
    std::unique_ptr<QNetworkReply> _reply;
    Arrival _body{_request.File};
    qint64 _sent = 0, _toReceive = 0;
    qint64 _moved = 0;
    Seconds _silence{}, _whole{};
    bool _isHeldBack = false, _hasLeft = false, _isFinished = false, _isOverdue = false;
    HttpObstacle _obstacle = HttpObstacle::None;
    bool _isShut = false; // the connection isn't encrypted yet, so nothing of the request has left
    std::optional<HttpAnswer> _givenUp;
};

Connections Network::ConnectionsFor(const HttpRequest& request)
{
    const auto now = WorldTime();
    const bool isOld = transfers.empty() && now - std::exchange(lastUse, now) > LongPause;
    if (request.IsSentOnce)
        return MakeConnections();
    if (isOld)
        connections = connectionsForDownloads = nullptr;
    auto& kept = request.IsDownload ? connectionsForDownloads : connections;
    if (!kept)
        kept = MakeConnections();
    return kept;
}

int Network::Count(bool (Transfer::*isSo)() const, const Connections& through, const QString& host) const
{
    return std::ranges::count_if(
        transfers, [&](auto* one) { return (one->*isSo)() && one->Through() == through && one->Host() == host; });
}

QNetworkRequest ToQt(const HttpRequest& request)
{
    QNetworkRequest qt(QUrl(request.Url));
    qt.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
    // With HTTP/2 Qt would send again by rules of its own, and go on reading an endless header that was given up.
    qt.setAttribute(QNetworkRequest::Http2AllowedAttribute, false);
    // Nothing needs cookies, and with each that is kept all answers take longer.
    qt.setAttribute(QNetworkRequest::CookieSaveControlAttribute, QNetworkRequest::Manual);
    if (request.IsDownload) // a file is packed already; the network layer would unpack it without end
        qt.setRawHeader("Accept-Encoding", "identity");
    if (const auto known = request.File.isEmpty() ? 0 : QFileInfo(request.File).size())
        qt.setRawHeader("Range", "bytes=" + QByteArray::number(known) + '-');
    if (!IsRepeatable(request))
        qt.setHeader(QNetworkRequest::ContentTypeHeader, "application/x-www-form-urlencoded");
    for (const auto& [name, value] : request.Headers)
        qt.setRawHeader(name, value);
    return qt;
}

Transfer::Transfer(const HttpRequest& request, qint64 mostBytes) : _request(request), _mostBytes(mostBytes)
{
    if (IsRepeatable(request)) {
        _reply.reset(request.Method == "GET" ? _connections->get(ToQt(request)) : _connections->head(ToQt(request)));
    } else {
        auto body = std::make_unique<SentOnce>(request.Body);
        _reply.reset(_connections->sendCustomRequest(ToQt(request), request.Method, body.get()));
        body.release()->setParent(_reply.get());
        // Qt doesn't tell when a request without a body leaves. So it counts as sent from now on, or, on an encrypted
        // connection of its own, as soon as that is encrypted: nothing can leave before.
        _hasLeft = request.Body.isEmpty();
        _isShut = request.IsSentOnce && Address().scheme() == "https";
        _sent = request.Body.isEmpty() && !_isShut;
    }
    auto* reply = _reply.get();
    QObject::connect(reply, &QNetworkReply::encrypted, reply, [this] {
        _isShut = false;
        _sent = std::max<qint64>(_sent, _request.Body.isEmpty());
    });
    QObject::connect(reply, &QNetworkReply::sslErrors, reply, [this](const QList<QSslError>& flaws) {
        const bool isExpired =
            std::ranges::count(flaws, QSslError::CertificateExpired, [](const auto& flaw) { return flaw.error(); }) > 0;
        _obstacle = isExpired ? HttpObstacle::ExpiredCertificate : HttpObstacle::UntrustedCertificate;
    });
    reply->setReadBufferSize(MostAhead);
    // Two signals for the same: of a connection that was kept open Qt only sends the second.
    QObject::connect(reply, &QNetworkReply::socketStartedConnecting, reply, [this] { _hasLeft = true; });
    QObject::connect(reply, &QNetworkReply::requestSent, reply, [this] { _hasLeft = true; });
    QObject::connect(
        reply, &QNetworkReply::uploadProgress, reply, [this](qint64 sent) { _sent = std::max(_sent, sent); });
    QObject::connect(reply, &QNetworkReply::downloadProgress, reply, [this](qint64, qint64 all) { _toReceive = all; });
    QObject::connect(reply, &QNetworkReply::readyRead, reply, [this] { ReadOn(); });
    QObject::connect(reply, &QNetworkReply::finished, reply, [this] {
        ReadOn();
        _isFinished = true;
    });
    _isHeldBack = _network.Count(&Transfer::IsWaiting, _connections, Host()) >= RequestsPerHost;
    _network.transfers.insert(this);
}

Transfer::~Transfer()
{
    _network.transfers.erase(this);
    _network.lastUse = WorldTime();
    _network.givenUp += _hasLeft && !IsAnswered();
}

void Transfer::ReadOn()
{
    if (_isFinished)
        return;
    if (_body.Size() + _reply->bytesAvailable() > _mostBytes) {
        GiveUp(HttpOutcome::DataError, "the answer is too large");
        _givenUp->IsLasting = true;
        return;
    }
    if (IsTooLargeBesideOthers())
        return GiveUp(HttpOutcome::ConnectionError, "the answer is too large beside others");
    const auto piece = _reply->readAll();
    if (!piece.isEmpty())
        _body.Add(piece, *_reply);
    _network.received += piece.size();
}

bool Transfer::IsTooLargeBesideOthers() const
{
    qint64 together = 0, largest = 0;
    for (const auto* transfer : _network.transfers) {
        together += transfer->_body.InMemory().size();
        largest = std::max<qint64>(largest, transfer->_body.InMemory().size());
    }
    return together > ContentBudget::Downloads && _body.InMemory().size() == largest;
}

// Gives up a transfer that takes longer than its limits. Qt tells only after a long frame what came during it, so a
// limit counts when it is passed in two frames in a row.
void Transfer::Watch(Seconds frame)
{
    if (_isFinished)
        return;
    _whole += frame;
    if (_hasLeft || !_isHeldBack)
        _silence += frame;
    if (const auto moved = _sent + _body.Size(); moved > _moved) {
        if (_request.Began && _body.Size() > 0)
            _request.Began();
        _moved = moved;
        _silence = {};
        TellProgress();
    }
    const auto isOver = [](Seconds passed, Seconds limit) { return limit > 0s && passed > limit; };
    const bool isSilent = isOver(_silence, _moved ? _request.StallTimeout : _request.ConnectTimeout);
    const bool isLate = isOver(_whole, _request.Timeout);
    if (!std::exchange(_isOverdue, isSilent || isLate) || !_isOverdue)
        return;
    if (_network.connectionsForDownloads == _connections)
        _network.connectionsForDownloads = nullptr;
    if (isLate)
        GiveUp(HttpOutcome::ConnectionError, "no complete answer in time");
    else if (_moved)
        GiveUp(HttpOutcome::Stalled, QString("transfer stalled at %1 bytes").arg(_body.Size()));
    else
        GiveUp(HttpOutcome::Stalled, "no response within connect timeout");
}

void Transfer::TellProgress()
{
    if (_request.Progress && _toReceive > 0)
        _request.Progress(std::min(1.f, float(_body.Size()) / float(_toReceive)));
}

void Transfer::GiveUp(HttpOutcome outcome, const QString& error)
{
    _givenUp = {.Outcome = outcome, .Error = error, .IsBeforeFirstByte = _moved == 0 && _sent == 0};
    _isFinished = true;
}

HttpAnswer Transfer::Answer()
{
    _body.End();
    if (_givenUp)
        return *_givenUp;
    const auto error = _reply->error();
    HttpAnswer answer{.Code = _reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(),
        .Body = _body.InMemory(),
        .Received = _body.Size(),
        .Language = _reply->rawHeader("Content-Language").left(2).toLower(),
        .Date = ReadDate(_reply->rawHeader("Date"))};
    if (answer.Code >= 300)
        answer.Outcome = HttpOutcome::ProtocolError;
    else if (error == QNetworkReply::NoError)
        answer.Outcome = HttpOutcome::Success;
    else if (error >= QNetworkReply::ProtocolUnknownError || error == QNetworkReply::UnknownContentError)
        answer.Outcome = HttpOutcome::DataError;
    answer.IsBeforeFirstByte = (_isShut && answer.Code == 0) || error == QNetworkReply::ConnectionRefusedError ||
                               error == QNetworkReply::HostNotFoundError;
    if (answer.Code == NoSuchPart)
        QFile::remove(_request.File);
    if (!answer.IsSuccess())
        answer.Error = _reply->errorString();
    else if (_request.Progress)
        _request.Progress(1);
    return answer;
}

// The address to which the answer redirects the request; empty if there is none.
QUrl Transfer::Redirect() const
{
    const auto to = _reply->attribute(QNetworkRequest::RedirectionTargetAttribute).toUrl();
    return to.isEmpty() || _givenUp ? QUrl() : Address().resolved(to);
}

} // namespace

Task<HttpAnswer> Send(HttpRequest request, std::stop_token stop)
{
    const auto most = request.IsDownload ? ContentBudget::Download : ContentBudget::Answer;
    const auto askedAt = FrameLoop::Current().RealTime(), asleep = TimeAsleep();
    const bool isQuestion = request.Method == "GET" && !request.IsDownload;
    HttpAnswer answer = co_await Download(std::move(request), most, std::move(stop));
    if (TimeAsleep() != asleep) { // it may tell how things were before
        if (isQuestion)
            answer = {.Error = "the machine has slept since it was asked"};
        answer.Date = {};
    }
    answer.AskedAt = askedAt;
    co_return answer;
}

Task<FileAnswer> Download(HttpRequest request, qint64 mostBytes, std::stop_token stop)
{
    Redirects followed;
    while (true) {
        ThrowIfStopped(stop);
        if (const auto objection = FindObjection(QUrl(request.Url)); !objection.isNull())
            co_return FileAnswer{{.Outcome = HttpOutcome::DataError, .Error = objection}};
        Transfer transfer(request, mostBytes);
        while (!transfer.IsFinished()) {
            co_await NextFrame(stop);
            transfer.Watch(Seconds(FrameLoop::Current().RealDeltaTime()));
        }
        const auto target = transfer.Redirect();
        auto answer = transfer.Answer();
        HttpAnswers()(request.Url, answer, transfer.Obstacle());
        if (target.isEmpty())
            co_return FileAnswer{std::move(answer), transfer.Mark()};
        const auto objection =
            co_await followed.FindRedirectObjection(request, answer.Code, target, transfer.Address(), stop);
        if (!objection.isNull()) {
            // Only the server is named: the rest of an address may be secret.
            answer.Error = QString("the redirect %1 to %2://%3 isn't followed: %4")
                               .arg(QString::number(answer.Code), target.scheme(), target.host(), objection);
            co_return FileAnswer{std::move(answer)};
        }
        if (!IsSameServer(transfer.Address(), target))
            request.Headers.erase("Authorization");
        request.Url = target.toString();
    }
}

const Event<const QString&, const HttpAnswer&, HttpObstacle>& HttpAnswers()
{
    return Network::Current().answered;
}

void RenewConnections()
{
    auto& network = Network::Current();
    network.connections = network.connectionsForDownloads = nullptr;
}

HttpTraffic HttpTraffic::Now()
{
    const auto& network = Network::Current();
    HttpTraffic traffic{.GivenUp = network.givenUp, .Received = network.received};
    std::set<std::pair<Connections, QString>> hosts;
    for (const auto* transfer : network.transfers) {
        traffic.Waiting += transfer->IsLeaving();
        if (hosts.insert({transfer->Through(), transfer->Host()}).second)
            traffic.Waiting +=
                std::min(network.Count(&Transfer::IsWaiting, transfer->Through(), transfer->Host()), RequestsPerHost);
    }
    return traffic;
}

} // namespace Code
