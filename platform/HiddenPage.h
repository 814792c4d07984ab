#pragma once

#include <QDeadlineTimer>
#include <QTcpServer>
#include <QUrl>

namespace Code {

// A web page whose address holds a secret. What a program is started with every user of the machine can read, so the
// browser is given an address on this machine, and from there programs of the same user are led on, as often as they
// ask.
class HiddenPage : public QObject
{
    Q_OBJECT
public:
    HiddenPage(const QUrl& page, QObject* parent);

    // For the browser. The page's own on systems that don't tell whose program asks; empty when no port is free.
    const QUrl& Address() const { return _address; }

    // A browser has been started and hasn't come yet. It is waited for a moment only.
    void Await();
    void GiveUp() { _awaited = QDeadlineTimer(); }
    bool IsAwaited() const { return !_awaited.hasExpired(); }

    // Nobody needs it any more: it goes when the awaited browser has come.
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
