#include "platform/HttpRequest.h"

#include "platform/Files.h"
#include "platform/HttpAnswers.h"
#include "tests/support/Await.h"
#include "tests/support/FullDisk.h"

#include <QAbstractHttpServer>
#include <QHttpServerRequest>
#include <QNetworkProxy>
#include <QScopeGuard>
#include <QSslKey>
#include <QSslServer>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>
#include <QTemporaryFile>

#include <gmock/gmock.h>

#include <future>
#include <span>

using namespace Code;
using namespace testing;

namespace {

// Answers by the path, and remembers what it was asked.
class Server : public QAbstractHttpServer
{
public:
    Server() { _url = "http://127.0.0.1:" + QString::number(listen(QHostAddress::LocalHost)); }
    QString Url(const QString& path) const { return _url + path; }
    int Withheld() const { return _withheld; }
    qint64 Written() const { return 0; }

    std::vector<QByteArray> asked;
    QByteArray redirectTo;
    int redirectCode = 302;
    std::set<quint16> connections; // the clients' ports
    QTcpSocket* slow = nullptr;

private:
    bool handleRequest(const QHttpServerRequest& request, QTcpSocket* socket) override
    {
        const auto path = request.url().path();
        connections.insert(socket->peerPort());
        asked.push_back(
            path.toLatin1() + " " + request.body() + request.value("Authorization") + request.value("Cookie"));
        if (path == "/silent") {
            ++_withheld;
        } else if (path == "/hangup") {
            socket->disconnectFromHost();
        } else if (path == "/half") {
            socket->write("HTTP/1.1 200 OK\r\nContent-Length: 99\r\n\r\nhalf");
            socket->disconnectFromHost();
        } else if (path == "/breaks") {
            if (request.value("Range") == "bytes=4-")
                socket->write("HTTP/1.1 206 OK\r\nContent-Length: 6\r\n\r\n whole");
            else
                socket->write("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nhalf");
            socket->disconnectFromHost();
        } else if (path == "/endless") {
            socket->write("HTTP/1.1 200 OK\r\n\r\n" + QByteArray(65 << 20, 'x'));
        } else if (path == "/header" || path == "/chunk") {
            ++_withheld;
            const QByteArray more(1 << 20, '0');
            socket->write("HTTP/1.1 200 OK\r\n" +
                          QByteArray(path == "/header" ? "X: " : "Transfer-Encoding: chunked\r\n\r\n") + more);
            QObject::connect(socket, &QTcpSocket::bytesWritten, socket, [=] {
                if (socket->bytesToWrite() == 0)
                    socket->write(more);
            });
        } else if (path == "/slow") {
            socket->write("HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\n");
            slow = socket;
        } else if (path == "/cookie") {
            socket->write("HTTP/1.1 200 OK\r\nContent-Length: 4\r\nSet-Cookie: a=b\r\n\r\nfine");
        } else if (path == "/refused") {
            socket->write("HTTP/1.1 403 No\r\nContent-Length: 3\r\n\r\nwhy");
        } else if (path == "/redirect") {
            socket->write("HTTP/1.1 " + QByteArray::number(redirectCode) +
                          " There\r\nContent-Length: 0\r\nLocation: " + redirectTo + "\r\n\r\n");
        } else {
            socket->write("HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nfine");
        }
        return true;
    }
    void missingHandler(const QHttpServerRequest&, QTcpSocket*) override {}

    QString _url;
    int _withheld = 0;
};

struct HttpRequestTest : Test
{
    FrameLoop loop;
    Server server;

    HttpAnswer Ask(HttpRequest request)
    {
        request.Url = server.Url(request.Url);
        return Await(Send(std::move(request)), server);
    }
};

TEST_F(HttpRequestTest, AFileIsGoneOnWithWhereItBrokeOff)
{
    const QTemporaryDir folder;
    const auto file = folder.filePath("file");
    const auto ask = [&](const char* path) { return Ask({.Url = path, .File = file}); };
    EXPECT_EQ(ask("/breaks").Outcome, HttpOutcome::ConnectionError);
    const auto rest = ask("/breaks");
    EXPECT_TRUE(rest.IsSuccess());
    EXPECT_EQ(rest.Body, "");
    EXPECT_EQ(ReadFile(file), "half whole");
    EXPECT_EQ(ask("/refused").Body, "why");
    EXPECT_EQ(ReadFile(file), "half whole");
    EXPECT_TRUE(ask("/").IsSuccess());
    EXPECT_EQ(ReadFile(file), "fine") << "a server that only sends all of it";
    const FullDisk disk;
    EXPECT_EQ(ask("/").Body, "fine");
}

TEST_F(HttpRequestTest, TellsOutcomesApart)
{
    const std::tuple<const char*, HttpOutcome, int, const char*> cases[] = {
        {"/", HttpOutcome::Success, 200, "fine"}, {"/refused", HttpOutcome::ProtocolError, 403, "why"},
        {"/half", HttpOutcome::ConnectionError, 200, "half"}, {"/hangup", HttpOutcome::ConnectionError, 0, ""},
        {"/silent", HttpOutcome::Stalled, 0, ""},
        {"/redirect", HttpOutcome::ProtocolError, 302, ""}, // to itself, without end
    };
    server.redirectTo = "/redirect";
    for (const QByteArray method : {"GET", "POST"})
        for (const auto& [path, outcome, code, body] : cases) {
            const auto answer = Ask({.Url = path, .Method = method, .ConnectTimeout = 10s, .StallTimeout = 10s});
            EXPECT_EQ(answer.Outcome, outcome) << path;
            EXPECT_EQ(answer.Code, code) << path;
            EXPECT_EQ(answer.Body, body) << path;
            EXPECT_EQ(answer.Error.isEmpty(), answer.IsSuccess()) << path;
        }
    EXPECT_EQ(Await(Send({.Url = "http://127.0.0.1:1/"}), server).Outcome, HttpOutcome::ConnectionError);
}

TEST_F(HttpRequestTest, ReadsNoMoreThanFitsIntoMemory)
{
    const auto answer = Ask({.Url = "/endless"});
    EXPECT_EQ(answer.Outcome, HttpOutcome::DataError);
    EXPECT_EQ(answer.Body, "");
}

TEST_F(HttpRequestTest, NobodyWaitsBehindAHeaderWithoutEnd)
{
    for (const auto* path : {"/header", "/chunk"}) {
        const auto endless = Send({.Url = server.Url(path), .Timeout = 5s});
        EXPECT_TRUE(Ask({.Url = "/", .Timeout = 4s}).IsSuccess()) << path;
        EXPECT_EQ(Await(endless, server).Outcome, HttpOutcome::ConnectionError) << path;
        EXPECT_TRUE(Ask({.Url = "/", .Timeout = 4s}).IsSuccess()) << path;
    }
}

TEST_F(HttpRequestTest, WhatComesWhileTheGameIsBusyWaitsOutside)
{
    std::promise<QString> url;
    auto sent = std::async(std::launch::async, [&] {
        QTcpServer quick;
        quick.listen(QHostAddress::LocalHost);
        url.set_value("http://127.0.0.1:" + QString::number(quick.serverPort()));
        quick.waitForNewConnection(-1);
        auto* socket = quick.nextPendingConnection();
        socket->waitForReadyRead();
        socket->write("HTTP/1.1 200 OK\r\n\r\n");
        int megabytes = 0;
        while (megabytes < 200 && (socket->bytesToWrite() == 0 || socket->waitForBytesWritten(1000))) {
            socket->write(QByteArray(1 << 20, 'x'));
            ++megabytes;
        }
        return megabytes;
    });
    const auto task = Send({.Url = url.get_future().get(), .IsDownload = true});
    QCoreApplication::processEvents();
    EXPECT_LT(sent.get(), 50);
    EXPECT_TRUE(Await(task, server).IsSuccess());
}

TEST_F(HttpRequestTest, WhatActsReachesTheServerOnceWhateverHappens)
{
    const HttpRequest requests[] = {
        {.Method = "POST", .Body = "pay"}, {.Method = "POST"}, {.Method = "GET", .IsSentOnce = true}};
    for (auto request : requests) {
        request.Url = "/";
        Ask(request); // leaves a connection open
        server.asked.clear();
        server.redirectTo = "/other";
        for (const auto* path : {"/hangup", "/half", "/redirect"}) {
            request.Url = path;
            Ask(request);
        }
        EXPECT_THAT(
            server.asked, ElementsAre("/hangup " + request.Body, "/half " + request.Body, "/redirect " + request.Body));
    }
}

// A connection that was kept open may have died silently: by a change of the network, or in a long pause.
TEST_F(HttpRequestTest, TakesANewConnectionWhenTheOldOneMayBeDead)
{
    const auto countAfter = [&](const HttpRequest& request) {
        EXPECT_TRUE(Ask(request).IsSuccess());
        return server.connections.size();
    };
    EXPECT_EQ(countAfter({.Url = "/"}), 1);
    EXPECT_EQ(countAfter({.Url = "/"}), 1);
    EXPECT_EQ(countAfter({.Url = "/", .Method = "POST", .Body = "pay", .IsSentOnce = true}), 2);
    EXPECT_EQ(countAfter({.Url = "/"}), 2);
    loop.Step(2min);
    EXPECT_EQ(countAfter({.Url = "/"}), 3);

    const auto debit = Send({.Url = server.Url("/slow"), .Method = "POST", .Body = "pay"});
    while (!server.slow)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    RenewConnections();
    EXPECT_EQ(countAfter({.Url = "/"}), 4);
    server.slow->write("paid");
    EXPECT_EQ(Await(debit, server).Body, "paid") << "what was on its way comes to its end";
}

// All that is tried here holds for it alone, but over HTTPS the server could choose another.
TEST_F(HttpRequestTest, SpeaksNoOtherHttp)
{
    for (const bool isDownload : {false, true}) {
        QTcpServer secure;
        secure.listen(QHostAddress::LocalHost);
        std::stop_source life;
        const auto url = QString("https://127.0.0.1:%1/").arg(secure.serverPort());
        const auto task = Send({.Url = url, .IsDownload = isDownload}, life.get_token());
        ASSERT_TRUE(secure.waitForNewConnection(5000));
        auto* client = secure.nextPendingConnection();
        while (client->bytesAvailable() == 0 && client->waitForReadyRead(5000))
            QCoreApplication::processEvents();
        const auto hello = client->readAll();
        EXPECT_FALSE(hello.isEmpty());
        EXPECT_FALSE(hello.contains("\x02h2")) << isDownload;
        life.request_stop();
    }
}

TEST_F(HttpRequestTest, GivesUpWhenItsTimeIsOver)
{
    const std::tuple<QByteArray, HttpRequest, Seconds, bool> cases[] = {
        {"GET", {.ConnectTimeout = 3s, .StallTimeout = 9s}, 3s, true},
        {"POST", {.ConnectTimeout = 3s, .StallTimeout = 9s}, 9s, false}, // the server may have acted on it
        {"GET", {.ConnectTimeout = 9s, .Timeout = 2s}, 2s, true},
    };
    for (auto [method, request, expected, isBeforeFirstByte] : cases) {
        request.Url = "/silent";
        request.Method = method;
        const auto start = loop.RealTime();
        EXPECT_EQ(Ask(request).IsBeforeFirstByte, isBeforeFirstByte);
        EXPECT_NEAR((loop.RealTime() - start).count(), expected.count(), 0.1);
    }
}

TEST_F(HttpRequestTest, ABlockedMainThreadIsNoStall)
{
    const auto task = Send({.Url = server.Url("/"), .ConnectTimeout = 1s});
    loop.Step(60s); // what came in this long frame is told after it
    EXPECT_TRUE(Await(task, server).IsSuccess());
}

TEST_F(HttpRequestTest, ASlowAnswerIsNoStallAsLongAsSomethingComes)
{
    const auto task = Send({.Url = server.Url("/slow"), .StallTimeout = 10s});
    for (const QByteArray letter : {"f", "i", "n", "e"}) {
        ASSERT_FALSE(task.IsDone());
        while (!server.slow)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        const auto before = HttpTraffic::Now().Received;
        server.slow->write(letter);
        while (HttpTraffic::Now().Received == before)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        loop.Step(8s);
    }
    EXPECT_EQ(Await(task, server).Body, "fine");
}

TEST_F(HttpRequestTest, KeepsTheTokenFromOtherHosts)
{
    Server other;
    const auto redirected = [&](const QString& target) {
        server.redirectTo = target.toLatin1();
        const std::map<QByteArray, QByteArray> headers{{"Authorization", "token"}};
        return Await(Send({.Url = server.Url("/redirect"), .Headers = headers}), server, other).Body;
    };
    EXPECT_EQ(redirected("/same"), "fine");
    EXPECT_EQ(redirected(other.Url("/other")), "fine");
    EXPECT_THAT(server.asked, ElementsAre("/redirect token", "/same token", "/redirect token"));
    EXPECT_THAT(other.asked, ElementsAre("/other "));
}

TEST_F(HttpRequestTest, NoServerCanHaveItCarryCookies)
{
    Ask({.Url = "/cookie"});
    Ask({.Url = "/"});
    EXPECT_THAT(server.asked, ElementsAre("/cookie ", "/ "));
}

// Of the network layer's other schemes, some read the player's own files.
TEST_F(HttpRequestTest, AsksOnlyWebServers)
{
    QTemporaryFile secret;
    ASSERT_TRUE(secret.open());
    secret.write("secret");
    secret.flush();
    const auto file = secret.fileName();
    const QString addresses[] = {"file://" + file, "FILE://" + file, "file:" + file, "file://localhost" + file,
        "qrc:/Game/coin.mp3", "data:,secret", "ftp://127.0.0.1/", "unix+http:" + file, "localhost:80/", "http:///",
        file, ""};
    for (const auto& address : addresses) {
        const auto first = Await(Send({.Url = address}), server);
        EXPECT_EQ(first.Outcome, HttpOutcome::DataError) << address.toStdString();
        EXPECT_EQ(first.Body, "") << address.toStdString();
        EXPECT_THAT(first.Error.toStdString(), HasSubstr("no web address"));
    }
    for (const auto& address : std::span(addresses).first(10)) {
        server.redirectTo = address.toLatin1();
        const auto redirected = Ask({.Url = "/redirect"});
        EXPECT_EQ(redirected.Outcome, HttpOutcome::ProtocolError) << address.toStdString();
        EXPECT_EQ(redirected.Code, 302) << address.toStdString();
        EXPECT_EQ(redirected.Body, "") << address.toStdString();
        EXPECT_THAT(redirected.Error.toStdString(), HasSubstr("no web address"));
    }
    for (const auto& address : {server.Url("/there").replace("http", "HTTP"), server.Url("/there").mid(5)}) {
        server.redirectTo = address.toLatin1();
        EXPECT_EQ(Ask({.Url = "/redirect"}).Body, "fine") << address.toStdString();
    }
}

// The test's server stands in for one far away.
TEST_F(HttpRequestTest, NobodyFarAwaySendsItIntoTheOwnNetwork)
{
    const auto proxy = QNetworkProxy::applicationProxy();
    const auto end = qScopeGuard([&] { QNetworkProxy::setApplicationProxy(proxy); });
    QNetworkProxy::setApplicationProxy({QNetworkProxy::HttpProxy, "127.0.0.1", quint16(QUrl(server.Url("/")).port())});
    const auto redirected = [&](const QString& from, const QString& to) {
        server.redirectTo = ("http://" + to + "/there").toLatin1();
        return Await(Send({.Url = "http://" + from + "/redirect"}), server).Body.toStdString();
    };
    for (const auto* near : {"127.0.0.1", "localhost", "0.0.0.0", "10.1.2.3", "172.20.0.1", "192.168.1.1",
             "169.254.169.254", "[::1]", "[::ffff:127.0.0.1]", "[fd00::1]", "[fe80::1]", "[fec0::1]"})
        EXPECT_EQ(redirected("203.0.113.5", near), "") << near;
    EXPECT_EQ(redirected("192.168.1.1", "127.0.0.1"), "");
    EXPECT_EQ(redirected("203.0.113.5", "198.51.100.7"), "fine");
    EXPECT_EQ(redirected("192.168.1.1", "10.1.2.3"), "fine") << "a studio's own servers";
    EXPECT_EQ(redirected("203.0.113.5", "nowhere.invalid"), "fine") << "the proxy finds it";
}

// Its name may lead anywhere when it is asked for once more.
TEST_F(HttpRequestTest, NoRedirectLeadsToAHostThatIsNotFound)
{
    server.redirectTo = "http://nowhere.invalid/";
    std::map<QString, HttpObstacle> heard;
    const auto hearing =
        HttpAnswers().Subscribe([&](const QString& url, const auto&, HttpObstacle obstacle) { heard[url] = obstacle; });
    EXPECT_THAT(Ask({.Url = "/redirect"}).Error.toStdString(), HasSubstr("isn't found"));
    EXPECT_EQ(heard["http://nowhere.invalid/"], HttpObstacle::NoSuchHost);
}

// Made for this test; nobody vouches for it.
constexpr auto Certificate = R"(-----BEGIN CERTIFICATE-----
MIIBjzCCATagAwIBAgIUWVURm1+enscxMKcOFHJjlbHHf5IwCgYIKoZIzj0EAwIw
FDESMBAGA1UEAwwJMTI3LjAuMC4xMCAXDTI2MTIyMzA0MDEzMloYDzIxMjYxMTI5
MDQwMTMyWjAUMRIwEAYDVQQDDAkxMjcuMC4wLjEwWTATBgcqhkjOPQIBBggqhkjO
PQMBBwNCAARlAqI+K+1NlC3LjQv10kxZlooJrsMsgZEQI3UgsFS250LOe6nynx4n
S+Ls8fiUZ0ZyA8pedFGitF+K8GxnyPr5o2QwYjAdBgNVHQ4EFgQUiVoDtGd8n3m+
pG6F7OGFJ94UQmgwHwYDVR0jBBgwFoAUiVoDtGd8n3m+pG6F7OGFJ94UQmgwDwYD
VR0TAQH/BAUwAwEB/zAPBgNVHREECDAGhwR/AAABMAoGCCqGSM49BAMCA0cAMEQC
IDLqiP7DoJIlmkNrUi6CmUSYSe64kMBCfUcFtV8DZQR4AiBMv92BREg3ztRMjDUN
Sjr5i5sq5Z7/899keBHTeuD6ZA==
-----END CERTIFICATE-----)";
constexpr auto Key = R"(-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgLSgcelAawc8wEP9F
gyZ95Z/Qc5wL3Ef6I1wqmP4sufChRANCAARlAqI+K+1NlC3LjQv10kxZlooJrsMs
gZEQI3UgsFS250LOe6nynx4nS+Ls8fiUZ0ZyA8pedFGitF+K8GxnyPr5
-----END PRIVATE KEY-----)";

struct SecureServer : QSslServer
{
    SecureServer()
    {
        QSslConfiguration identity;
        identity.setLocalCertificate(QSslCertificate(Certificate));
        identity.setPrivateKey(QSslKey(Key, QSsl::Ec));
        setSslConfiguration(identity);
        listen(QHostAddress::LocalHost);
    }
};

TEST_F(HttpRequestTest, DoesNotTalkToWhomNobodyVouchesFor)
{
    SecureServer stranger;
    bool hasMet = false;
    QObject::connect(&stranger, &QSslServer::startedEncryptionHandshake, [&] { hasMet = true; });
    const auto url = "https://127.0.0.1:" + QString::number(stranger.serverPort());
    HttpObstacle heard{};
    const auto hearing =
        HttpAnswers().Subscribe([&](const auto&, const auto&, HttpObstacle obstacle) { heard = obstacle; });
    const auto answer = Await(Send({.Url = url, .Headers = {{"Authorization", "token"}}}), server);
    EXPECT_TRUE(hasMet);
    EXPECT_EQ(answer.Outcome, HttpOutcome::ConnectionError);
    EXPECT_THAT(answer.Error.toStdString(), HasSubstr("certificate"));
    EXPECT_EQ(heard, HttpObstacle::UntrustedCertificate);
}

struct Trust
{
    Trust()
    {
        auto trusting = _usual;
        trusting.addCaCertificate(QSslCertificate(Certificate));
        QSslConfiguration::setDefaultConfiguration(trusting);
    }
    ~Trust() { QSslConfiguration::setDefaultConfiguration(_usual); }

private:
    const QSslConfiguration _usual = QSslConfiguration::defaultConfiguration();
};

// Without a body nothing else tells whether the server can have acted on it.
TEST_F(HttpRequestTest, NothingLeavesBeforeTheConnectionIsEncrypted)
{
    SecureServer secure;
    QObject::connect(&secure, &QTcpServer::pendingConnectionAvailable, [&] {
        auto* client = secure.nextPendingConnection();
        QObject::connect(client, &QTcpSocket::readyRead, client, [client] { client->disconnectFromHost(); });
    });
    const auto ask = [&] {
        const auto url = "https://127.0.0.1:" + QString::number(secure.serverPort());
        return Await(Send({.Url = url, .Method = "POST", .IsSentOnce = true}), server);
    };
    EXPECT_TRUE(ask().IsBeforeFirstByte);
    const Trust trust;
    EXPECT_FALSE(ask().IsBeforeFirstByte);
}

TEST_F(HttpRequestTest, WhatBeganEncryptedStaysSo)
{
    const Trust trust;
    SecureServer secure;
    const auto url = "https://127.0.0.1:" + QString::number(secure.serverPort());
    QObject::connect(&secure, &QTcpServer::pendingConnectionAvailable, [&] {
        auto* client = secure.nextPendingConnection();
        QObject::connect(client, &QTcpSocket::readyRead, client, [&, client] {
            const bool isFirst = client->readAll().startsWith("GET / ");
            const auto target = isFirst ? "/again" : server.Url("/plain");
            client->write("HTTP/1.1 302 There\r\nContent-Length: 0\r\nLocation: " + target.toLatin1() + "\r\n\r\n");
        });
    });
    server.redirectTo = (url + "/").toLatin1();
    const auto answer = Ask({.Url = "/redirect"});
    EXPECT_EQ(answer.Code, 302);
    EXPECT_EQ(answer.Error, "the redirect 302 to http://127.0.0.1 isn't followed: it leads from https to http");
    EXPECT_THAT(server.asked, ElementsAre("/redirect ")) << "the way from http to https is open";
}

// It carries the player's token, and must never happen twice.
TEST_F(HttpRequestTest, AChangeFollowsItsOwnServerWhereThatHasDoneNothing)
{
    const Trust trust;
    Server other;
    SecureServer secure;
    QByteArray heard;
    QObject::connect(&secure, &QTcpServer::pendingConnectionAvailable, [&] {
        auto* client = secure.nextPendingConnection();
        QObject::connect(client, &QTcpSocket::readyRead, client, [&, client] {
            heard += client->readAll();
            if (heard.endsWith("once"))
                client->write("HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nfine");
        });
    });
    const QString there = "https://127.0.0.1:" + QString::number(secure.serverPort()) + "/there?key=secret";
    const struct
    {
        int code;
        QString target;
        bool isFollowed;
        int asked; // how often the first server was
    } cases[] = {
        {307, there, true, 1},
        {308, there, true, 1},
        {308, "/there", true, 2},
        {308, "/redirect", false, 11}, // to itself, without end
        {301, there, false, 1},
        {303, "/there", false, 1},
        {308, other.Url("/there"), false, 1},
        {308, QString(there).replace("127.0.0.1", "localhost"), false, 1},
    };
    for (const auto& [code, target, isFollowed, asked] : cases) {
        SCOPED_TRACE(testing::Message() << code << ' ' << target.toStdString());
        server.asked.clear();
        heard.clear();
        server.redirectCode = code;
        server.redirectTo = target.toLatin1();
        const auto answer =
            Ask({.Url = "/redirect", .Method = "POST", .Headers = {{"Authorization", "token"}}, .Body = "once"});
        EXPECT_EQ(answer.Body, isFollowed ? "fine" : "");
        EXPECT_EQ(answer.Code, isFollowed ? 200 : code);
        EXPECT_EQ(heard.count("token"), isFollowed && target == there);
        EXPECT_EQ(server.asked.size(), asked);
        EXPECT_THAT(server.asked, Each(Truly([](const auto& one) { return one.endsWith("oncetoken"); })));
        EXPECT_THAT(other.asked, IsEmpty());
        if (!isFollowed)
            EXPECT_THAT(answer.Error.toStdString(),
                AllOf(HasSubstr(std::to_string(code)),
                    HasSubstr(QUrl(server.Url("/")).resolved(target).host().toStdString()), Not(HasSubstr("secret"))));
    }
}

TEST_F(HttpRequestTest, IsCalledOffAtOnce)
{
    std::stop_source life;
    const auto task = Send({.Url = server.Url("/silent")}, life.get_token());
    Settle(server);
    life.request_stop();
    EXPECT_THROW(task.Result(), Cancelled);
}

} // namespace
