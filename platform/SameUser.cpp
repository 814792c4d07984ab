#include "platform/SameUser.h"

#include <QFile>
#include <QTcpSocket>
#include <QtEndian>

#include <array>

#include <unistd.h>

namespace Code {

namespace {

// The kernel's lists of connections have a line for each end, with the user whose it is. One that was made for IPv6 may
// lead to an IPv4 address.
constexpr std::array Lists = {"/proc/net/tcp", "/proc/net/tcp6"};

// "0100007F:1F90", or with four such numbers for IPv6.
QByteArray InList(const QHostAddress& address, quint16 port, bool isSix)
{
    const auto bytes = address.toIPv6Address();
    QByteArray name;
    for (int i = isSix ? 0 : 12; i < 16; i += 4)
        name += QString("%1").arg(qFromUnaligned<quint32>(bytes.c + i), 8, 16, QChar('0')).toUpper().toLatin1();
    return name + ':' + QString("%1").arg(port, 4, 16, QChar('0')).toUpper().toLatin1();
}

} // namespace

bool CanTellUsers()
{
    return QFile(Lists[0]).open(QFile::ReadOnly);
}

bool IsOfSameUser(const QTcpSocket& visitor)
{
    for (const QString list : Lists) {
        const bool isSix = list.endsWith('6');
        QFile file(list);
        if (!file.open(QFile::ReadOnly))
            continue;
        const auto all = file.readAll();
        const auto at = all.indexOf(InList(visitor.peerAddress(), visitor.peerPort(), isSix) + ' ' +
                                    InList(visitor.localAddress(), visitor.localPort(), isSix));
        if (at >= 0) // then its state, two queues, a timer and repetitions
            return all.mid(at, all.indexOf('\n', at) - at).simplified().split(' ').value(6).toUInt() == ::geteuid();
    }
    return false;
}

} // namespace Code
