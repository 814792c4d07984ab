/*
 * Watches every connection from its first byte, ahead of the server that will answer it. Look only
 * peeks at the stream and splits it into heads and bodies, while ReadHead has each head checked
 * and tells how many bytes of body to pass over. A Refusal from either is caught in the readyRead
 * handler, which has it answered and lets Dismiss close the connection. What was read so far is
 * kept per connection.
 */
#include "devserver/Door.h"

#include "platform/Log.h"
#include "platform/SameUser.h"

#include <QTimer>

namespace Code::Devserver {

namespace {

// In bytes: 65536 for a head and 67108864 for a body, both still allowed.
constexpr int LongestHead = 64 << 10;
constexpr qint64 LongestBody = 64 << 20;
constexpr QByteArrayView EndOfHead = "\r\n\r\n";

// Whoever is still sending would miss the answer if the connection broke off at once.
void Dismiss(QTcpSocket& visitor)
{
    const auto overlook = [&visitor] { visitor.skip(visitor.bytesAvailable()); };
    QObject::connect(&visitor, &QTcpSocket::readyRead, &visitor, overlook);
    // What has come already sends no new signal, so it is dropped here.
    overlook();
    // With the visitor as its context, the timer does nothing if the socket is gone by then.
    QTimer::singleShot(500, &visitor, [&visitor] { visitor.disconnectFromHost(); });
}

} // namespace

void Door::incomingConnection(qintptr handle)
{
    auto* visitor = new QTcpSocket(this);
    visitor->setSocketDescriptor(handle);
    // Where users can't be told apart, everybody on this machine is let in.
    if (CanTellUsers() && !IsOfSameUser(*visitor)) {
        Log::Warning("Another user of this machine has asked for something: refused.");
        visitor->abort();
        return visitor->deleteLater();
    }
    // Before the server itself, which takes in whatever has come.
    connect(visitor, &QTcpSocket::readyRead, this, [this, visitor, reading = std::make_shared<Reading>()] {
        try {
            Look(*visitor, *reading);
        } catch (const Refusal& refusal) {
            // This cuts off all receivers, the server too, so it can't answer the refused request
            // as well. It has to come before Dismiss, which connects a receiver of its own.
            visitor->disconnect(SIGNAL(readyRead()));
            _refuse(*visitor, refusal);
            Dismiss(*visitor);
        }
    });
    // Qt calls receivers in the order of their connecting, so the server may get the socket only
    // now.
    addPendingConnection(visitor);
}

void Door::Look(QTcpSocket& visitor, Reading& reading) const
{
    // Peeking leaves the bytes for the server. It must take them all before the next signal, or
    // they would be counted twice.
    for (auto news = visitor.peek(visitor.bytesAvailable()); !news.isEmpty();) {
        // With 100 bytes of body left and 130 new ones, 100 are passed over and 30 begin the next
        // head.
        const auto ofBody = std::min<qint64>(reading.bodyLeft, news.size());
        reading.bodyLeft -= ofBody;
        reading.head += news.mid(ofBody);
        const auto end = reading.head.indexOf(EndOfHead);
        // An unfinished head is measured too, so one without end is stopped.
        if ((end < 0 ? reading.head.size() : end) > LongestHead)
            throw Refusal(431, "the headers are too long");
        if (end < 0)
            return;
        reading.bodyLeft = ReadHead(reading.head.left(end));
        news = reading.head.mid(end + EndOfHead.size());
        reading.head.clear();
    }
}

qint64 Door::ReadHead(const QByteArray& head) const
{
    Headers headers;
    for (const auto& line : head.split('\n'))
        if (const auto colon = line.indexOf(':'); colon > 0)
            headers[line.left(colon).trimmed().toLower()] = QString::fromUtf8(line.mid(colon + 1).trimmed());
    _check(headers);
    // Without a length Look couldn't tell where the next head begins.
    if (headers.contains("transfer-encoding"))
        throw Refusal(411, "the length has to be told beforehand");
    // A request without this header has no body: the empty text gives 0.
    const auto length = headers["content-length"].toLongLong();
    if (length < 0 || length > LongestBody)
        throw Refusal(413, "this is too long");
    return length;
}

} // namespace Code::Devserver
