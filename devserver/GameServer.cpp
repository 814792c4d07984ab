/*
 * Puts the server together and passes the public methods on to its parts. A request is read into
 * an HttpCall and answered by the backend or, at "control", by the commands; then the writer sends
 * it, unless a fault takes its place. Handle keeps the order: take the fault, answer, record,
 * send. Exceptions while answering become answers in AnswerTo, and refused headers come through
 * Refuse. All addresses share one backend, one list of faults and one record of requests.
 */
#include "devserver/GameServer.h"

#include "devserver/Backend.h"
#include "devserver/FaultList.h"
#include "devserver/Faults.h"
#include "devserver/Ports.h"
#include "devserver/ServerCommands.h"
#include "platform/Log.h"
#include "platform/NetworkDistance.h"

namespace Code {

using namespace Devserver;

namespace {

// Any web page can have its reader's browser send something here, also by a name of its own that leads to this machine.
// Pictures, links and old browsers' forms come without an origin, but most browsers tell where they stand.
void CheckSender(const Headers& headers)
{
    // A missing header counts as an empty one. The names must be in lower case, as Headers keeps
    // them.
    const auto value = [&](const char* name) {
        const auto header = headers.find(name);
        return header == headers.end() ? QString() : header->second;
    };
    const QString origin = value("origin"), referer = value("referer"), site = value("sec-fetch-site"),
                  own = "http://" + value("host");
    // All four conditions must hold, but a header that wasn't sent doesn't count against the
    // sender. The host is checked by itself because a page under a foreign name for this machine
    // would have an origin equal to `own`. The slash after `own` matters: without it, a page on
    // port 8084 would pass for one on port 80.
    const bool isFromThisMachine =
        IsThisMachine(QUrl(own).host()) && (origin.isEmpty() || origin == own) &&
        (referer.isEmpty() || referer == own || referer.startsWith(own + '/')) &&
        (site.isEmpty() || site == "same-origin" || site == "none"); // none: typed, or opened by a program
    if (!isFromThisMachine)
        throw Refusal(403, "only for programs and pages of this machine");
}

} // namespace

class GameServer::Implementation
{
public:
    // One port more than there are addresses: the last is for commands.
    Implementation(GameServer& server, const Options& options)
        : backend(options.content.isEmpty() ? CONTENT_FOLDER : options.content, options.players, options.bundles),
          commands(server, backend), ports(options.port, Addresses + 1, std::bind_front(&Implementation::Handle, this),
                                         &CheckSender, std::bind_front(&Implementation::Refuse, this))
    {
    }

    // Members are built in this order, and the commands need the backend.
    Backend backend;
    ServerCommands commands;
    FaultList faults;
    AnswerWriter writer;
    std::vector<Request> requests;
    // Last, so that it goes first at the end: its handlers use all the members above.
    Ports ports;

private:
    void Handle(const QHttpServerRequest& request, QTcpSocket& socket);
    void Refuse(QTcpSocket& socket, const Refusal& refusal);
    Answer AnswerTo(const HttpCall& call);
};

namespace {

QByteArray Date(Moment moment)
{
    // The C locale keeps the names of days and months English, as HTTP wants them, whatever the
    // system's language.
    const auto time = QDateTime::fromMSecsSinceEpoch(moment, Qt::UTC);
    return QLocale::c().toString(time, "ddd, dd MMM yyyy HH:mm:ss 'GMT'").toLatin1();
}

HttpCall Read(const QHttpServerRequest& request)
{
    HttpCall call;
    call.method = QMetaEnum::fromType<QHttpServerRequest::Method>().valueToKey(int(request.method()));
    // Qt's names are written like "Get", while the rest of the code compares with "HEAD".
    call.method = call.method.toUpper();
    // "/apiv4//user/save" becomes "apiv4/user/save".
    call.path = request.url().path().replace("//", "/").mid(1).trimmed();
    call.query = request.query();
    call.body = request.body();
    call.authorization = request.value("Authorization");
    call.host = request.value("Host");
    call.idempotenceKey = request.value("Idempotence-Key");
    call.knownVersion = request.value("If-None-Match");
    call.range = request.value("Range");
    return call;
}

// For whoever has the beginning already: "bytes=1000-".
Answer PartOf(Answer answer, const QByteArray& range)
{
    // Any other form of range, such as "bytes=0-99", gives 0 and so the whole answer, which HTTP
    // allows.
    const auto from = range.startsWith("bytes=") && range.endsWith('-') ? range.mid(6).chopped(1).toLongLong() : 0;
    if (answer.status != 200 || from <= 0)
        return answer;
    // Nothing is left to send, also when the client has exactly the whole body.
    if (from >= answer.body.size())
        return {.status = 416};
    // With 1500 bytes and "bytes=1000-", the last 500 remain.
    answer.body.remove(0, from);
    answer.status = 206;
    return answer;
}

} // namespace

void GameServer::Implementation::Handle(const QHttpServerRequest& request, QTcpSocket& socket)
{
    const auto call = Read(request);
    // Commands meet no faults and aren't recorded, so a test can still end a fault that hits every
    // path.
    if (call.path == "control")
        return writer.Write(socket, AnswerTo(call));

    // Unlike call.path this keeps the query, so faults and CountRequests can go by it.
    const auto address = request.url().toString(QUrl::RemoveScheme | QUrl::RemoveAuthority).mid(1);
    // Taking counts the request and may use the fault up, so it must happen just once for each.
    const auto fault = faults.Take(address);
    // Fail has already looked this kind up, so it is found here.
    const auto* kind = fault ? &FindFault(fault->kind) : nullptr;
    // A fault that isn't carried out leaves the backend untouched. With the others the request
    // takes effect, even if the client never learns of it.
    auto answer = !kind || kind->isCarriedOut ? AnswerTo(call) : Answer();
    // By the backend's clock, not the computer's, so that it agrees with the times in the game.
    answer.headers["Date"] = Date(backend.Now());
    // Recorded before anything is sent, so whoever has the answer finds the request here.
    requests.push_back({call.method, address, call.body, fault ? 0 : answer.status, call.authorization});
    if (kind)
        kind->spoil({writer, socket, answer, *fault});
    else
        writer.Write(socket, answer, call.method != "HEAD");
}

void GameServer::Implementation::Refuse(QTcpSocket& socket, const Refusal& refusal)
{
    // Headers refused at the door never reach Handle, so they aren't among the recorded requests.
    writer.Write(socket, {.body = refusal.what(),
                             .type = "text/plain",
                             .status = refusal.Status(),
                             .headers = {{"Connection", "close"}}});
}

Answer GameServer::Implementation::AnswerTo(const HttpCall& call)
{
    try {
        if (call.path == "control")
            return {commands.Run(call.body).toUtf8() + '\n', "text/plain"};
        const auto answer = backend.Handle(call);
        const auto version = answer.headers.find("ETag");
        // An answer without a tag is never taken for known.
        const bool isKnown = version != answer.headers.end() && version->second == call.knownVersion;
        // The headers go along with the 304, the tag among them, but no body. Only what the client
        // doesn't know yet is cut to its range.
        return isKnown ? Answer{.status = 304, .headers = answer.headers} : PartOf(answer, call.range);
    } catch (const Refusal& refusal) {
        // A refusal is an expected answer with a status of its own, so it is only a warning.
        Log::Warning(
            QString("%1 %2: %3 %4").arg(call.method, call.path, QString::number(refusal.Status()), refusal.what()));
        return {refusal.what(), "text/plain", refusal.Status()};
    } catch (const std::exception& error) {
        // Anything else counts as an error of the server, which tells it with a 500 and goes on
        // running.
        Log::Error(QString("%1 %2: %3").arg(call.method, call.path, error.what()));
        return {error.what(), "text/plain", 500};
    }
}

GameServer::GameServer() : GameServer(Options()) {}
GameServer::GameServer(const Options& options) : _implementation(std::make_unique<Implementation>(*this, options)) {}
GameServer::~GameServer() = default;

QString GameServer::Url(int address) const
{
    return _implementation->ports.Url(address);
}
QString GameServer::ContentUrl(int address) const
{
    return Url(address) + "ftp/";
}
QString GameServer::ControlUrl() const
{
    // This index lies behind those that Stop and Return go through, so the address stays open.
    return Url(Addresses) + "control";
}

void GameServer::Stop()
{
    for (int i = 0; i < Addresses; ++i)
        Stop(i);
}
void GameServer::Stop(int address)
{
    _implementation->ports.Close(address);
}
void GameServer::Return()
{
    for (int i = 0; i < Addresses; ++i)
        Return(i);
}
void GameServer::Return(int address)
{
    _implementation->ports.Open(address);
}

void GameServer::Fail(const Fault& fault)
{
    // Called only for its refusal: a wrong kind throws here, at the caller, and not later amid a
    // request.
    FindFault(fault.kind);
    _implementation->faults.Add(fault);
}
void GameServer::EndFaults()
{
    _implementation->faults.Clear();
}

// The reference stays good as long as the server, but its elements may move whenever a request
// comes in.
const std::vector<GameServer::Request>& GameServer::Requests() const
{
    return _implementation->requests;
}
bool GameServer::HasFaults() const
{
    return !_implementation->faults.IsEmpty();
}

int GameServer::CountRequests(const QString& path) const
{
    // Any part of the address counts: "user/save" also finds it with a query behind.
    return std::ranges::count_if(Requests(), [&](auto& request) { return request.path.contains(path); });
}

int GameServer::Withheld() const
{
    return _implementation->writer.Withheld();
}
qint64 GameServer::Written() const
{
    return _implementation->writer.Written();
}

QString GameServer::Control(const QString& command)
{
    // A failed command throws here, while over HTTP it becomes an answer with a status.
    return _implementation->commands.Run(command);
}

} // namespace Code
