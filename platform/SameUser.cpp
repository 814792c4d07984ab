#include "platform/SameUser.h"

#include <QFile>
#include <QTcpSocket>
#include <QtEndian>

#include <array>
#include <optional>

#include <linux/inet_diag.h>
#include <linux/netlink.h>
#include <linux/sock_diag.h>
#include <netinet/in.h>
#include <sys/socket.h>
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

// Asks the kernel whose the visitor's end of the connection is. Some kernels don't answer; the lists tell it, too, but
// reading them takes ten milliseconds.
std::optional<uint> AskForUser(const QTcpSocket& visitor)
{
    struct
    {
        nlmsghdr header{.nlmsg_len = sizeof(*this), .nlmsg_type = SOCK_DIAG_BY_FAMILY, .nlmsg_flags = NLM_F_REQUEST};
        inet_diag_req_v2 about{.sdiag_protocol = IPPROTO_TCP, .idiag_states = ~0u};
    } question;
    auto& ends = question.about.id;
    bool isFour = false;
    const auto fill = [&isFour](const QHostAddress& address, auto& to) {
        if (const auto four = address.toIPv4Address(&isFour); isFour)
            return qToBigEndian(four, to);
        const auto six = address.toIPv6Address();
        std::ranges::copy(six.c, reinterpret_cast<quint8*>(to));
    };
    fill(visitor.peerAddress(), ends.idiag_src);
    fill(visitor.localAddress(), ends.idiag_dst);
    question.about.sdiag_family = isFour ? AF_INET : AF_INET6;
    ends.idiag_sport = qToBigEndian(visitor.peerPort());
    ends.idiag_dport = qToBigEndian(visitor.localPort());
    std::ranges::fill(ends.idiag_cookie, INET_DIAG_NOCOOKIE);

    const int kernel = ::socket(AF_NETLINK, SOCK_DGRAM | SOCK_CLOEXEC, NETLINK_SOCK_DIAG);
    struct
    {
        nlmsghdr header;
        inet_diag_msg found;
        std::array<char, 1024> rest;
    } answer{};
    ::send(kernel, &question, sizeof question, 0);
    const auto size = ::recv(kernel, &answer, sizeof answer, MSG_DONTWAIT);
    ::close(kernel);
    const bool isFound =
        size >= ssize_t(sizeof(nlmsghdr) + sizeof(inet_diag_msg)) && answer.header.nlmsg_type == SOCK_DIAG_BY_FAMILY;
    return isFound ? std::optional(answer.found.idiag_uid) : std::nullopt;
}

} // namespace

bool CanTellUsers()
{
    return QFile(Lists[0]).open(QFile::ReadOnly);
}

bool IsOfSameUser(const QTcpSocket& visitor)
{
    if (const auto user = AskForUser(visitor))
        return user == ::geteuid();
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
