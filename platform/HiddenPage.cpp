#include "platform/HiddenPage.h"

#include "platform/Log.h"
#include "platform/SameUser.h"

#include <QTcpSocket>
#include <QTimer>
#include <QUuid>

namespace Code {

namespace {

constexpr int Patience = 15'000; // ms; a browser that isn't open yet takes some seconds
constexpr qint64 LongestRequest = 16 << 10;

} // namespace

HiddenPage::HiddenPage(const QUrl& page, QObject* parent) : QObject(parent), _page(page)
{
    if (!CanTellUsers()) {
        Log::Warning("Other users of this machine may see the address of the page that is opened.");
        _address = page;
        return;
    }
    if (!_server.listen(QHostAddress::LocalHost)) {
        Log::Error("The page can't be opened without showing its address to others: " + _server.errorString());
        return;
    }
    _address =
        QString("http://127.0.0.1:%1/%2").arg(_server.serverPort()).arg(QUuid::createUuid().toString(QUuid::Id128));
    connect(&_server, &QTcpServer::newConnection, this, [this] {
        while (auto* visitor = _server.nextPendingConnection())
            Welcome(*visitor);
    });
}

void HiddenPage::Await()
{
    // Without a server no visit could be noticed, so nothing is awaited and Leave deletes at once.
    if (_server.isListening())
        _awaited = QDeadlineTimer(Patience);
}

void HiddenPage::Leave()
{
    _isLeft = true;
    if (IsAwaited())
        QTimer::singleShot(_awaited.remainingTime(), this, &QObject::deleteLater);
    else
        deleteLater();
}

void HiddenPage::Welcome(QTcpSocket& visitor)
{
    if (!IsOfSameUser(visitor)) {
        Log::Warning("A page that was opened for this user only has been asked for by another: refused.");
        visitor.abort();
        visitor.deleteLater();
        return;
    }
    connect(&visitor, &QTcpSocket::disconnected, &visitor, &QObject::deleteLater);
    connect(&visitor, &QTcpSocket::readyRead, this, [this, &visitor] { Answer(visitor); });
    // The request may have come before readyRead was connected.
    Answer(visitor);
}

void HiddenPage::Answer(QTcpSocket& visitor)
{
    // Peeking leaves the bytes in place, so a request that comes in pieces is seen from its start
    // each time.
    const auto request = visitor.peek(LongestRequest);
    if (!request.contains("\r\n\r\n") && request.size() < LongestRequest)
        return;
    visitor.readAll();
    // "GET /ab12 HTTP/1.1" gives "/ab12"; a request without spaces gives an empty value, which
    // doesn't match.
    const bool isMeant = request.split(' ').value(1) == _address.path().toLatin1(); // browsers ask for an icon, too
    visitor.write(isMeant ? "HTTP/1.1 302 Found\r\nLocation: " + _page.toEncoded() +
                                "\r\nCache-Control: no-store\r\nReferrer-Policy: no-referrer"
                          : QByteArray("HTTP/1.1 404 Not Found"));
    visitor.write("\r\nContent-Length: 0\r\nConnection: close\r\n\r\n");
    // The visit counts only once the connection has closed: deleting the server earlier would take
    // the socket and its unsent answer along.
    if (isMeant)
        connect(&visitor, &QTcpSocket::disconnected, this, [this] {
            GiveUp();
            if (_isLeft)
                deleteLater();
        });
    visitor.disconnectFromHost();
}

} // namespace Code
