#include "devserver/AnswerWriter.h"

namespace Code::Devserver {

namespace {

QByteArray Head(const Answer& answer)
{
    auto head = "HTTP/1.1 " + QByteArray::number(answer.status) + (answer.status < 400 ? " OK" : " Refused") +
                "\r\nContent-Type: " + answer.type + "\r\nContent-Length: " + QByteArray::number(answer.body.size());
    for (const auto& [name, value] : answer.headers)
        head += "\r\n" + name + ": " + value;
    return head + "\r\n\r\n";
}

bool IsOpen(const QPointer<QTcpSocket>& socket)
{
    return socket && socket->state() == QTcpSocket::ConnectedState;
}

} // namespace

void AnswerWriter::Write(QTcpSocket& socket, const Answer& answer, bool withBody)
{
    socket.write(Head(answer));
    if (withBody)
        Send(socket, answer.body);
}

void AnswerWriter::WriteBeginning(QTcpSocket& socket, const Answer& answer, const QByteArray& beginning)
{
    socket.write(Head(answer));
    Send(socket, beginning);
}

void AnswerWriter::WriteWithoutEnd(QTcpSocket& socket, const QByteArray& beginning)
{
    Withhold(socket);
    const QByteArray zeros(1 << 20, '0');
    socket.write(beginning + zeros);
    QObject::connect(&socket, &QTcpSocket::bytesWritten, &socket, [&socket, zeros] {
        if (socket.bytesToWrite() == 0)
            socket.write(zeros);
    });
}

void AnswerWriter::Send(QTcpSocket& socket, const QByteArray& body)
{
    socket.write(body);
    _written += body.size();
}

QMetaObject::Connection AnswerWriter::Withhold(QTcpSocket& socket)
{
    ++_withheld;
    return QObject::connect(&socket, &QTcpSocket::disconnected, [this, &socket, life = _life.get_token()] {
        // Whoever gave up waiting has still got no answer. Closing the address is one.
        if (!life.stop_requested() && socket.error() != QTcpSocket::RemoteHostClosedError)
            --_withheld;
    });
}

Task<> AnswerWriter::WriteSlowly(QPointer<QTcpSocket> socket, Answer answer, Seconds lasts)
{
    const auto life = _life.get_token();
    const auto withheld = Withhold(*socket);
    constexpr int pieces = 20;
    socket->write(Head(answer));
    for (int i = 0; i < pieces; ++i) {
        co_await DelayRealtime(lasts / pieces, life);
        if (!IsOpen(socket))
            co_return;
        const auto from = answer.body.size() * i / pieces;
        Send(*socket, answer.body.mid(from, answer.body.size() * (i + 1) / pieces - from));
    }
    QObject::disconnect(withheld);
    --_withheld;
}

Task<> AnswerWriter::WriteLate(QPointer<QTcpSocket> socket, Answer answer, Seconds lasts)
{
    const auto withheld = Withhold(*socket);
    co_await DelayRealtime(lasts, _life.get_token());
    if (!IsOpen(socket))
        co_return;
    QObject::disconnect(withheld);
    --_withheld;
    Write(*socket, answer);
}

} // namespace Code::Devserver
