#pragma once

#include <QDeadlineTimer>
#include <QTcpServer>
#include <QUrl>

namespace Code {

// A web page whose address holds a secret. Every user of the machine can read what a program was started with, so the
// browser is started with an address on this machine instead. From there it is led on to the page, as often as it asks;
// programs of other users are refused.
class HiddenPage : public QObject
{
    Q_OBJECT
public:
    HiddenPage(const QUrl& page, QObject* parent);

    // What to start the browser with. It is the page's own address on systems that don't tell whose program asks; empty
    // when no port is free.
    const QUrl& Address() const { return _address; }

    // Call this when a browser has been started: the page waits some seconds for it to come.
    void Await();
    void GiveUp() { _awaited = QDeadlineTimer(); }
    bool IsAwaited() const { return !_awaited.hasExpired(); }

    // Deletes the page once the awaited browser has come, or isn't awaited any more.
    void Leave();

private:
    void Welcome(QTcpSocket& visitor);
    void Answer(QTcpSocket& visitor);

    const QUrl _page;
    QUrl _address;
    QTcpServer _server;
    QDeadlineTimer _awaited;
    bool _isLeft = false;
};

} // namespace Code
