#pragma once

#include "platform/FrameLoop.h"

#include <QByteArray>
#include <QString>

#include <map>

namespace Code {

// One HTTP request, sent by Send. Certificates are checked as everywhere on the system.
// Only GET and HEAD are ever repeated by the network layer or follow any redirect; everything else reaches the server
// at most once, and follows only a 307 or 308 to another address of the same server, which has done nothing then. No
// other server gets the Authorization header; no redirect leads from elsewhere into this machine's own network.
struct HttpRequest
{
    QString Url{};
    QByteArray Method = "GET";
    std::map<QByteArray, QByteArray> Headers{};
    QByteArray Body{};
    // It is sent only once, whatever happens. So a GET isn't repeated either, and it takes a new connection: one that
    // was kept open may be dead without knowing it.
    bool IsSentOnce = false;
    // It may take long, so it goes through connections that are kept for such: nothing else waits behind it. Its answer
    // may be as large as ContentBudget::Download, any other as ContentBudget::Answer; a larger one is a DataError.
    bool IsDownload = false;
    // Where the body of a GET goes as it comes, instead of into memory. What is there already was cut off before; it is
    // gone on with where the server can do that. So each address needs a file of its own, and may never change its
    // content.
    QString File{};

    // In real time; none by default.
    Seconds ConnectTimeout{}; // until the first byte
    Seconds StallTimeout{};   // without a further one
    Seconds Timeout{};        // for the whole

    std::function<void(float)> Progress{}; // 0 to 1, once a frame while something moves
    std::function<void()> Began{};         // the first byte of the answer is there
};

enum class HttpOutcome
{
    Success,
    ProtocolError,   // the server answered 400 or more, or a redirect that isn't followed; code and body are there
    ConnectionError, // no answer, or it broke off
    DataError,       // an answer that makes no sense
    Stalled,         // ConnectTimeout or StallTimeout
};

struct HttpAnswer
{
    HttpOutcome Outcome = HttpOutcome::ConnectionError;
    int Code = 0;        // 0 without an answer
    QByteArray Body{};   // empty when it went into a file; on a full disk it comes here all the same
    qint64 Received = 0; // bytes of the body
    QString Language{};  // "en", when the answer names one
    QDateTime Date{};    // by the server's clock, when it tells
    QString Error{};
    Seconds AskedAt{};      // when Send was called: what the server says is no older
    bool IsLasting = false; // asking again would fail again, such as when the answer is too large
    // It failed before anything of the request had left or come: it can safely be sent again. One that IsSentOnce has
    // then certainly done nothing; of a GET the server may have heard all the same.
    bool IsBeforeFirstByte = false;

    bool IsSuccess() const { return Outcome == HttpOutcome::Success; }
};

// Whatever happens is an answer; only a stopped token ends it as Cancelled.
Task<HttpAnswer> Send(HttpRequest request, std::stop_token stop = {});

// Call this when the network has changed: all requests from now on take new connections. What is on its way isn't
// touched.
void RenewConnections();

// All traffic of this frame loop so far, for tests that move its clock by hand (tests/support/Await.h).
struct HttpTraffic
{
    int Waiting = 0;     // requests without their answer
    int GivenUp = 0;     // those that nobody waits for any more
    qint64 Received = 0; // bytes of bodies

    static HttpTraffic Now();
};

} // namespace Code
